#pragma once

#include <map>
#include <string>
#include <string_view>

// Styles of texts by selector, "p" or ".title": each a list of properties such as "font-size".
class kv_StyleSheet {
 public:
  using Style = std::map<std::string, std::string, std::less<>>;

  static kv_StyleSheet parse(std::string_view css);  // of a sheet far larger than any real one, only the beginning

  const Style* find(std::string_view selector) const;  // null when there is none
  bool empty() const { return m_styles.empty(); }

 private:
  std::map<std::string, Style, std::less<>> m_styles;
};
