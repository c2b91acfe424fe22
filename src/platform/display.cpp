#include "platform/display.h"

#include <algorithm>

#include "platform/gpu.h"

namespace platform {

Stage* DisplayObject::stage() {
  DisplayObject* top = this;
  while (top->m_parent) top = top->m_parent;
  return dynamic_cast<Stage*>(top);
}

DisplayContainer::~DisplayContainer() {
  for (auto& child : m_children) child.get()->m_parent = nullptr;
}

void DisplayContainer::addChild(kv_Ref<DisplayObject> child) {
  DisplayObject& added = *child;
  const bool newOnStage = stage() && added.stage() != stage();
  if (added.m_parent) added.m_parent->removeChild(&added);
  added.m_parent = this;
  m_children.push_back(std::move(child));
  if (newOnStage) added.tellAddedToStage();
}

void DisplayContainer::removeChild(DisplayObject* child) {
  const auto found = std::ranges::find(m_children, child, &kv_Ref<DisplayObject>::get);
  if (found == m_children.end()) return;
  child->m_parent = nullptr;
  m_children.erase(found);
}

bool DisplayContainer::contains(const DisplayObject* object) const {
  while (object && object != this) object = object->m_parent;
  return object;
}

void DisplayContainer::fillRect(double width, double height, std::uint32_t argb) {
  m_width = width;
  m_height = height;
  m_color = argb;
}

DisplayObject* DisplayContainer::targetAt(double px, double py) {
  for (auto child = m_children.rbegin(); child != m_children.rend(); ++child) {
    DisplayObject& object = **child;
    if (!object.visible || object.scaleX == 0 || object.scaleY == 0) continue;
    if (auto* target = object.targetAt((px - object.x) / object.scaleX, (py - object.y) / object.scaleY)) return target;
  }
  return px >= 0 && py >= 0 && px < m_width && py < m_height ? this : nullptr;
}

void DisplayContainer::tellAddedToStage() {
  DisplayObject::tellAddedToStage();
  const auto children = m_children;  // listeners may change it
  for (auto& child : children)
    if (child->m_parent == this) child->tellAddedToStage();
}

DisplayObject* BitmapView::targetAt(double px, double py) {
  const bool inside = bitmap && px >= 0 && py >= 0 && px < bitmap->width() && py < bitmap->height();
  return inside ? parent() : nullptr;
}

Stage::Stage(int fullScreenWidth, int fullScreenHeight, kv_Ref<GpuLayer> gpuLayer)
    : m_width(fullScreenWidth), m_height(fullScreenHeight), m_gpuLayer(std::move(gpuLayer)) {}

Stage::~Stage() = default;

DisplayObject* Stage::targetOf(double px, double py) {
  DisplayObject* target = targetAt(px, py);
  return target ? target : this;
}

}  // namespace platform
