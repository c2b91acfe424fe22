/*
 * Measures texts by laying them out in a real text field, and guesses how wide a text can get when
 * its numbers change. One graphics object is set up anew for each text, and results are kept by
 * style, width and text. The search for the widest number goes through the same measuring, so its
 * trials are kept too.
 */
#include "forge/layouts/ruler.h"

#include <algorithm>
#include <cmath>

#include "ui/text/text_graphics.h"

namespace layouts {

namespace {

// That is no larger: `most` itself, one with fewer digits, or one that has a smaller digit somewhere and then any.
std::string widestNumber(const std::string& most, const auto& widthOf) {
  // Widths are rounded up to whole pixels, so single digits could tie; a hundred in a row bring
  // out the difference.
  const auto widestDigit = [&](char first, char last) {
    std::string digits;
    while (first <= last) digits += first++;
    return std::ranges::max(digits, {}, [&](char digit) { return widthOf(std::string(100, digit)); });
  };
  const char any = widestDigit('0', '9');
  std::vector<std::string> numbers{most, std::string(most.size() - 1, any)};
  for (std::size_t place = 0; place < most.size(); ++place) {
    // A number of several digits must not begin with 0, but a single digit may become 0.
    const char least = place == 0 && most.size() > 1 ? '1' : '0';
    if (most[place] <= least) continue;
    const char smaller = widestDigit(least, char(most[place] - 1));
    // If 4 is the widest digit, "305" yields 244 (with 2 the widest of 1 and 2) and 304; the 0 in
    // the middle cannot get smaller. These compete with 305 itself and 44.
    numbers.push_back(most.substr(0, place) + smaller + std::string(most.size() - place - 1, any));
  }
  return std::ranges::max(numbers, {}, widthOf);
}

}  // namespace

Ruler::Ruler() : m_graphics(kv_Make<kv_TextGraphics>()) {}
Ruler::~Ruler() { m_graphics->dispose(); }

Ruler::Measure Ruler::measure(const std::string& text, const TextStyle& style, int width) {
  constexpr int ENDLESS = 1 << 14;
  // The key holds the address of the style, not its contents, so a style must neither move nor
  // change while the ruler is in use.
  const auto [known, isNew] = m_known.try_emplace({&style, width, text});
  if (!isNew) return known->second;

  kv_TextFormat format;
  format.setFontAlias(style.font);
  format.size = style.size;
  if (!format.isEmbed() && style.font != "sysfont")
    throw std::runtime_error("the font \"" + style.font + "\" is not installed: see tools/install_packages.sh");
  m_graphics->DefFormat() = format;
  m_graphics->Field().setWordWrap(width > 0);
  // A width of 0 means no wrapping, and the field is then wide enough not to limit the text.
  m_graphics->RefreshSize(width > 0 ? width : ENDLESS, ENDLESS);
  m_graphics->setIsHtmlText(text.starts_with('<'));
  m_graphics->setText(text.empty() ? "0" : text);  // an empty label is a line high
  const platform::TextField& field = m_graphics->Field();
  // An empty text was laid out as "0" for its height, so its width is set to 0 here.
  return known->second = {{text.empty() ? 0 : int(std::ceil(field.textWidth())), int(std::ceil(field.textHeight()))},
                          field.numLines()};
}

std::string Ruler::widest(const std::string& text, const TextStyle& style) {
  if (text.starts_with('<')) return text;  // its numbers may be colours
  const auto widthOf = [&](const std::string& letters) { return measure(letters, style).size[X]; };
  const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  std::string widest;
  for (auto at = text.begin(); at != text.end();) {
    // Splits off the next stretch without digits and the number after it; each number is widened
    // on its own. At the end of the text both are empty, which ends the loop.
    const auto number = std::find_if(at, text.end(), isDigit), rest = std::find_if_not(number, text.end(), isDigit);
    widest.append(at, number);
    if (number != rest) widest += widestNumber({number, rest}, widthOf);
    at = rest;
  }
  return widest;
}

}  // namespace layouts
