/*
 * Measures and draws the text of a page word by word. The constructor picks the first usable font
 * of a CSS family list. shaped() then builds one Pango layout for each word and keeps it, and both
 * widthOf() and draw() take their layouts from there, so a word is drawn as it was measured.
 * splitIntoWords() needs no font and yields the pieces in the order of the text.
 */
#include "platform/web/page_font.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cstring>
#include <sstream>
#include <vector>

#include "platform/text/font_faces.h"
#include "platform/text/fonts.h"
#include "platform/text/utf8.h"

namespace platform::web {

namespace {

constexpr std::size_t MOST_WORDS = 4096, LONGEST_WORD = 256;

std::string firstKnownOf(const std::string& families) {
  constexpr char AROUND[] = " \"'";
  std::istringstream list(families);
  for (std::string name; std::getline(list, name, ',');) {
    // The second search sees the name already cut at the front, an order that C++17 guarantees. A
    // name of blanks alone becomes empty.
    name.erase(0, name.find_first_not_of(AROUND)).erase(name.find_last_not_of(AROUND) + 1);
    // This is also what the end of the list gives, so names after it are not looked at.
    if (name == "sans-serif") break;
    if (name == "serif") return "_serif";
    if (name == "monospace") return "_typewriter";
    if (hasFont(name)) return name;
  }
  return "_sans";
}

}  // namespace

PageFont::PageFont(const std::string& families, TextFormat format, bool isStruck)
    : m_format(std::move(format)), m_isStruck(isStruck) {
  // The font has to be set before faceOf() is asked, because the ascent and descent come from that
  // face.
  m_format.font = firstKnownOf(families);
  const FontFace& face = faceOf(m_format);
  m_ascent = int(face.ascent), m_descent = int(face.descent);
}

void PageFont::forgetWords() {
  for (const auto& [word, layout] : m_words) g_object_unref(layout);
  m_words.clear();
}

PangoLayout* PageFont::shaped(const char* text) {
  // Styles and the numbers of lists bring words that splitIntoWords() has not seen, of any length.
  const std::string word(text, strnlen(text, 2 * LONGEST_WORD));
  if (const auto found = m_words.find(word); found != m_words.end()) return found->second;
  // Emptying the whole store frees layouts that were returned earlier, so a result of shaped() is
  // good only until the next call.
  if (m_words.size() >= MOST_WORDS) forgetWords();
  PangoLayout* const layout = pango_layout_new(textContext());
  pango_layout_set_font_description(layout, faceOf(m_format).description);
  // Pango needs valid UTF-8, and the cut at 512 bytes above may have split a character.
  char* const valid = g_utf8_make_valid(word.c_str(), -1);
  pango_layout_set_text(layout, valid, -1);
  g_free(valid);
  return m_words[word] = layout;
}

int PageFont::widthOf(const char* word) {
  int width = 0;
  pango_layout_get_pixel_size(shaped(word), &width, nullptr);
  return width;
}

void PageFont::draw(cairo_t* cairo, const char* word, int x, int top) {
  const int baseline = top + m_ascent, thickness = std::max(1, m_ascent / 16);
  cairo_move_to(cairo, x, baseline);
  pango_cairo_show_layout_line(cairo, pango_layout_get_line_readonly(shaped(word), 0));
  // Drops the point that was set for the text, so that the fill takes only the lines. With an
  // ascent of 32 they are 2 pixels thick, the underline 2 below the baseline and the strike 8
  // above it.
  cairo_new_path(cairo);
  if (m_format.underline) cairo_rectangle(cairo, x, baseline + thickness, widthOf(word), thickness);
  if (m_isStruck) cairo_rectangle(cairo, x, baseline - m_ascent / 4, widthOf(word), thickness);
  cairo_fill(cairo);
}

void splitIntoWords(std::string_view text, const PieceCall& onWord, const PieceCall& onBlank) {
  // Pango fills one entry for each character and one for the end. There are never more characters
  // than bytes, so this is enough.
  std::vector<PangoLogAttr> places(text.size() + 1);
  pango_default_break(text.data(), int(text.size()), nullptr, places.data(), int(places.size()));
  std::string word;
  const auto endWord = [&] {
    if (!word.empty()) onWord(word.c_str());
    word.clear();
  };
  // Two counters, because the text is cut by bytes while Pango's entries go by characters.
  for (std::size_t at = 0, index = 0; at < text.size(); at = utf8::next(text, at), ++index) {
    const std::string character(text.substr(at, utf8::next(text, at) - at));
    const bool isBlank = g_ascii_isspace(text[at]);
    // The length is tested before a character is added, so a word may pass the limit by a few
    // bytes but no character is split.
    if (isBlank || places[index].is_line_break || word.size() >= LONGEST_WORD) endWord();
    if (isBlank) onBlank(character.c_str());
    else word += character;
  }
  endWord();
}

}  // namespace platform::web
