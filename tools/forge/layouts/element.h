#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "forge/source_file.h"

namespace layouts {

// Where something was written, and through which uses of blocks it came into its document.
struct Origin {
  const SourceFile* file = nullptr;
  pugi::xml_node element;
  std::shared_ptr<const Origin> usedAt;

  std::string place() const { return file->placeOf(element); }
  [[noreturn]] void fail(const std::string& what) const;  // a SourceFile::Error

  // What the work throws happened here, unless it knows its place already.
  template <class Work>
  auto at(Work work) const {
    try {
      return work();
    } catch (const SourceFile::Error&) {
      throw;
    } catch (const std::runtime_error& error) {
      fail(error.what());
    }
  }
};

// Whoever understands an attribute takes it, so what is left at the end has been understood by nobody.
class Attributes {
 public:
  using Map = std::map<std::string, std::string, std::less<>>;

  void set(std::string name, std::string value) { m_left[std::move(name)] = std::move(value); }
  bool has(std::string_view name) const { return m_left.contains(name); }
  const Map& left() const { return m_left; }
  Map& left() { return m_left; }

  std::optional<std::string> take(std::string_view name);
  std::string take(std::string_view name, std::string_view absent) { return take(name).value_or(std::string(absent)); }
  std::optional<bool> takeFlag(std::string_view name);
  int takeNumber(std::string_view name, int absent);
  std::vector<int> takeNumbers(std::string_view name);  // "16,12"; none when it is absent

 private:
  Map m_left;
};

// An element of a layout with its blocks and repeats written out.
struct Element {
  std::string name, text;
  Attributes attributes;
  std::vector<Element> children;
  Origin origin;
};

int wholeNumber(std::string_view text);  // throws for anything else
std::vector<std::string> split(std::string_view text, char between);

// "there is no look "x". There are: a, b", for the keys of a map.
template <class Map>
std::runtime_error unknown(std::string_view what, std::string_view name, const Map& known) {
  std::string message = "there is no " + std::string(what) + " \"" + std::string(name) + "\". There are:";
  for (const auto& entry : known) message += ' ' + std::string(entry.first);
  return std::runtime_error(message);
}

}  // namespace layouts
