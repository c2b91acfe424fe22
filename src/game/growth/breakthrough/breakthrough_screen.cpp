/*
 * Lets the player look through the promotion steps of a fellow and sends the request for the
 * present one. m_SelectedStep is what the parts share: showStep sets it, then refreshes the step
 * buttons, the items, the requirements and the confirm button from it. Later steps can be looked
 * at, but only the one equal to the fellow's current promotion can be begun. A confirmed request
 * leads to an answer, which starts the cut-in, and that comes back through EndBreakthrough.
 */
#include "game/growth/breakthrough/breakthrough_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/breakthrough/breakthrough_cut_screens.h"
#include "game/growth/breakthrough/breakthrough_popups.h"
#include "game/growth/consume_item_tile.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "rules/fellow_growth.h"
#include "ui/controls/slice_panel.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// Steps count from 0 and the control ids from 1, so step 0 belongs to btn_step_1.
std::string buttonOf(int step) { return "btn_step_" + std::to_string(step + 1); }

// Asks with the player's present money and stacks, so the result must not be kept: it can change
// whenever either of them does.
bool isPossible(const CFellowData& fellow) {
  return IsCanBreakthrough(fellow, kv_UserDB::UserStatusModel().Brem(), firstStackOf);
}

// Of the control and of all below it.
void setPanels(kv_CoreControl& control, int sliceTemplate) {
  if (auto* const panel = dynamic_cast<kv_Slice9Panel*>(&control)) panel->templateIndex = sliceTemplate;
  for (const auto& child : control.Children()) setPanels(*child, sliceTemplate);
}

// Also makes the label visible, because UpdateBreakthroughInfo hides its labels before it writes
// those that apply.
void write(const kv_CoreLayerUI& screen, std::string_view id, const std::string& text, unsigned color) {
  auto& label = screen.FindCustomId_Safety<kv_TextLabel>(id);
  label.DefaultFormat().color = color;
  label.setText(text);
  label.setVisible(true);
}

}  // namespace

Breakthrough_UI::Breakthrough_UI()
    : FellowGrowthScreen({.picker = UIFileCID::Breakthrough_Target,
                          .canGrow = isBelowLastPromotion,
                          .areas = {"group_breakthrough"}}) {}

void Breakthrough_UI::InitializedCall() {
  FellowGrowthScreen::InitializedCall();
  bind("list_consume_item", m_items);
  m_items->setItemRendererClass<Party_Consume_Item_Tile>();
  // The step is captured by value, so each button keeps its own number after the loop has moved
  // on.
  for (int step = 0; step < int(V::BREAKTHROUGH_BREAKTHROUGH_STEP_MAX); ++step)
    onClick(buttonOf(step), [this, step] { showStep(step); });
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
  onClick("btn_detail", [this] {
    kv_UIMgr::INST->ckey_active<Breakthrough_Info_UI>(
        UIFileCID::Breakthrough_Info, this,
        [this](Breakthrough_Info_UI& info) { info.show(targetUid(), m_SelectedStep); });
  });
}

void Breakthrough_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();  // this page is one that the state monitor hears of
  FellowGrowthScreen::ActivedCall();
}

void Breakthrough_UI::InputTargetFellow(const CFellowData* fellow) {
  // Forgotten before the base class takes the new fellow. Otherwise redraw would keep the old
  // choice: with step 4 left over and a fellow at step 1, the larger of the two is 4.
  m_SelectedStep = -1;
  FellowGrowthScreen::InputTargetFellow(fellow);
}

// --- The picture ---

// The player may be looking at a later step.
void Breakthrough_UI::redraw() {
  UpdateTargetFellow();
  const int current = GetFellowCurPromotion(TargetFellow());
  // With the fellow at step 2, a look at step 4 survives a redraw. Once the fellow has moved on
  // from 2 to 3, a selected 2 becomes 3, so a finished step is not left selected. Without a known
  // promotion the selection is -1.
  showStep(current == -1 ? -1 : std::max(m_SelectedStep, current));
}

void Breakthrough_UI::showStep(int step) {
  // Set first, since the updates below and canBegin all read it.
  m_SelectedStep = step;
  UpdateStepButton();
  UpdateConsumeItem();
  UpdateBreakthroughInfo();
  FindCustomId_Safety("btn_confirm").SetEnable(canBegin());
}

void Breakthrough_UI::UpdateTargetFellow() {
  FellowGrowthScreen::UpdateTargetFellow();
  FindCustomId_Safety("group_breakthrough").SetInputEnable(TargetFellow());
  // This comparison is for the fellow's current promotion, not for the selected step, so tapping
  // another step leaves it as it is. The info popup is the one that compares the selected step.
  SetBreakthroughComparisonInfo({this, "breakthrough_"}, TargetFellow(), GetFellowCurPromotion(TargetFellow()));
}

// Those done before, the one that is shown, and those that can be looked at.
void Breakthrough_UI::UpdateStepButton() {
  constexpr int DONE = 238, SHOWN = 121, OPEN = 122;  // slice templates
  // With current 1, end 3 and step 1 selected, step 0 has the done look and takes no taps, step 1
  // is shown as selected, step 2 can be tapped, and the buttons from step 3 on are hidden. Without
  // steps every button is visible with the done look, and none takes taps.
  const int current = GetFellowCurPromotion(TargetFellow()), end = GetFellowMaxPromotion(TargetFellow());
  const bool hasSteps = current != -1 && end != -1;
  for (int step = 0; step < int(V::BREAKTHROUGH_BREAKTHROUGH_STEP_MAX); ++step) {
    kv_CoreControl& button = FindCustomId_Safety(buttonOf(step));
    const bool isShown = hasSteps && step == m_SelectedStep;
    const bool isOpen = hasSteps && !isShown && step >= current && step < end;
    button.setVisible(!hasSteps || step < end);
    button.SetEnable(!isShown);
    button.SetInputEnable(isOpen);
    setPanels(button, isShown ? SHOWN : isOpen ? OPEN : DONE);
  }
}

// As many places as there are, with the table's gaps.
void Breakthrough_UI::UpdateConsumeItem() {
  const auto* const step = TargetFellow() ? breakthroughStep(*TargetFellow(), m_SelectedStep) : nullptr;
  const GrowthCost cost = step ? breakthroughCost(*step) : GrowthCost{};
  std::vector<kv_Ref<db_ConsumeItem>> rows;
  for (std::size_t place = 0; place < V::BREAKTHROUGH_CONSUME_ITEM_MAX; ++place) {
    // The list gets the same number of rows whatever the cost. Were there four places and the
    // table had an item, a gap and an item, the rows would be item, empty, item, empty. A cid of 0
    // marks a gap, for which no stack is looked up.
    const auto [cid, count] = place < cost.items.size() ? cost.items[place] : GrowthCost::Item{};
    rows.push_back(cid != 0 ? kv_Make<db_ConsumeItem>(cid, firstStackOf(cid), count)
                            : kv_Make<db_ConsumeItem>(0, 0, 0));
  }
  m_items->DataProvider().Set(rows);
  showMoneyNeeded(*this, cost.brem);
}

void Breakthrough_UI::UpdateBreakthroughInfo() {
  constexpr unsigned MET = 0x422311, UNMET = 0x7F2201, POSSIBLE = 0x397408;
  // All are hidden first, so an early return leaves no text from the step or fellow shown before.
  for (const char* const id : {"label_cur_base_level", "label_cur_class_level", "label_need_base_level",
                               "label_need_class_level", "label_is_can"})
    Set_UIControlVisible(id, false);
  const CFellowData* const fellow = TargetFellow();
  const auto* const step = fellow ? breakthroughStep(*fellow, m_SelectedStep) : nullptr;
  if (!step || GetFellowCurPromotion(fellow) == -1) return;
  const int baseLevel = step->m_nClassUpgrade_Require_BaseLv, classLevel = step->m_nClassUpgrade_Require_ClassLv;
  // The fellow's own levels are set against the requirement only on its present step; a later step
  // shows just what it needs. With level 28 and 30 required, the level is written in the UNMET
  // colour.
  if (m_SelectedStep == GetFellowCurPromotion(fellow)) {
    write(*this, "label_cur_base_level", std::to_string(fellow->m_sLevel), fellow->m_sLevel >= baseLevel ? MET : UNMET);
    // Class levels count from 1 but are shown from 0, so class level 3 is passed on as 2, here and
    // for the requirement below.
    write(*this, "label_cur_class_level", GetReinforceValue(fellow->m_sClassLevel - 1),
          fellow->m_sClassLevel >= classLevel ? MET : UNMET);
  }
  const Panel panel = this;
  panel.text("label_need_base_level", std::to_string(baseLevel), true);
  panel.text("label_need_class_level", GetReinforceValue(classLevel - 1), true);
  // On a later step canBegin is false, so the label says no even if the fellow meets the levels.
  write(*this, "label_is_can",
        localText(canBegin() ? kv_ConstTIDs::BREAKTHROUGH_CONFIRM_BTN : kv_ConstTIDs::BREAKTHROUGH_CONFIRM_BTN_2),
        canBegin() ? POSSIBLE : UNMET);
}

// --- The step ---

bool Breakthrough_UI::canBegin() const {
  const CFellowData* const fellow = TargetFellow();
  return fellow && m_SelectedStep == GetFellowCurPromotion(fellow) && isPossible(*fellow);
}

void Breakthrough_UI::OnClickBtnConfirm() {
  if (canBegin()) PopupHelper::confirm(localText(kv_ConstTIDs::BREAKTHROUGH_CONFIRM_TEXT), {this, [this] { send(); }});
}

void Breakthrough_UI::send() {
  // Tested again because the dialog leaves time for things to change: the page may have been left,
  // or the money or items spent, before the player agrees.
  if (IsActivated() && canBegin()) kv_NetworkUtil::PhysicalSocket().Send(CPacket_FELLOW_CLASS_UPGRADE_REQ{targetUid()});
}

void Breakthrough_UI::OnRecvBreakthrough(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer) {
  if (!isAwaited(answer)) return;
  auto* const cut = kv_WakeScreen<Breakthrough_Cut_UI>(UIFileCID::Breakthrough_Cut);
  if (!cut) return;
  cut->StartCut(answer.m_FellowUID);  // now, since the next thing to change is the fellow
  // Comes after StartCut, so that the cut-in already has its fellow drawn when it appears.
  kv_UIMgr::INST->ckey_active(UIFileCID::Breakthrough_Cut);
}
