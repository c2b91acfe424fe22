#pragma once

#include <optional>
#include <string>

#include "objects/call.h"
#include "platform/display/box.h"
#include "platform/display/display.h"

namespace platform {
struct MouseInput;
}

namespace platform::web {

class Page;

// A page on the display list: the part that is scrolled into view as a bitmap, and its input fields above that. It
// scrolls up and down by wheel and drag, and draws again only when something has changed.
class PageView final : public DisplayContainer {
 public:
  PageView();

  kv_Call<const std::string&> onFailure;  // a page that was shown has become too much, by its styles or a new size

  void setPage(kv_Ref<Page> page);
  Page* page() const { return m_page.get(); }
  void setArea(const Area& area);
  int width() const { return m_width; }
  int height() const { return m_height; }

  int scrolled() const { return m_scrolled; }
  void scrollTo(double top);
  void scrollToAnchor(const std::string& name);
  std::optional<Box> boxOf(const std::string& selector);  // on the stage, where a test would click

 private:
  ~PageView() override;
  void tellAddedToStage() override;
  DisplayObject* targetAt(double px, double py) override;
  void show(DisplayPainter& painter, const Transform2D& place) override;
  void onMouse(const MouseInput& input);
  void drag(const MouseInput& input);
  void arrange();
  void paint();
  void paintScrollBar(Bitmap& bitmap) const;

  kv_Ref<Page> m_page;
  kv_Ref<BitmapView> m_picture = kv_Make<BitmapView>();
  int m_width = 0, m_height = 0, m_scrolled = 0;

  struct Painted {
    unsigned revision;
    int scrolled;
    bool operator==(const Painted&) const = default;
  };
  std::optional<Painted> m_painted;

  struct Press {
    double x, y;
    int scrolled;
    bool isDrag = false;
  };
  std::optional<Press> m_press;
};

}  // namespace platform::web
