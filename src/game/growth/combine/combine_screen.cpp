/*
 * Lets the player raise one fellow by using up others, and shows beforehand what that costs and
 * brings. The cost, the forecast and the state of the button are all worked out from the chosen
 * target and the material slots. Confirming leads through a question to Send, which notes the
 * state before the step and sends the request. OnRecvCombine completes that note from the answer
 * and starts the cut-in with it.
 */
#include "game/growth/combine/combine_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/combine/combine_pickers.h"
#include "player/buff_models.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "rules/fellow_growth.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

// The slots here and the tabs of Combine_Consume_UI take their number from the same constant and
// must keep doing so.
Combine_UI::Combine_UI()
    : FellowGrowthScreen({.picker = UIFileCID::Combine_Target,
                          .canGrow = isBelowBaseLevelLimit,
                          .areas = {"group_consume", "group_expect"},
                          .slotPicker = UIFileCID::Combine_Consume,
                          .slots = V::COMBINE_CONSUME_FELLOW_MAX}) {}

void Combine_UI::InitializedCall() {
  FellowGrowthScreen::InitializedCall();
  bind("list_consume_fellow", m_fellows);
  m_fellows->setItemRendererClass<Combine_Sacrifice_Fellow_Tile>();
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
}

// --- The picture ---

void Combine_UI::redraw() {
  constexpr std::uint32_t BUFF_TID = 7120479;
  showBuffTitle(*this, kv_BuffModel::COMBINATION, BUFF_TID);
  UpdateTargetFellow();
  // Without a target, or for a level without a price, the amount shown is 0.
  showMoneyNeeded(*this, cost().value_or(0), !slots().isEmpty());
  m_fellows->DataProvider().Set(materialRows(slots(), canTakeMore(), TargetFellow()));
  UpdateExpect();
  FindCustomId_Safety("btn_confirm").SetEnable(IsCanCombine());
}

void Combine_UI::UpdateTargetFellow() {
  FellowGrowthScreen::UpdateTargetFellow();
  // The comparison sets the present base level against the one that the chosen materials would
  // reach.
  if (const CFellowData* const fellow = TargetFellow())
    SetCombineComparisonInfo(this, fellow, fellow->m_sLevel, CalculateExpectBaseLevel(*fellow, slots().fellows()));
}

void Combine_UI::UpdateExpect() {
  const Panel panel = this;
  panel.enable("group_exp", TargetFellow());
  panel.enable("group_exp_add_info", TargetFellow() && !slots().isEmpty());
  panel.enable("label_exp_add_guide", TargetFellow() && slots().isEmpty());
  showExpectedExp(this, TargetFellow(), slots());
}

// --- The step ---

std::optional<int> Combine_UI::cost() const {
  // The price follows from the expected level and not the present one, so it can change with each
  // material put in.
  const CFellowData* const fellow = TargetFellow();
  return fellow ? combineCost(CalculateExpectBaseLevel(*fellow, slots().fellows())) : std::nullopt;
}

bool Combine_UI::IsCanCombine() const {
  return cost() && !slots().isEmpty() && kv_UserDB::UserStatusModel().Brem() >= *cost();
}

void Combine_UI::OnClickBtnConfirm() {
  if (IsCanCombine())
    confirmUsingUp(slots(), kv_ConstTIDs::COMBINE_CONFIRM_DESC, kv_ConstTIDs::COMBINE_CONSUMEFELLOW_WANRING,
                   {this, [this] { Send(); }});
}

void Combine_UI::Send() {
  // Asked again because the question was open in between, and the screen, the money or the slots
  // may have changed. A cost exists only with a target, so TargetFellow() is not null below.
  if (!IsActivated() || !IsCanCombine()) return;
  m_made.expBefore = TargetFellow()->m_unExp;
  m_made.isExpectBigSuccess = isBigSuccessExpected(combineSuccessRatio(slots().fellows()));
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_FELLOW_BASE_LEVEL_UP_REQ{targetUid(), TargetFellow()->m_FellowCID, slots().request()});
}

void Combine_UI::OnRecvCombine(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer) {
  // An answer that is not awaited must not start a cut-in, as m_made would not belong to it.
  if (!isAwaited(answer)) return;
  m_made.fellow = targetUid();
  m_made.isBigSuccess = answer.m_bbBonusExp;
  kv_UIMgr::INST->ckey_active<Combine_Cut_UI>(UIFileCID::Combine_Cut, this,
                                              [this](Combine_Cut_UI& cut) { cut.StartCut(m_made); });
}
