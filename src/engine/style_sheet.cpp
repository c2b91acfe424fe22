#include "engine/style_sheet.h"

#include <algorithm>

namespace {

// Each selector of a rule gets a copy of its values, so a small text can ask for gigabytes.
constexpr std::size_t MOST_COPIED = 1 << 20;  // bytes

std::string_view trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n";
  const auto begin = text.find_first_not_of(blanks);
  return begin == text.npos ? "" : text.substr(begin, text.find_last_not_of(blanks) - begin + 1);
}

// Gives what stands before the sign and moves behind it. Without the sign that is everything.
std::string_view cut(std::string_view& rest, std::string_view sign) {
  const auto end = rest.find(sign);
  const std::string_view part = rest.substr(0, end);
  rest.remove_prefix(end == rest.npos ? rest.size() : end + sign.size());
  return part;
}

std::string withoutComments(std::string_view css) {
  std::string text;
  while (!css.empty()) {
    text += cut(css, "/*");
    cut(css, "*/");
  }
  return text;
}

}  // namespace

kv_StyleSheet kv_StyleSheet::parse(std::string_view css) {
  kv_StyleSheet sheet;
  const std::string text = withoutComments(css);
  std::size_t copied = 0;
  for (std::string_view rest = text; rest.find('{') != rest.npos;) {
    std::string_view selectors = cut(rest, "{"), body = cut(rest, "}");
    const std::size_t ruleSize = body.size();
    Style style;
    while (!body.empty()) {
      std::string_view value = cut(body, ";");
      const std::string_view name = trim(cut(value, ":"));
      if (!name.empty()) style.insert_or_assign(std::string(name), std::string(trim(value)));
    }
    while (!selectors.empty()) {
      if ((copied += ruleSize) > MOST_COPIED) return sheet;
      Style& known = sheet.m_styles[std::string(trim(cut(selectors, ",")))];
      for (const auto& [name, value] : style) known.insert_or_assign(name, value);
    }
  }
  return sheet;
}

const kv_StyleSheet::Style* kv_StyleSheet::find(std::string_view selector) const {
  const auto found = m_styles.find(selector);
  return found == m_styles.end() ? nullptr : &found->second;
}
