#include "forge/layouts/ruler.h"

#include <algorithm>
#include <cmath>

#include "ui/text/text_graphics.h"

namespace layouts {

Ruler::Ruler() : m_graphics(kv_Make<kv_TextGraphics>()) {}
Ruler::~Ruler() { m_graphics->dispose(); }

Ruler::Measure Ruler::measure(const std::string& text, const TextStyle& style, int width) {
  constexpr int ENDLESS = 1 << 14;
  const auto [known, isNew] = m_known.try_emplace({&style, width, text});
  if (!isNew) return known->second;

  kv_TextFormat format;
  format.setFontAlias(style.font);
  format.size = style.size;
  if (!format.isEmbed() && style.font != "sysfont")
    throw std::runtime_error("the font \"" + style.font + "\" is not installed: see tools/install_packages.sh");
  m_graphics->DefFormat() = format;
  m_graphics->Field().setWordWrap(width > 0);
  m_graphics->RefreshSize(width > 0 ? width : ENDLESS, ENDLESS);
  m_graphics->setIsHtmlText(text.starts_with('<'));
  m_graphics->setText(text.empty() ? "0" : text);  // an empty label is a line high
  const platform::TextField& field = m_graphics->Field();
  return known->second = {{text.empty() ? 0 : int(std::ceil(field.textWidth())), int(std::ceil(field.textHeight()))},
                          field.numLines()};
}

std::string Ruler::widest(const std::string& text, const TextStyle& style) {
  if (text.starts_with('<')) return text;  // its numbers may be colours
  const auto widthOf = [&](const std::string& letters) { return measure(letters, style).size[X]; };
  const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  const char widestDigit = *std::ranges::max_element(std::string_view("0123456789"), {},
                                                     [&](char digit) { return widthOf(std::string(100, digit)); });
  std::string widest;
  for (auto at = text.begin(); at != text.end();) {
    const auto end = std::find_if_not(at, text.end(), isDigit);
    const std::string most(at, end), wide(most.size(), widestDigit);
    widest += wide <= most ? wide : std::ranges::max(most, wide.substr(1), {}, widthOf);
    at = std::find_if(end, text.end(), isDigit);
    widest.append(end, at);
  }
  return widest;
}

}  // namespace layouts
