#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "render/renderer2d.h"

// What the engine can do, a page a capability. A page is drawn anew every frame; at the same time it looks the same.
class Page {
 public:
  virtual ~Page() = default;
  virtual void draw(kv_Renderer2D& renderer, double seconds) = 0;
  virtual void changeScene() {}  // lets go of what it loaded, and loads it again
  virtual void key(int) {}       // a key went down: its virtual key code, which is the letter's or digit's own
};

class ScenePage;

struct PageRow {
  std::string_view name, shows;
  std::unique_ptr<Page> (*open)();
  kv_Ref<ScenePage> (*openScene)() = nullptr;  // instead
};
std::span<const PageRow> pages();

template <class T>
std::unique_ptr<Page> openPage() {
  return std::make_unique<T>();
}
