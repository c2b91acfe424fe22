/*
 * Runs the mill's page from the choice of fellows to the points gained. The page owns the chosen
 * slots and lends a copy to the picker, which returns its own through SelectGrindFellow.
 * Confirming may ask a question first, then sends the request. The send hook starts the wait
 * through OnSendGrind, and OnRecvGrind ends it, shows the gain and empties the slots. Opening the
 * page starts with empty slots too.
 */
#include "game/growth/grind/grind_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/enums/character_types.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "game/growth/grind/grind_picker.h"
#include "game/growth/grind/grind_tile.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "rules/fellow_growth.h"
#include "ui/core/ui_helper.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// The question before somebody goes whom the player may miss; empty for none.
std::string questionAbout(const std::vector<CFellowData>& fellows) {
  // The three maxima are taken separately and may belong to different fellows.
  FellowRank highest;
  for (const CFellowData& fellow : fellows) {
    const FellowRank rank = rankOf(fellow);
    highest.grade = std::max(highest.grade, rank.grade);
    highest.classLevel = std::max(highest.classLevel, rank.classLevel);
    highest.level = std::max(highest.level, rank.level);
  }
  constexpr std::uint32_t GRADE_TID = 7120857, CLASS_LEVEL_TID = 7120858, LEVEL_TID = 7120859;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  // One question at most, about the weightiest reason. For two fellows below H_Rare, one of class
  // level 3 and level 1, the other of class level 0 and level 40, it names class level 3 and
  // doesn't mention level 40.
  if (highest.grade >= int(FellowRarityType::H_Rare)) return texts.GetFormat(GRADE_TID, highest.grade);
  if (highest.classLevel >= 2) return texts.GetFormat(CLASS_LEVEL_TID, highest.classLevel);
  return highest.level >= 2 ? texts.GetFormat(LEVEL_TID, highest.level) : "";
}

}  // namespace

FellowGrind_UI::FellowGrind_UI() { SetBackKey(BackKeyHelper::BackKeyBreakNone()); }

void FellowGrind_UI::InitializedCall() {
  GrowthScreen::InitializedCall();
  bind("list_fellow", m_list);
  m_list->setItemRendererClass<FellowGrind_Tile>();
  onClick("btn_help", [] { kv_UIMgr::INST->ckey_active(UIFileCID::FellowGrindHelp); });
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
}

void FellowGrind_UI::ActivedCall() {
  // Calls the layer's version directly, so GrowthScreen's, which FellowGrowthScreen uses, does not
  // run here.
  kv_CoreLayerUI::ActivedCall();  // this page is one that the state monitor hears of
  begin();
}

void FellowGrind_UI::begin() {
  m_GrindFellowData = MaterialSlots(V::FELLOW_GRIND_COUNT_MAX);
  redraw();
}

// --- What it shows ---

void FellowGrind_UI::redraw() {
  // Goes before the drawing, because a fellow may have joined the party or become the partner
  // since it was chosen. The list, the sums and the request then leave it out.
  m_GrindFellowData.leaveOutPartyAndPartner();
  UpdateGrindFellow();
  UpdateBuffInfo();
  Panel(this).text("label_fellow_point", std::to_string(kv_UserDB::UserStatusModel().FellowPoint()));
}

void FellowGrind_UI::UpdateGrindFellow() {
  const auto fellows = m_GrindFellowData.fellows();
  // Points and bonus are shown apart, and balanceAfter works out the result from the balance of
  // this moment. That is a forecast: the popup shows what the answer reports.
  const GrindPoints gained = grindPoints(fellows);
  const int balance = kv_UserDB::UserStatusModel().FellowPoint();
  m_list->DataProvider().Set(grindRows(m_GrindFellowData, false));
  const Panel panel = this;
  panel.text("label_fellow_count", fmt::format("{}/{}", fellows.size(), V::FELLOW_GRIND_COUNT_MAX));
  panel.enable("group_result", !fellows.empty());
  panel.text("label_fellow_point_has", std::to_string(balance));
  panel.text("label_fellow_point_add", std::to_string(gained.points));
  panel.text("label_fellow_point_buff", fmt::format("(+{})", gained.bonus), gained.bonus > 0);
  panel.text("label_fellow_point_result", std::to_string(gained.balanceAfter(balance)));
  FindCustomId_Safety("btn_confirm").SetEnable(!fellows.empty());
}

void FellowGrind_UI::UpdateBuffInfo() {
  constexpr std::uint32_t BONUS_TID = 7010913;
  constexpr double PERCENT = 100;  // in 1/10000
  // Zero means that no bonus is running, and decides which of the two groups is shown.
  const unsigned rate = kv_ConstantTable::INST().m_FellowGrindBonusRate;
  const Panel panel = this;
  panel.enable("group_booster_none", rate == 0);
  panel.enable("group_booster", rate != 0);
  // Dividing by a double keeps the fraction: a rate of 1250 becomes 12.5, where whole numbers
  // would give 12.
  panel.text("label_booster", kv_TextL10N::INST().GetFormat(BONUS_TID, rate / PERCENT));
}

// --- Who goes ---

void FellowGrind_UI::OpenGrindFellow(int slot) {
  auto* const picker = kv_WakeScreen<FellowGrind_Select_UI>(UIFileCID::FellowGrindSelect);
  if (!picker) return;
  // Has to come before the opening, since the picker draws from these slots and this selection as
  // soon as it is activated.
  picker->begin(m_GrindFellowData, slot);
  kv_UIMgr::INST->ckey_active(UIFileCID::FellowGrindSelect);
}

void FellowGrind_UI::SelectGrindFellow(const MaterialSlots& chosen) {
  m_GrindFellowData = chosen;
  // A new choice changes neither the bonus rate nor the balance, so the rest of the page stays as
  // it is.
  UpdateGrindFellow();
}

void FellowGrind_UI::OnClickBtnConfirm() {
  const std::string question = questionAbout(m_GrindFellowData.fellows());
  // With a question, sending waits for the player's consent and happens later, from the callback.
  if (question.empty()) send();
  else PopupHelper::confirm(question, {this, [this] { send(); }});
}

void FellowGrind_UI::send() {
  // Checked here and not at the button, because the page may have closed or its slots may have
  // been emptied while the question was open.
  if (IsActivated() && !m_GrindFellowData.isEmpty())
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_FELLOW_GRIND_REQ{m_GrindFellowData.request()});
}

void FellowGrind_UI::OnRecvGrind(const CPacket_FELLOW_GRIND_RES& answer) {
  // endWait stands first so that it runs for a refused answer as well. The other way round, a
  // refusal would leave the page waiting. After a refusal the slots keep their fellows, and the
  // player can try again.
  if (!endWait() || answer.m_sErrorCode != 0) return;
  kv_UIMgr::INST->ckey_active<FellowGrindComplete_UI>(
      UIFileCID::FellowGrindComplete, this,
      [&answer](FellowGrindComplete_UI& popup) { popup.AddFellowPoint(answer.m_nAddedFellowPoint); });
  // The fellows in the slots have been ground, so the page starts over and shows the new balance.
  begin();
}

// --- Its popups ---

void FellowGrind_Help::InitializedCall() {
  onClick("btn_close", [this] { close(); });
}

FellowGrindComplete_UI::FellowGrindComplete_UI() : ResultPopup(0, "group_bg") {
  SetBackKey(BackKeyHelper::BackKeyBreakNone());
}

void FellowGrindComplete_UI::AddFellowPoint(int points) {
  constexpr std::uint32_t GAINED_TID = 7120855;
  // Only writes the text. The balance is not changed here.
  Panel(this).text("label_desc", kv_TextL10N::INST().GetFormat(GAINED_TID, points));
}

void FellowGrindComplete_UI::ActivedCall() {
  ResultPopup::ActivedCall();
  // The shine is an extra: without an effect manager the popup still shows its text.
  if (!kv_EffectMgr::INST) return;
  constexpr std::string_view SHINE = "media/effect/ui_itemreword_eff001_1.eff.xml";
  kv_CoreControl& content = FindCustomId_Safety("group_bg");
  const kv_Matrix3D middle = qd_UIHelper::middleOf(content);
  // Registered under its path before it is played by that path.
  kv_EffectMgr::INST->RegistFromPath(SHINE);
  kv_EffectMgr::INST->PlayFromPath(&content, SHINE, DepthType::back, {.matrix = &middle, .repeat = true});
}
