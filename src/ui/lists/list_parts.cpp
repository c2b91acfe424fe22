/*
 * Fits the selection graphic to its row at each drawing, and holds the one set of arrows that
 * lists draw. An arrow is made from its default document when at() finds its slot empty, or from
 * another path by replace(). It then stays until it is replaced or reset() empties the slots.
 */
#include "ui/lists/list_parts.h"

#include <array>

#include "ui/screens/layer_ui.h"

void kv_ListSelection::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const auto row = m_target.lock();
  kv_CoreLayerUI* look = Content();
  if (!row || !look) return;
  const kv_Rectangle box = row->GetLocalBound();
  MoveTo(row->local_x() + int(box.x), row->local_y() + int(box.y));
  if (width() != row->width() || height() != row->height()) {
    for (kv_CoreControl* sized : std::array<kv_CoreControl*, 2>{this, look})
      sized->setWidth(row->width()), sized->setHeight(row->height());
    // The drawing follows in this same call, so the new size must be laid out now.
    ValidateNow();
  }
  kv_ListPart::Render(renderer, args);
}

namespace kv_ScrollArrows {

namespace {

constexpr const char* DOCUMENTS[SIDES] = {
    "media/ui/bin/common/scrollarrow01_top.ui.xml", "media/ui/bin/common/scrollarrow01_bottom.ui.xml",
    "media/ui/bin/common/scrollarrow01_left.ui.xml", "media/ui/bin/common/scrollarrow01_right.ui.xml"};

auto& arrows = *new std::array<kv_Ref<kv_ScrollArrow>, SIDES>;

}  // namespace

kv_ScrollArrow& at(Side side) { return arrows[side] ? *arrows[side] : replace(side, DOCUMENTS[side]); }

kv_ScrollArrow& replace(Side side, std::string path) {
  const auto arrow = kv_ControlFactory::Create<kv_ScrollArrow>();
  // The slot holds the new arrow before the old one is disposed of.
  kv_SafeDispose(std::exchange(arrows[side], arrow).get());
  arrow->setSkinres(std::move(path));
  arrow->Initialize();
  arrow->SetVisible_NoAnim(false);
  return *arrow;
}

void reset() {
  for (const auto& arrow : std::exchange(arrows, {})) kv_SafeDispose(arrow.get());
}

}  // namespace kv_ScrollArrows
