#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "platform/display/display.h"
#include "platform/pictures/bitmap_filters.h"
#include "platform/text/text_format.h"

namespace platform {

class TextLayout;

// A text as a picture that is no larger than its letters and their glow.
struct TextPicture {
  struct Options {
    double scale = 1;    // pixels of the picture for one of the field
    int maxSide = 4096;  // a larger picture first loses up to half of the field's resolution, then its right and bottom
    std::span<const Glow> glows;
    std::optional<Gradient> gradient;
  };
  kv_Ref<Bitmap> bitmap;  // null when nothing shows
  int x = 0, y = 0;       // of its corner from the field's origin, in its own pixels
  double scale = 1;
};

// A text in a box, on the display list or by itself. Measures are right at once, and nothing is laid out before
// somebody asks. Places in the text are bytes. Around it the field keeps 2 pixels free. Pointers stop at it: what is
// under it does not get them.
class TextField : public DisplayObject {
 public:
  using Format = TextFormat;
  static constexpr double GUTTER = 2;

  TextField();

  // --- The text: each setter replaces what another has set ---

  void setText(std::string text) { setStyledText({std::move(text)}); }
  void setStyledText(StyledText text);
  void setHtmlText(std::string html);                         // see text_html.h
  const std::string& text() const { return m_content.text; }  // as it is read, without tags
  std::span<const TextRun> runs() const { return m_content.runs; }
  const std::string& htmlText() const { return m_html; }        // empty for any other text
  void replaceTail(std::size_t from, std::string_view ending);  // which takes the format of that place

  void setFormat(Format format);
  const Format& format() const { return m_format; }

  // --- How it is laid out ---

  void setWordWrap(bool on);
  bool wordWrap() const { return m_wordWrap; }
  void setMultiline(bool on);  // else line ends show as blanks
  bool multiline() const { return m_multiline; }
  void setDisplayAsPassword(bool on);
  bool displayAsPassword() const { return m_password; }

  // The box becomes as high as the text and, without word wrap, as wide. It keeps the left edge or the middle of the
  // size that was set.
  enum class AutoSize : std::uint8_t { None, Left, Center };
  void setAutoSize(AutoSize mode);
  void setAutoSize(bool on) { setAutoSize(on ? AutoSize::Left : AutoSize::None); }
  AutoSize autoSize() const { return m_autoSize; }

  void setSize(double width, double height);
  Box frame() const { return {0, 0, m_width, m_height}; }  // the size that was set
  void setVerticalAlign(double share);                     // of the spare height that lies above the text: 0, 0.5, 1
  double verticalAlign() const { return m_verticalAlign; }
  void setScrollV(int line);  // the first one shown, from 1
  int scrollV() const { return m_scrollV; }
  void setScrollH(double pixels);
  double scrollH() const { return m_scrollH; }

  void setGlow(std::optional<Glow> glow);  // on the display list

  bool background = false;
  std::uint32_t backgroundColor = 0xFFFFFF;  // RGB
  bool mouseEnabled = true;
  bool selectable = true;
  std::string restrict;  // what may be typed, see edit_field.h

  unsigned revision() const { return m_revision; }  // another one whenever a setter has changed something

  // --- Measures, in the field's own space ---

  double width() const;
  double height() const;
  Box box() const;
  double textWidth() const;
  double textHeight() const;

  struct Line {
    std::size_t offset = 0, length = 0;
    double height = 0, top = 0;
  };
  int numLines() const;
  Line line(int index) const;                            // empty for one that there is not
  double maxScrollH() const;                             // how many pixels of the longest line don't fit
  int charAt(double x, double y) const;                  // -1 when there is none
  std::optional<Box> charBox(std::size_t offset) const;  // nothing for a line end, or beyond the text

  // --- Pictures ---

  kv_Ref<Bitmap> draw() const;                                     // the box with its background, cut to 4096 pixels
  TextPicture picture(const TextPicture::Options& options) const;  // without the background

 protected:
  ~TextField() override;
  virtual StyledText shownText() const { return m_content; }
  void forgetLayout();
  const TextLayout& layout() const;
  double leftOf(std::size_t line) const;  // where its text begins
  double textTop() const;                 // of the first line, which may be scrolled away
  Box clip() const;
  void showBackground(DisplayPainter& painter, const Transform2D& place) const;
  void showText(DisplayPainter& painter, const Transform2D& place);

 private:
  DisplayObject* targetAt(double px, double py) override;
  void show(DisplayPainter& painter, const Transform2D& place) override;
  template <class T>
  bool change(T& member, T value);
  template <class Visit>
  void forEachShownLine(Visit visit) const;
  void paint(Pixels& pixels, double scale, double left, double top) const;
  double spareAbove() const;

  StyledText m_content;
  std::string m_html;
  std::optional<Glow> m_glow;
  Format m_format;
  bool m_wordWrap = false, m_multiline = false, m_password = false;
  AutoSize m_autoSize = AutoSize::None;
  double m_width = 100, m_height = 100, m_verticalAlign = 0, m_scrollH = 0;
  int m_scrollV = 1;
  unsigned m_revision = 0;
  mutable std::unique_ptr<TextLayout> m_layout;

  TextPicture m_shown;  // on the display list, made at this revision for this scale
  unsigned m_shownRevision = 0;
  double m_shownScale = 0;
};

}  // namespace platform
