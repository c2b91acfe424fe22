#include "platform/display/display.h"

#include <algorithm>

#include "platform/display/display_painter.h"
#include "platform/display/edit_field.h"
#include "platform/gpu/gpu.h"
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

void DisplayObject::removeFromParent() {
  if (m_parent) m_parent->removeChild(this);
}

bool DisplayObject::covers(const kv_Ref<Bitmap>& bitmap, double px, double py) {
  return bitmap && !bitmap->IsGone() && Box{0, 0, double(bitmap->width()), double(bitmap->height())}.holds(px, py);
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
  m_tile = nullptr;
}

void DisplayContainer::fillRect(double width, double height, kv_Ref<Bitmap> tile) {
  fillRect(width, height, 0u);
  m_tile = std::move(tile);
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
  if (m_tile) painter.repeat(place, {0, 0, m_width, m_height}, m_tile);
  else painter.fill(place, {0, 0, m_width, m_height}, m_color);
  const double ownAlpha = painter.alpha;
  for (const auto& child : m_children) {
    painter.alpha = ownAlpha * std::min(child->alpha, 1.0);
    if (child->visible && painter.alpha > 0) child->show(painter, placeOf(*child, place));
  }
}

void DisplayContainer::tellAddedToStage() {
  DisplayObject::tellAddedToStage();
  const auto children = m_children;  // listeners may change it
  for (auto& child : children)
    if (child->m_parent == this) child->tellAddedToStage();
}

DisplayObject* BitmapView::targetAt(double px, double py) { return covers(bitmap, px, py) ? parent() : nullptr; }

void BitmapView::show(DisplayPainter& painter, const Transform2D& place) {
  if (!glow || !bitmap || bitmap->IsGone()) return painter.draw(place, bitmap);
  const int reach = reachOf(*glow, 1);
  if (const Glowing wanted{bitmap, bitmap->revision(), *glow}; std::exchange(m_glowing, wanted) != wanted) {
    const auto framed = kv_Make<Bitmap>(bitmap->width() + 2 * reach, bitmap->height() + 2 * reach, true, 0);
    framed->copyPixels(*bitmap, {0, 0, bitmap->width(), bitmap->height()}, reach, reach);
    Pixels pixels = framed->pixels();
    addGlow(pixels, *glow, 1);
    m_withGlow = kv_Make<Bitmap>(std::move(pixels));
  }
  painter.draw({place.a, 0, 0, place.d, place.tx - reach * place.a, place.ty - reach * place.d}, m_withGlow);
}

Stage::Stage(int fullScreenWidth, int fullScreenHeight, kv_Ref<GpuLayer> gpuLayer)
    : m_width(fullScreenWidth), m_height(fullScreenHeight), m_gpuLayer(std::move(gpuLayer)) {
  if (!m_gpuLayer) return;
  m_gpuLayer->askOverlay = {this, [this](Overlay& overlay) {
                              DisplayPainter painter({0, 0, double(m_width), double(m_height)}, overlay);
                              show(painter, {});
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

void Stage::release() {
  const kv_Ref<DisplayObject> target = std::exchange(m_pressed, nullptr).lock();
  if (!target || !isPointedAt(*target)) return;
  std::vector<kv_Ref<DisplayObject>> hearers;  // a listener may take any of them off the stage
  for (DisplayObject* object = target.get(); object; object = object->parent()) hearers.emplace_back(object);
  for (const auto& hearer : hearers) hearer->dispatch(CLICK, target.get());
}

EditField* Stage::focus() const { return m_focus.lock().get(); }

void Stage::setFocus(EditField* field) {
  const kv_Ref<EditField> before = m_focus.lock(), now = field;
  if (before == now) return;
  m_focus = field;
  if (before) before->finish(), before->dispatch(EditField::FOCUS_OUT);
  if (now && focus() == field) now->dispatch(EditField::FOCUS_IN);
}

}  // namespace platform
