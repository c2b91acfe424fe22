#include "platform/display.h"

#include <algorithm>

#include "platform/display_painter.h"
#include "platform/edit_field.h"
#include "platform/gpu.h"
#include "platform/loop.h"

namespace platform {

namespace {

Transform2D placeOf(const DisplayObject& object, const Transform2D& parent) {
  return {.a = parent.a * object.scaleX,
          .d = parent.d * object.scaleY,
          .tx = parent.tx + parent.a * object.x,
          .ty = parent.ty + parent.d * object.y};
}

}  // namespace

Stage* DisplayObject::stage() {
  DisplayObject* top = this;
  while (top->m_parent) top = top->m_parent;
  return dynamic_cast<Stage*>(top);
}

bool DisplayObject::isShown() { return visible && (m_parent ? m_parent->isShown() : stage() != nullptr); }

Transform2D DisplayObject::toStage() const { return m_parent ? placeOf(*this, m_parent->toStage()) : Transform2D{}; }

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

void DisplayContainer::show(DisplayPainter& painter, const Transform2D& place) {
  painter.fill(place, {0, 0, m_width, m_height}, m_color);
  for (const auto& child : m_children)
    if (child->visible) child->show(painter, placeOf(*child, place));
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

void BitmapView::show(DisplayPainter& painter, const Transform2D& place) { painter.draw(place, bitmap); }

Stage::Stage(int fullScreenWidth, int fullScreenHeight, kv_Ref<GpuLayer> gpuLayer)
    : m_width(fullScreenWidth),
      m_height(fullScreenHeight),
      m_gpuLayer(std::move(gpuLayer)),
      m_painter(std::make_unique<DisplayPainter>(m_width, m_height)) {
  if (!m_gpuLayer) return;
  m_gpuLayer->askOverlay = {this, [this](Overlay& overlay) {
                              show(*m_painter, {});
                              overlay = m_painter->finish();
                            }};
}

Stage::~Stage() = default;

DisplayObject* Stage::targetOf(double px, double py) {
  DisplayObject* target = targetAt(px, py);
  return target ? target : this;
}

void Stage::frame() {
  guarded([this] { dispatch(ENTER_FRAME); });
  if (m_gpuLayer) m_gpuLayer->endFrame();
}

EditField* Stage::focus() const { return m_focus.lock().get(); }

void Stage::setFocus(EditField* field) {
  const kv_Ref<EditField> before = m_focus.lock(), now = field;
  if (before == now) return;
  m_focus = field;
  if (before) before->compose({}), before->dispatch(EditField::FOCUS_OUT);
  if (now && focus() == field) now->dispatch(EditField::FOCUS_IN);
}

}  // namespace platform
