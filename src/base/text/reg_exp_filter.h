#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/text/pattern.h"

namespace pugi {
class xml_node;
}

struct kv_OperatorType {
  enum : int { AND, OR };
  static std::string_view toString(int type) { return type == OR ? "OR" : "AND"; }
  static int toUint(std::string_view name) { return name == "OR" ? OR : AND; }
};

// Says whether a text passes a list of patterns. The operator of each joins it to the next one, read from left to right
// with short cuts: A or (B and C). That of the last one doesn't matter, and without patterns nothing passes.
class kv_RegExpFilter {
 public:
  explicit kv_RegExpFilter(std::string_view key = "") : m_key(key) {}

  const std::string& Key() const { return m_key; }
  void Add(platform::Pattern filter, int opType) { m_entries.push_back({std::move(filter), opType}); }
  bool IsEmpty() const { return m_entries.empty(); }
  void Reset() { m_entries.clear(); }
  bool Test(std::string_view text) const;

  // <… key="Icon"> <regexp pattern="^ui/icon" options="i" OP="OR"/> … Reading adds to what is there.
  bool SerializeXMLs(pugi::xml_node parent) const;
  bool DeserializeXMLs(pugi::xml_node owner);

 private:
  struct Entry {
    platform::Pattern pattern;
    int op;
  };
  std::string m_key;
  std::vector<Entry> m_entries;
};
