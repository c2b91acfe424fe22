/*
 * Walks a screen's tree of controls and adds to a sight each box where a press could act, with
 * what it stands for. The matrix, the clipped box and the identity are handed down by value, so no
 * branch disturbs its neighbours.
 */
#include "ui/screens/press_sight.h"

#include <ranges>

#include "ui/lists/item_renderer.h"

namespace {

// Covers the whole subtree, so two rows made anew with the same content give the same string. The
// line breaks keep "ab" and "" apart from "a" and "b".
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
  // A layer that wants an answer takes presses outside its own bounds too, so it keeps the box it
  // was given.
  const kv_Rectangle box = isEverywhere ? thing.box : thing.box.intersection(own);
  if (!sight.reaches(box)) return;

  // From a row down, the item and its look identify the thing, not the control: btn_buy directly
  // in row 2 starts with the look "2btn_buy".
  if (auto* const row = dynamic_cast<kv_ItemRenderer*>(&control)) thing = kv_ThingIn(*row), thing.look = std::to_string(row->index);
  else if (thing.ofLook.empty()) thing.of = &control;
  else thing.look += control.GetCustomID();
  thing.box = box;
  if (control.inputchildren)
    for (const auto& child : control.Children() | std::views::reverse) show(sight, *child, toView, thing);
  // Only now, when the children have their copies, or this look would get into theirs.
  if (control.IsFocusEnable()) thing.look += lookOf(control);
  if (control.inputenable || isEverywhere) sight.add(std::move(thing));
}

}  // namespace

void kv_ShowIn(kv_Sight& sight, kv_CoreControl& screen) { show(sight, screen, {}, {.box = kv_Sight::EVERYWHERE}); }

kv_Sight::Thing kv_ThingIn(kv_ItemRenderer& row) {
  // An empty row still needs some ofLook, since show() takes an empty one to mean that it is
  // outside any row.
  return {.of = row.data().get(), .ofLook = row.data() ? lookOf(row) : "nothing"};
}
