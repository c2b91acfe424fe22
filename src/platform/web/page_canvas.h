#pragma once

#include "platform/pictures/bitmap.h"

struct _cairo;
namespace litehtml {
class background_paint;
struct borders;
struct border_radiuses;
struct list_marker;
struct position;
struct web_color;
}  // namespace litehtml

namespace platform::web {

class PageFont;

// Draws what the layout library asks for, on white. The pixels are right once the canvas is gone.
class PageCanvas {
 public:
  explicit PageCanvas(Pixels& pixels);
  ~PageCanvas();
  PageCanvas(const PageCanvas&) = delete;
  PageCanvas& operator=(const PageCanvas&) = delete;

  void text(const char* word, PageFont& font, const litehtml::web_color& color, const litehtml::position& place);
  void background(const litehtml::background_paint& paint, const Pixels* picture);  // a picture element is one, too
  void borders(const litehtml::borders& borders, const litehtml::position& box);    // every style as a solid line
  void marker(const litehtml::list_marker& marker);
  void pushClip(const litehtml::position& box, const litehtml::border_radiuses& corners);
  void popClip();

 private:
  void setColor(const litehtml::web_color& color);
  void outline(const litehtml::position& box, const litehtml::border_radiuses& corners);
  void tile(const litehtml::background_paint& paint, const Pixels& picture);

  Pixels& m_pixels;
  _cairo* m_cairo;
};

}  // namespace platform::web
