/*
 * Reads the live control tree and the stage to tell what a player could see, and turns that into
 * boxes, texts and messages. openLayers picks the root layers, and walk goes down from a root,
 * leaving out what is hidden, faded out or not drawn by its parent. whyUnseen asks the same
 * questions upwards from one control, so a new rule for what is drawn has to go into both. Nothing
 * is kept between calls: the engine, the interface and the caret manager are read anew, and the
 * raw pointers handed out are borrowed from the client.
 */
#include "support/robot/sight.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/text/string_helper.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "platform/display/edit_field.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/simple_button.h"
#include "ui/core/ui_helper.h"
#include "ui/lists/item_renderer.h"
#include "ui/popups/popup_window.h"
#include "ui/screens/popup_ui.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"

namespace sight {

namespace {

// Sends the four corners through the world matrix and takes the upright box around them, so a
// turned or mirrored control still gets a positive size: 10x20 turned by 90 degrees comes out as
// 20x10.
kv_Rectangle inView(const kv_CoreControl& control, const kv_Rectangle& local) {
  const kv_Matrix3D world = qd_UIHelper::CalcWorldMatrix(control);
  std::vector<double> xs, ys;
  for (const double x : {local.left(), local.right()})
    for (const double y : {local.top(), local.bottom()}) {
      const kv_Vector3D corner = world.transformVector({x, y});
      xs.push_back(corner.x), ys.push_back(corner.y);
    }
  const auto [left, right] = std::ranges::minmax(xs);
  const auto [top, bottom] = std::ranges::minmax(ys);
  return {left, top, right - left, bottom - top};
}

// The window's pixels are the view's units until there is an engine.
bool hasView() { return kv_EngineINST && kv_EngineINST->initialized(); }
kv_Point viewScale() { return hasView() ? kv_EngineINST->GetViewportScale() : kv_Point{1, 1}; }
// Without an engine the window is a huge square at the origin, so that clipping against it cuts
// nothing off.
kv_Rectangle viewInWindow() { return hasView() ? kv_EngineINST->GetOriginalViewPort() : kv_Rectangle{0, 0, 1e9, 1e9}; }

// Of a bitmap button's children only the group it shows now counts, and none when it shows none.
// The children of a label do not count at all.
bool draws(const kv_CoreControl& parent, const kv_CoreControl& child) {
  if (const auto* button = dynamic_cast<const kv_BitmapButton*>(&parent)) return &child == button->shownGroup();
  return !dynamic_cast<const kv_TextLabel*>(&parent);
}

// Looks at the colour of this control alone. A faded ancestor counts because walk stops there and
// whyUnseen climbs past it.
bool isFadedOut(const kv_CoreControl& control) { return control.LocalColor().MA() <= 0; }

// A control that is hidden or faded out takes its whole subtree with it. The visitor runs while
// the children are being iterated, so it must not add or remove controls.
void walk(kv_CoreControl& control, int depth, const std::function<void(kv_CoreControl&, int)>& visit) {
  if (!control.visible() || isFadedOut(control)) return;
  visit(control, depth);
  for (const auto& child : control.Children())
    if (draws(control, *child)) walk(*child, depth + 1, visit);
}

std::string nameOfLayer(const kv_CoreControl& root) {
  const auto* layer = dynamic_cast<const kv_CoreLayerUI*>(&root);
  if (!layer) return "no screen";
  if (layer->screenId != UIFileCID::None) return nameOf(layer->screenId);
  return fmt::format("{} {}", dynamic_cast<const kv_PopupWindow*>(layer) ? "the dialog" : "the layer", layer->GetRes());
}

// Two blanks of indent for each level, then type, id, row, layer, box, text and state. At depth 1:
// BUTTON btn_buy [10,20 80x30] "Buy" disabled.
std::string lineOf(kv_CoreControl& control, int depth) {
  std::string line =
      std::string(std::size_t(depth) * 2, ' ') + std::string(kv_EControlType::toString(control.GetType()));
  if (!control.GetCustomID().empty()) line += ' ' + control.GetCustomID();
  if (const auto* row = dynamic_cast<kv_ItemRenderer*>(&control)) line += fmt::format(" item {}", row->dataIndex);
  if (depth == 0) line += ": " + nameOfLayer(control);
  line += ' ' + nameOf(boxOf(control));
  if (const auto text = ownText(control)) line += " \"" + *text + '"';
  if (!control.IsEnable()) line += " disabled";
  return line + '\n';
}

}  // namespace

// A window area of 1600x900 at scale 2 is a view of 800x450. The origin is 0,0 wherever the area
// lies in the window.
kv_Rectangle view() {
  const kv_Rectangle window = viewInWindow();
  return {0, 0, window.width / viewScale().x, window.height / viewScale().y};
}

// With the view starting at 100 in the window and a scale of 2, x 30 becomes 160.
kv_Point toWindow(kv_Point point) {
  return {viewInWindow().x + point.x * viewScale().x, viewInWindow().y + point.y * viewScale().y};
}

// --- What is there ---

std::vector<kv_CoreLayerUI*> openLayers() {
  std::vector<kv_CoreLayerUI*> layers;
  if (!kv_UIMgr::INST) return layers;
  PortraitMgr* const story = PortraitMgr::INST;
  const bool hasStory = story && kv_EngineINST->IsExist(story) && !kv_UIMgr::_existApplicationExit();
  // While the story asks to skip rendering, the ordinary layers are left out and its own layer
  // alone remains. Layers with a parent are reached by walking that parent, and would be reported
  // twice if listed here.
  if (!hasStory || !story->IsSkipNextRendering())
    for (const auto& layer : kv_UIMgr::INST->ActivatedUIs())
      if (!layer->IsGone() && !layer->Parent()) layers.push_back(layer.get());
  if (hasStory) layers.push_back(story->GetPortrait().GetPortraitUI());  // the story layer draws it itself
  return layers;
}

// Searches the activated layers directly, not openLayers, so it also finds a screen that lies
// inside a control or is left out during a story. Visibility is not asked.
kv_CoreLayerUI* openScreen(int id) {
  if (!kv_UIMgr::INST) return nullptr;
  for (const auto& layer : kv_UIMgr::INST->ActivatedUIs())
    if (!layer->IsGone() && layer->screenId == id) return layer.get();
  return nullptr;
}

// The list runs from the lowest layer up, so the last match is the topmost and the loop must not
// stop early.
kv_CoreLayerUI* topPopup() {
  kv_CoreLayerUI* top = nullptr;
  for (kv_CoreLayerUI* layer : openLayers())
    if (dynamic_cast<kv_PopupWindow*>(layer) || dynamic_cast<Popup_UI*>(layer)) top = layer;
  return top;
}

void eachShown(kv_CoreControl& root, const std::function<void(kv_CoreControl&, int)>& visit) { walk(root, 0, visit); }

std::vector<platform::TextField*> shownFields(platform::DisplayObject& root) {
  std::vector<platform::TextField*> fields;
  // The field being edited is left out because ownText already reports its text for the control it
  // edits.
  if (!root.visible || (kv_CaretManager::IsEditing() && &root == &kv_CaretManager::Field())) return fields;
  if (auto* field = dynamic_cast<platform::TextField*>(&root)) fields.push_back(field);
  if (auto* container = dynamic_cast<platform::DisplayContainer*>(&root))
    for (const auto& child : container->children()) std::ranges::copy(shownFields(*child), std::back_inserter(fields));
  return fields;
}

// The climb ends at the ancestor or at null, so a null control gives false.
bool isWithin(const kv_CoreControl* control, const kv_CoreControl& ancestor) {
  while (control && control != &ancestor) control = control->Parent();
  return control;
}

// Climbs from the control to its root and gives the nearest obstacle first. The empty answer needs
// every part on the way to be drawn, the root to be an open layer and the interface to be shown.
std::string whyUnseen(const kv_CoreControl& control) {
  if (control.IsGone()) return "it has been disposed of";
  for (const kv_CoreControl* part = &control;; part = part->Parent()) {
    const auto who = [&] { return part == &control ? "it" : nameOf(*part) + " around it"; };
    if (!part->visible()) return who() + " is hidden";
    if (isFadedOut(*part)) return who() + " is faded out";
    if (part->Parent() && !draws(*part->Parent(), *part)) return who() + " is not drawn by its parent";
    if (part->Parent()) continue;
    if (!std::ranges::count(openLayers(), part)) return "it is on no open screen";
    // The manager exists here: without it openLayers is empty, and the line before has returned.
    return kv_Vars::ViewUI && kv_UIMgr::INST->isVisible() ? "" : "the whole interface is hidden";
  }
}

// --- Places ---

kv_Rectangle boxOf(const kv_CoreControl& control) { return inView(control, control.GetLocalBound()); }

// The way back from toWindow: stage x 160 with the view at 100 and scale 2 gives 30. Only offset
// and scale are used, so it holds for fields that are not turned.
kv_Rectangle boxOf(const platform::TextField& field) {
  const platform::Transform2D place = field.toStage();
  const platform::Box box = field.box();
  const kv_Point scale = viewScale();
  return {(place.tx + box.x * place.a - viewInWindow().x) / scale.x,
          (place.ty + box.y * place.d - viewInWindow().y) / scale.y, box.width * place.a / scale.x,
          box.height * place.d / scale.y};
}

// Starts at the parent, so a list is not cut by its own clip. Nested clips narrow each other: one
// from 100 to 300 and one from 250 to 400 leave 250 to 300.
kv_Rectangle clipOf(const kv_CoreControl& control) {
  kv_Rectangle clip = view();
  for (const kv_CoreControl* above = control.Parent(); above; above = above->Parent())
    if (above->GetType() == kv_EControlType::LIST || above->GetType() == kv_EControlType::SCROLLER)
      clip = clip.intersection(inView(*above, above->scissorClipping.value_or(above->GetLocalBound())));
  return clip;
}

// --- Texts ---

std::string textOf(const platform::TextField& field) {
  return field.displayAsPassword() ? std::string(qd_StringHelper::unitLength(field.text()), '*') : field.text();
}

// The edited control comes first, since its current text is in the caret manager's field. A label
// with empty text gives an empty string, which is not the same as none.
std::optional<std::string> ownText(kv_CoreControl& control) {
  if (&control == kv_CaretManager::Target()) return textOf(kv_CaretManager::Field());
  const auto* button = dynamic_cast<kv_SimpleButton*>(&control);
  const auto* label = button ? button->labelPart() : dynamic_cast<kv_TextLabel*>(&control);
  return label ? std::optional(textOf(label->Field())) : std::nullopt;
}

// Empty parts add no blank: "Buy", "" and "40" give "Buy 40". Ancestors are not checked, so a part
// of a hidden panel still gives its text when asked directly.
std::string textOf(kv_CoreControl& control) {
  std::string all;
  eachShown(control, [&](kv_CoreControl& part, int) {
    if (const std::string text = ownText(part).value_or(""); !text.empty()) all += (all.empty() ? "" : " ") + text;
  });
  return all;
}

// --- Messages ---

std::string nameOf(int id) {
  const std::string_view name = UIFileCID::names().name(id);
  return name.empty() ? fmt::format("screen {}", int(id)) : std::string(name);
}

// One climb finds both the root and the nearest id. A button without an id inside box_goods reads
// "BUTTON in box_goods of StoreBuy".
std::string nameOf(const kv_CoreControl& control) {
  if (!control.Parent()) return nameOfLayer(control);
  const kv_CoreControl *root = &control, *named = nullptr;
  for (; root->Parent(); root = root->Parent())
    if (!named && !root->GetCustomID().empty()) named = root;
  std::string name(kv_EControlType::toString(control.GetType()));
  if (named) name += (named == &control ? " " : " in ") + named->GetCustomID();
  return name + " of " + nameOfLayer(*root);
}

std::string nameOf(const kv_Rectangle& box) {
  return fmt::format("[{:.0f},{:.0f} {:.0f}x{:.0f}]", box.x, box.y, box.width, box.height);
}

// Panels and pictures without an id say nothing, and are most of a screen.
std::string tree(platform::Stage& stage) {
  std::string lines;
  for (kv_CoreLayerUI* layer : openLayers())
    eachShown(*layer, [&](kv_CoreControl& control, int depth) {
      // What is dropped has no children, so no printed line loses its parent and the indents still
      // show the nesting.
      if (depth == 0 || !control.GetCustomID().empty() || !control.Children().empty() || ownText(control))
        lines += lineOf(control, depth);
    });
  for (const platform::TextField* field : shownFields(stage))
    lines += fmt::format("display list: {} \"{}\"\n", nameOf(boxOf(*field)), textOf(*field));
  return lines.empty() ? "no screen is open\n" : lines;
}

}  // namespace sight
