// The members of kv_CustomIdProvider that find one control and set it.

#include <algorithm>

#include "ui/controls/bitmap_button.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/controls/item_icon_interface.h"
#include "ui/controls/slice_panel.h"
#include "ui/screens/custom_id_provider.h"
#include "ui/text/text_label.h"

namespace {

using Provider = kv_CustomIdProvider;
using Text = std::string_view;

// The button's direct children are its states, and in each one the n-th direct child that casts to
// T is changed. If a state holds label, picture, label and T is the label class, n = 1 reaches the
// second label. A state with too few such parts is skipped without a report, and a null button or
// a negative n changes nothing.
template <class T, class Change>
void changeInEachState(kv_BitmapButton* button, int n, Change change) {
  if (!button) return;
  for (const auto& state : button->Children()) {
    int count = 0;
    for (const auto& child : state->Children()) {
      T* part = dynamic_cast<T*>(child.get());
      // The count rises only for a T, because the cast is tested first; other children in between
      // do not shift n.
      if (!part || count++ != n) continue;
      change(*part);
      break;
    }
  }
}

// Tests the class itself, so callers may pass any control of a tree, or the null of a missed
// lookup.
void showIcon(kv_CoreControl* control, Text category, int index) {
  auto* icon = dynamic_cast<kv_Icon*>(control);
  if (!icon) return;
  icon->setCategory(category);
  icon->index = index;
}

}  // namespace

// --- Any control ---

void Provider::Set_UIControlVisible(Text id, bool visible) {
  if (auto* control = expected(id)) control->setVisible(visible);
}

bool Provider::Is_UIControlVisible(Text id) const {
  const auto* control = expected(id);
  // False covers a missing control as well as a hidden one, but only the missing one is reported.
  return control && control->visible();
}

void Provider::Set_UIControlInputEnable(Text id, bool inputEnable, bool inputChildren) {
  if (auto* control = expected(id)) control->inputenable = inputEnable, control->inputchildren = inputChildren;
}

void Provider::Set_UIInputEnable(Text id, bool enable) {
  if (auto* control = expected(id)) control->SetInputEnable(enable);
}

void Provider::Set_UIEnable(Text id, bool enable) {
  if (auto* control = expected(id)) control->SetEnable(enable);
}

void Provider::Set_UIControlAlpha(Text id, double alpha) {
  if (auto* control = expected(id)) control->LocalColor().setAlpha(alpha);
}

void Provider::Set_UIControl_pos(Text id, int x, int y) {
  if (auto* control = expected(id)) Set_UIControl_pos_ptr(control, x, y);
}

void Provider::Set_UIControl_pos_x(Text id, int x) {
  if (auto* control = expected(id)) control->setLocal_x(x);
}

void Provider::Set_UIControl_pos_y(Text id, int y) {
  if (auto* control = expected(id)) control->setLocal_y(y);
}

void Provider::Set_UIControl_pos_ptr(kv_CoreControl* control, int x, int y) {
  // A pointer carries no id, so this miss is told as [NULL]; calls by id report theirs through
  // expected and do not come here.
  if (!control) return Err_NullResource();
  control->setLocal_x(x);
  control->setLocal_y(y);
}

void Provider::Set_UIControl_pos_x_ptr(kv_CoreControl* control, int x) {
  control ? control->setLocal_x(x) : Err_NullResource();
}

void Provider::Set_UIControl_pos_y_ptr(kv_CoreControl* control, int y) {
  control ? control->setLocal_y(y) : Err_NullResource();
}

int Provider::Get_UIControl_pos_x(Text id) const {
  const auto* control = expected(id);
  return control ? control->local_x() : 0;
}

int Provider::Get_UIControl_pos_y(Text id) const {
  const auto* control = expected(id);
  return control ? control->local_y() : 0;
}

// --- Labels, icons, pictures, gauges ---

void Provider::Set_UILabelText(Text id, Text text) {
  if (auto* label = expected<kv_TextLabel>(id)) label->setText(text);
}

void Provider::Set_UILabelText_Key(Text id, std::uint32_t textId) {
  // The id is passed on as a signed number: from 2147483648 upwards it arrives negative.
  if (auto* label = expected<kv_TextLabel>(id)) label->setTextTID(int(textId));
}

void Provider::Set_UIIcon_Category_Index(Text id, Text category, int index) {
  showIcon(expected<kv_Icon>(id), category, index);
}

void Provider::Set_UIIcon_Index(Text id, int index) {
  if (auto* icon = expected<kv_Icon>(id)) icon->index = index;
}

void Provider::Set_UIImageLoadable_ImagePath(Text id, Text path) {
  if (auto* picture = expected<kv_ImageLoadable>(id)) picture->setImage(path);
}

void Provider::Set_UIImageLoadable_ExternalTexture(Text id, kv_TextureProxy* texture) {
  if (auto* picture = expected<kv_ImageLoadable>(id)) picture->setExternal_texture(texture);
}

// The share shown is value / total, taken as double since whole numbers would give 0 for
// everything below the total. 30 of 120 shows 0.25; 150 of 100 is capped at 1. A total of 0 or
// less shows an empty image that stays visible, and a negative value hides the image and leaves
// its last share untouched.
void Provider::Set_UIGuageValue(Text id, int value, int total) {
  auto* image = expected<kv_ImageMaterial>(id);
  if (!image) return;
  image->setVisible(value >= 0);
  if (value >= 0) image->SetUVOffsetRate(0, 0, total > 0 ? std::min(double(value) / total, 1.0) : 0, 1);
}

// The left image fills over the first half of the total and the right one over the second. 75 of
// 100 gives the left (0.75 - 0) * 2 = 1.5, clamped to 1 and so 10000, and the right (0.75 - 0.5) *
// 2 = 0.5, so 5000. At 25 of 100 the left has 5000 and the right 0, which is empty but visible.
void Provider::Set_UIGuageValue2Side(Text id, int value, int total) {
  constexpr int FULL = 10000;
  const auto side = [&](double begin) {
    // -1 makes Set_UIGuageValue hide the half, so here a total of 0 or less hides both images,
    // while the single gauge would show an empty one.
    return value < 0 || total <= 0 ? -1 : int(std::clamp((double(value) / total - begin) * 2, 0.0, 1.0) * FULL);
  };
  // The buffer keeps its capacity between calls, so composing the ids seldom allocates. It is
  // shared by all providers, which ties these calls to one thread.
  static std::string half;  // gauges move in every frame
  Set_UIGuageValue(half.assign(id).append("left"), side(0), FULL);
  Set_UIGuageValue(half.assign(id).append("right"), side(0.5), FULL);
}

// --- Item icons ---

void Provider::Set_UIItemIcon_ItemType(Text id, const kv_ItemBaseInfoType* item, int stack) {
  Set_UIItemIcon_ItemType_Control(expected<kv_IItemIcon>(id), item, stack);
}

void Provider::Set_UIItemIcon_ItemType_Control(kv_IItemIcon* icon, const kv_ItemBaseInfoType* item, int stack) {
  // Null is ignored without a report, since the form by id has already told the miss.
  if (icon) icon->Set_ItemType(item, stack);
}

void Provider::Set_UIItemIcon_ItemBase(Text id, const kv_ItemBase* item) {
  if (auto* icon = expected<kv_IItemIcon>(id)) icon->Set_ItemBase(item);
}

void Provider::Set_UIItemIcon_Category_Index(Text id, Text category, int index) {
  if (auto* icon = expected<kv_IItemIcon>(id)) icon->setCategory(category), icon->setIndex(index);
}

void Provider::Set_UIItemIcon_FellowInfo(Text id, const kv_FellowNPCInfoType* fellow, int level) {
  Set_UIItemIcon_FellowInfo_Control(expected<kv_IItemIcon>(id), fellow, level);
}

void Provider::Set_UIItemIcon_FellowInfo_Control(kv_IItemIcon* icon, const kv_FellowNPCInfoType* fellow, int level) {
  if (icon) icon->Set_FellowInfo(fellow, level);
}

// --- The parts of buttons ---

kv_BitmapButton* Provider::Find_UIButton(Text id) const { return expected<kv_BitmapButton>(id); }

// The pairs below work alike: Find_UIButton reports a missing button and gives null, which the
// _ptr form ignores. An n that a state lacks is not reported in either form.
void Provider::Set_UIButtonText(Text id, int n, Text text) { Set_UIButtonText_ptr(Find_UIButton(id), n, text); }

void Provider::Set_UIButtonText_ptr(kv_BitmapButton* button, int n, Text text) {
  changeInEachState<kv_TextLabel>(button, n, [&](kv_TextLabel& label) { label.setText(text); });
}

void Provider::Set_UIButtonTextVisible(Text id, int n, bool visible) {
  Set_UIButtonTextVisible_ptr(Find_UIButton(id), n, visible);
}

void Provider::Set_UIButtonTextVisible_ptr(kv_BitmapButton* button, int n, bool visible) {
  changeInEachState<kv_TextLabel>(button, n, [&](kv_TextLabel& label) { label.setVisible(visible); });
}

void Provider::Set_UIButtonIconVisible(Text id, int n, bool visible) {
  Set_UIButtonIconVisible_ptr(Find_UIButton(id), n, visible);
}

void Provider::Set_UIButtonIconVisible_ptr(kv_BitmapButton* button, int n, bool visible) {
  changeInEachState<kv_Icon>(button, n, [&](kv_Icon& icon) { icon.setVisible(visible); });
}

void Provider::Set_UIButtonImage(Text id, int n, int material) {
  Set_UIButtonImage_ptr(Find_UIButton(id), n, material);
}

void Provider::Set_UIButtonImage_ptr(kv_BitmapButton* button, int n, int material) {
  // Here n counts kv_ImageMaterial parts, derived classes included; each class asked for has its
  // own count.
  changeInEachState<kv_ImageMaterial>(button, n, [&](kv_ImageMaterial& image) { image.setMaterial(material); });
}

void Provider::Set_UIButtonImageVisible(Text id, int n, bool visible) {
  Set_UIButtonImageVisible_ptr(Find_UIButton(id), n, visible);
}

void Provider::Set_UIButtonImageVisible_ptr(kv_BitmapButton* button, int n, bool visible) {
  changeInEachState<kv_ImageMaterial>(button, n, [&](kv_ImageMaterial& image) { image.setVisible(visible); });
}

void Provider::Set_UIButtonImageAlpha(Text id, int n, double alpha) {
  Set_UIButtonImageAlpha_ptr(Find_UIButton(id), n, alpha);
}

void Provider::Set_UIButtonImageAlpha_ptr(kv_BitmapButton* button, int n, double alpha) {
  changeInEachState<kv_ImageMaterial>(button, n, [&](kv_ImageMaterial& image) { image.LocalColor().setAlpha(alpha); });
}

void Provider::Set_UIButtonImageLoadable(Text id, int n, Text path) {
  Set_UIButtonImageLoadable_ptr(Find_UIButton(id), n, path);
}

void Provider::Set_UIButtonImageLoadable_ptr(kv_BitmapButton* button, int n, Text path) {
  changeInEachState<kv_ImageLoadable>(button, n, [&](kv_ImageLoadable& picture) { picture.setImage(path); });
}

void Provider::Set_UIButtonSlicePanelIndex(Text id, int n, int templateIndex) {
  Set_UIButtonSlicePanelIndex_ptr(Find_UIButton(id), n, templateIndex);
}

void Provider::Set_UIButtonSlicePanelIndex_ptr(kv_BitmapButton* button, int n, int templateIndex) {
  changeInEachState<kv_Slice9Panel>(button, n, [&](kv_Slice9Panel& panel) { panel.templateIndex = templateIndex; });
}

void Provider::Set_UIButtonIcon(Text id, int n, Text category, int index) {
  Set_UIButtonIcon_ptr(Find_UIButton(id), n, category, index);
}

void Provider::Set_UIButtonIcon_ptr(kv_BitmapButton* button, int, Text category, int index) {
  // An empty category changes nothing, not even the index.
  if (!button || category.empty()) return;
  for (const auto& state : button->Children()) {
    // A state may be an icon itself, so it is tried before its direct children; icons nested
    // deeper are not reached.
    showIcon(state.get(), category, index);
    for (const auto& child : state->Children()) showIcon(child.get(), category, index);
  }
}
