#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "platform/display.h"

namespace platform {

// A text on the display list, in the fonts of the system. Places in the text are bytes. Around it the field keeps 2
// pixels free. Pointers stop at it: what is under it does not get them.
class TextField final : public DisplayObject {
 public:
  struct Format {
    std::string font = "_sans";  // also "_serif", "_typewriter" and any name that the system knows
    double size = 12;            // pixels
    std::uint32_t color = 0;     // RGB
    bool bold = false;
    bool operator==(const Format&) const = default;
  };

  TextField();

  // Each replaces the other. HTML may hold b, i, u, br, p and font with color, size and face.
  void setText(std::string text);
  const std::string& text() const { return m_text; }  // as it is read, without tags
  void setHtmlText(std::string html);
  const std::string& htmlText() const { return m_html; }  // empty for a plain text

  void setFormat(Format format);
  const Format& format() const { return m_format; }
  void setWordWrap(bool on);
  bool wordWrap() const { return m_wordWrap; }
  void setMultiline(bool on);
  bool multiline() const { return m_multiline; }
  void setAutoSize(bool on);  // as large as its text, from its left edge on
  bool autoSize() const { return m_autoSize; }

  double width() const;
  double height() const;
  void setSize(double width, double height);

  bool background = false;
  std::uint32_t backgroundColor = 0xFFFFFF;  // RGB
  bool mouseEnabled = true;
  bool selectable = true;

  struct Line {
    std::size_t offset = 0, length = 0;
    double height = 0;
  };
  int numLines() const;
  Line line(int index) const;            // empty for one that there is not
  double maxScrollH() const;             // how many pixels of the longest line don't fit
  int charAt(double x, double y) const;  // -1 when there is none

  kv_Ref<Bitmap> draw() const;

 private:
  struct Layout;
  ~TextField() override;
  DisplayObject* targetAt(double px, double py) override;
  Layout& layout() const;
  void changed();

  std::string m_text, m_html;
  Format m_format;
  bool m_wordWrap = false, m_multiline = false, m_autoSize = false;
  double m_width = 100, m_height = 100;
  mutable std::unique_ptr<Layout> m_layout;  // made when somebody asks
};

}  // namespace platform
