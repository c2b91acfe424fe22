/*
 * Draws the state of FishingRules and turns one button into events, but decides nothing about the
 * play. Step_Fishing calls show in each frame: the layout changes only with the phase or the hint,
 * while the marker and the two bars always follow. Mouse input goes the other way, with m_isHeld
 * joining a press to its one ending. The result popup shows a catch and calls back when it is
 * closed.
 */
#include "game/fishing/fishing_play_screens.h"

#include "base/maths/numbers.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/fishing_fillers.h"
#include "game/fillers/fishing_gear.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fishing/fishing_rules.h"
#include "player/monitors.h"

using qd_UIDataSettingHelper::Panel;

namespace {

// For a bar 200 wide and a share of 0.25, the part is 50 wide and begins at 75. A share of 0 hides
// it.
void placeInMiddle(kv_CoreControl& part, const kv_CoreControl& bar, double share) {
  part.setWidth(kv_ToInt(bar.width() * share));
  part.setLocal_x((bar.width() - part.width()) / 2);
  part.setVisible(share > 0);
}

}  // namespace

// --- The play ---

void FishingPlay_UI::InitializedCall() {
  bind("btn_control", m_button);
  bind("group_bar", m_bar);
  bind("panel_good", m_good);
  bind("panel_perfect", m_perfect);
  bind("icon_marker", m_marker);
  belongToPlace();
}

void FishingPlay_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  redraw();
}

void FishingPlay_UI::redraw() {
  const kv_ItemBaseInfoType* const lure = chosenLure();
  Set_UIItemIcon_ItemType("icon_lure", lure, 0);
  Set_UILabelText("label_lures", lure ? qd_UIDataSettingHelper::heldLuresText(lure->m_cidKey) : "0");
}

void FishingPlay_UI::show(const FishingRules& rules, Hint hint) {
  using Phase = FishingRules::Phase;
  const Phase phase = rules.phase();
  // The exchange stores the new pair and yields the old one, so the block runs only when something
  // has changed.
  if (std::exchange(m_shown, {phase, hint}) != std::pair(phase, hint)) {
    // The labels are numbered as the hints are, so Bite shows label_hint_6. None comes last and
    // has no label, which hides them all.
    for (int i = 0; i < int(Hint::None); ++i) Set_UIControlVisible("label_hint_" + std::to_string(i), i == int(hint));
    // This relies on the order of Phase: Ready, Aiming and Cast come first. While waiting, at the
    // bite and with the result, neither group is visible.
    Set_UIControlVisible("group_casting", phase <= Phase::Cast);
    Set_UIControlVisible("group_fight", phase == Phase::Fight || phase == Phase::Ended);
    placeInMiddle(*m_good, *m_bar, rules.goodPart());
    placeInMiddle(*m_perfect, *m_bar, rules.perfectPart());
    m_marker->setVisible(phase == Phase::Aiming || phase == Phase::Cast);
  }
  // The marker's middle goes on the spot. With a bar 200 wide at 40, a marker 10 wide and a value
  // of 0.5, it is put at 135.
  m_marker->setLocal_x(kv_ToInt(rules.marker() * m_bar->width()) - m_marker->width() / 2 + m_bar->local_x());
  Panel(this).bar("img_fish", rules.fishStrength());
  Panel(this).bar("img_tension", rules.tension());
}

// --- Its button ---

int FishingPlay_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int taken = kv_CoreLayerUI::OnMouseDown(point, mouse);
  // The base handles the press first, and only then is the button asked whether it holds it.
  if (m_button->holdsPress() && !std::exchange(m_isHeld, true)) dispatchEventWith(kv_EventType_Fishing::CONTROL_DOWN);
  return taken;
}

// Nothing else of this screen takes input.
int FishingPlay_UI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int taken = kv_CoreLayerUI::OnMouseUp(point, mouse);
  // A release that was not taken leaves m_isHeld set, for OnEndDrag to report as a cancel.
  if (kv_ReturnCodeType::BREAK(taken) && std::exchange(m_isHeld, false))
    dispatchEventWith(kv_EventType_Fishing::CONTROL_UP);
  return taken;
}

void FishingPlay_UI::OnEndDrag() {
  kv_CoreLayerUI::OnEndDrag();
  if (std::exchange(m_isHeld, false)) dispatchEventWith(kv_EventType_Fishing::CONTROL_CANCEL);
}

// --- The catch ---

void FishingResult_UI::InitializedCall() {
  onClick("btn_ok", [this] { end(); });
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { end(); }}));
}

// This only fills the popup; the caller activates it afterwards.
void FishingResult_UI::show(const kv_FishInfoType& fish, int size, kv_Call<> ended) {
  m_ended = std::move(ended);
  const Panel panel(this);
  panel.picture("img_icon", fish.m_Icon.m_Instant_Image);
  panel.text("label_name", qd_UIDataSettingHelper::localText(fish.m_Desc.m_nName_TID));
  qd_UIDataSettingHelper::showFishSize(panel, fish, size);
}

void FishingResult_UI::end() {
  close();
  // The member is emptied before the call, so a callback that shows the next catch keeps the new
  // one.
  std::exchange(m_ended, nullptr)();
}
