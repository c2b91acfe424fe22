/*
 * Loads an XML file and keeps its text beside the parsed tree, so that a parse error or an
 * element's offset can be turned into "path:line". Two helpers check and split attributes.
 */
#include "forge/source_file.h"

#include <algorithm>
#include <iterator>
#include <sstream>

#include "forge/io.h"

SourceFile::SourceFile(std::string path) : m_path(std::move(path)), m_text(readOrThrow(m_path)) {
  if (const auto result = m_document.load_string(m_text.c_str()); !result)
    throw Error(placeOf(result.offset), result.description());
}

std::string SourceFile::placeOf(std::ptrdiff_t offset) const {
  // The line is one more than the breaks before the offset.
  const std::string_view before = std::string_view(m_text).substr(0, std::size_t(offset));
  return fmt::format("{}:{}", m_path, 1 + std::ranges::count(before, '\n'));
}

void allowAttributes(pugi::xml_node element, std::string_view names) {
  // Blanks on both sides let whole names match only: "at" is not found in " path ".
  const std::string allowed = fmt::format(" {} ", names);
  for (const pugi::xml_attribute attribute : element.attributes())
    if (allowed.find(fmt::format(" {} ", attribute.name())) == allowed.npos)
      throw std::runtime_error(fmt::format("<{}> has no attribute {}", element.name(), attribute.name()));
}

std::vector<std::string> wordsOf(pugi::xml_node element, const char* attribute) {
  std::istringstream words(element.attribute(attribute).value());
  return {std::istream_iterator<std::string>(words), {}};
}
