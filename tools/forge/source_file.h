#pragma once

#include <pugixml.hpp>
#include <stdexcept>
#include <string>
#include <vector>

// An XML source whose errors name file and line.
class SourceFile {
 public:
  struct Error : std::runtime_error {
    Error(const std::string& place, const std::string& what) : std::runtime_error(place + ": " + what) {}
  };

  explicit SourceFile(std::string path);

  pugi::xml_node root() const { return m_document.document_element(); }
  std::string placeOf(pugi::xml_node element) const { return placeOf(element.offset_debug()); }  // "path:line"

  // What the work throws happened at that element, unless it knows its place already.
  template <class Work>
  auto at(pugi::xml_node element, Work work) const {
    try {
      return work();
    } catch (const Error&) {
      throw;
    } catch (const std::runtime_error& error) {
      throw Error(placeOf(element), error.what());
    }
  }

 private:
  std::string placeOf(std::ptrdiff_t offset) const;

  std::string m_path, m_text;
  pugi::xml_document m_document;
};

// Throws for an attribute that is none of the names, which stand between blanks.
void allowAttributes(pugi::xml_node element, std::string_view names);

std::vector<std::string> wordsOf(pugi::xml_node element, const char* attribute);
