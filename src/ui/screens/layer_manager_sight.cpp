// What a press could act on, for the rule of double taps.

#include <ranges>

#include "engine/core_engine.h"
#include "ui/lists/item_renderer.h"
#include "ui/screens/layer_manager.h"

namespace {

// From -1e6 with a width of 2e6 it runs to 1e6 on both axes, so it clips nothing in a view of
// ordinary size.
constexpr kv_Rectangle EVERYWHERE{-1e6, -1e6, 2e6, 2e6};

// Each text ends with a line break, so "a" beside an empty text differs from an empty text beside
// "a". Children follow in their order, whole subtrees included.
std::string lookOf(kv_CoreControl& control) {
  std::string look;
  for (const char* const shown : {"text", "labelText", "category", "index", "image", "material"})
    look += control.getProperty(shown).text() + '\n';
  for (const auto& child : control.Children()) look += lookOf(*child);
  return look;
}

// As presses are offered: within its parent, and the children before it.
void show(kv_Sight& sight, kv_CoreControl& control, kv_Matrix3D toView, kv_Sight::Thing thing) {
  if (control.IsGone() || !control.IsEnable()) return;
  const auto* const layer = dynamic_cast<const kv_CoreLayerUI*>(&control);
  const bool isEverywhere = layer && layer->wantsAnswer();
  toView.prepend(control.LocalMatrix());
  const kv_Rectangle own = qd_RectangleHelper::Transform3D(toView, control.GetLocalBound());
  // The box shrinks at each level, and a child cannot be pressed outside its parents. A layer that
  // wants an answer keeps the box it was given.
  const kv_Rectangle box = isEverywhere ? thing.box : thing.box.intersection(own);
  if (!sight.reaches(box)) return;

  // Below a row, ofLook is not empty, even without data ("nothing"), so the row's data stay the
  // identity and controls add just their ids. Elsewhere the control itself is the identity.
  if (auto* const row = dynamic_cast<kv_ItemRenderer*>(&control)) thing = row->thing();
  else if (thing.ofLook.empty()) thing.of = &control;
  else thing.look += control.GetCustomID();
  thing.box = box;
  // Each child gets its own copy of thing, and children are listed before their parent, the front
  // one first.
  if (control.inputchildren)
    for (const auto& child : control.Children() | std::views::reverse) show(sight, *child, toView, thing);
  thing.countsEachTap = control.countsEachTap;
  if (control.IsFocusEnable() && !thing.countsEachTap) thing.look += lookOf(control);  // a button
  if (control.inputenable || isEverywhere) sight.things.push_back(std::move(thing));
}

}  // namespace

kv_Sight::Thing kv_ItemRenderer::thing() {
  return {.look = std::to_string(index), .of = m_data.get(), .ofLook = m_data ? lookOf(*this) : "nothing"};
}

// A scene over the interface takes each press itself.
kv_Sight kv_baseUIMgr::sightAt(kv_Point finger) const {
  kv_Sight sight{finger, {}};
  for (std::size_t i = 0; kv_IScene* const scene = kv_EngineINST->FindFromTop(i); ++i) {
    if (scene == this) break;
    if (scene->wantsAnswer()) sight.things.push_back({EVERYWHERE, "", kv_BaseOf(scene), ""});
  }
  for (const auto& layer : m_listActivated | std::views::reverse)
    if (!layer->Parent()) show(sight, *layer, {}, {.box = EVERYWHERE});
  return sight;
}
