#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "ui/text/text_format.h"

// In a label's text, "{#1Lv#}" shows "Lv" in the label's format 1. Spans may lie in one another, and one that is left
// open runs to the end. A digit without a format gives the default one. All keep the label's alignment.
namespace kv_TextMarkup {

// Makes what another person wrote show as it is: alone, inside a span, or inside HTML. The result is for labels only.
std::string plain(std::string_view foreign);

platform::StyledText read(std::string_view text, const platform::TextFormat& around,
                          std::span<const kv_TextFormat> formats);
// For a text that appears bit by bit: where each of its characters ends, in bytes of the text with its marks.
std::vector<std::size_t> characterEnds(std::string_view text);
std::string openMarks(std::string_view text);  // at its end: they begin what goes on elsewhere

std::string toHtml(std::string_view text);  // for a field, in which what plain() has made stays plain

}  // namespace kv_TextMarkup
