/*
 * Reports faults with the place they come from, and hands out an element's attributes as texts,
 * flags and whole numbers. The typed takes go through the plain take, which removes the entry, and
 * then convert its value. A failed conversion throws an error without a place; Origin::at adds the
 * place.
 */
#include "forge/layouts/element.h"

#include <fmt/format.h>

#include <charconv>

namespace layouts {

void Origin::fail(const std::string& what) const {
  std::string message = what;
  // Lists the uses from the innermost outwards.
  for (const Origin* use = usedAt.get(); use; use = use->usedAt.get())
    message += fmt::format("\n  in <{}> at {}", use->element.name(), use->place());
  throw SourceFile::Error(place(), message);
}

std::optional<std::string> Attributes::take(std::string_view name) {
  const auto found = m_left.find(name);
  if (found == m_left.end()) return std::nullopt;
  return std::move(m_left.extract(found).mapped());
}

std::optional<bool> Attributes::takeFlag(std::string_view name) {
  const auto value = take(name);
  if (!value) return std::nullopt;
  if (value != "true" && value != "false")
    throw std::runtime_error(fmt::format("{} is \"true\" or \"false\", not \"{}\"", name, *value));
  return value == "true";
}

int Attributes::takeNumber(std::string_view name, int absent) {
  const auto value = take(name);
  return value ? wholeNumber(*value) : absent;
}

std::vector<int> Attributes::takeNumbers(std::string_view name) {
  std::vector<int> numbers;
  for (const std::string& part : split(take(name, ""), ',')) numbers.push_back(wholeNumber(part));
  return numbers;
}

int wholeNumber(std::string_view text) {
  short number = 0;  // no length or count is larger, and no sum of them overflows
  const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
  // The whole text has to be a number that fits: "12px" stops early, "" has no digits and "40000"
  // is too large for a short, so all three fail. "-5" passes.
  if (error != std::errc() || end != text.end())
    throw std::runtime_error(fmt::format("\"{}\" is no whole number", text));
  return number;
}

std::vector<std::string> split(std::string_view text, char between) {
  std::vector<std::string> parts;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find(between), text.size());
    // Empty parts are dropped: "16,,12," gives "16" and "12".
    if (end > 0) parts.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return parts;
}

}  // namespace layouts
