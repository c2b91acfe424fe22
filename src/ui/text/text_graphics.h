#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "platform/display/text_field.h"
#include "ui/text/text_filters.h"
#include "ui/text/text_format.h"
#include "ui/text/text_pictures.h"

// A label's text: laid out in a box, rendered once, and drawn as one quad until something changes. It notices every
// change by itself, also those made directly to its default format or its field. Measures are right at once, without a
// drawing or a graphics processor. Texts are rendered as finely as the window shows them.
class kv_TextGraphics final : public kv_IBase {
 public:
  kv_TextGraphics();
  void dispose() override;

  const std::string& Text() const { return m_text; }  // with its marks, see text_markup.h
  void setText(std::string text);
  bool IsHtmlText() const { return m_isHtml; }
  void setIsHtmlText(bool on) { change(m_isHtml, on), m_isNextHtml = on; }
  void setThisTextIsHtml(bool on) { change(m_isHtml, on), m_isNextHtml = false; }  // the next text is plain
  void setIsLiteral(bool on) { change(m_isLiteral, on); }                          // no character is a mark
  void RefreshSize(double width, double height) { change(m_size, {width, height}); }

  // The first format of an empty list also becomes the default one, since documents hold no other.
  kv_TextFormat& DefFormat() { return m_defFormat; }
  const kv_TextFormat& DefFormat() const { return m_defFormat; }
  const std::vector<kv_TextFormat>& Formats() const { return m_formats; }
  void AddFormat(kv_TextFormat format);
  void RemoveTextFormatAll() { change(m_formats, {}); }

  const std::vector<kv_GlowFilter>& Filters() const { return m_filters; }
  void AddFilter(const kv_GlowFilter& filter);
  void RemoveFilter() { change(m_filters, {}); }
  kv_GradientBox gradientBox;

  const std::string& textValign() const { return m_valign; }
  void setTextValign(std::string name) { change(m_valign, std::move(name)); }
  // The scaled text still keeps to the box: its field is larger or smaller by that much.
  double textScaleX() const { return m_scale.x; }
  double textScaleY() const { return m_scale.y; }
  void setTextScaleX(double scale) { change(m_scale.x, scale); }
  void setTextScaleY(double scale) { change(m_scale.y, scale); }
  bool textEllipsis() const { return m_ellipsis; }
  void setTextEllipsis(bool on) { change(m_ellipsis, on); }
  bool allowBigSizeBuffer() const { return m_isBig; }  // else at most 1024 texels a side
  void setAllowBigSizeBuffer(bool on) { change(m_isBig, on); }

  void copyFrom(const kv_TextGraphics& other);  // all but text and size

  // With the characters that show. Its text, format and size are set from here. Ask for it anew after a change.
  platform::TextField& Field();
  void RefreshTextField();
  // These count 16-bit units of the shown text; the box is relative to the label.
  int length();
  std::optional<kv_Rectangle> getCharBoundaries(int index);

  void invalidate() { m_isFieldStale = true; }
  bool Flush();                         // true when the text was rendered anew
  bool fits() const { return m_fits; }  // as last rendered: neither shortened nor cut off
  void Render(kv_IRenderer& renderer);
  void FreeBuffer();

 private:
  template <class T>
  void change(T& member, std::type_identity_t<T> value) {
    if (member == value) return;
    member = std::move(value);
    invalidate();
  }
  void fillField();
  kv_Point scale() const;

  std::string m_text, m_valign{kv_TextAlignType::TOP};
  kv_Point m_size, m_scale{1, 1};
  kv_TextFormat m_defFormat;
  std::vector<kv_TextFormat> m_formats;
  std::vector<kv_GlowFilter> m_filters;
  bool m_isHtml = false, m_isNextHtml = false, m_isLiteral = false, m_ellipsis = false, m_isBig = false;

  const kv_Ref<platform::TextField> m_field = kv_Make<platform::TextField>();
  kv_TextFormat m_filledFormat;  // what the field was filled with, and its revision then
  unsigned m_filledRevision = 0;
  bool m_isFieldStale = true, m_mayBeTooLong = false, m_isShortened = false;

  std::vector<kv_TextPictures::Letter> m_rendered;  // mostly all of the text as one
  kv_GradientBox m_renderedGradient;
  bool m_isRendered = false, m_fits = true;
};
