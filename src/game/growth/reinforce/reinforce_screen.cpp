/*
 * Runs the page on which a fellow gains a class level by using up items, money and other fellows.
 * The base class holds the target and the slots; this class works out the cost, draws it and sends
 * the request. The path is confirm button, questions, send(), then OnRecvReinforce, which opens
 * the cut-in. The cost is worked out anew wherever it is needed, so no stored number can go stale.
 */
#include "game/growth/reinforce/reinforce_screen.h"

#include <ranges>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/growth/consume_item_tile.h"
#include "game/growth/reinforce/reinforce_cut_screens.h"
#include "player/buff_models.h"
#include "protocol/network_util.h"
#include "rules/fellow_growth.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

Reinforce_UI::Reinforce_UI()
    : FellowGrowthScreen({.picker = UIFileCID::Reinforce_Target,
                          .canGrow = isBelowClassLevelLimit,
                          .areas = {"group_consume_item_brem", "group_consume_fellow"},
                          .slotPicker = UIFileCID::Reinforce_Consume,
                          .slots = V::REINFORCE_CONSUME_FELLOW_MAX}) {}

void Reinforce_UI::InitializedCall() {
  // The base is set up first, then what is special to this page.
  FellowGrowthScreen::InitializedCall();
  bind("list_consume_item", m_items);
  bind("list_consume_fellow", m_fellows);
  m_items->setItemRendererClass<Party_Consume_Item_Tile>();
  m_fellows->setItemRendererClass<Reinforce_Consume_Fellow_Tile>();
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
}

// --- The picture ---

void Reinforce_UI::redraw() {
  showBuffTitle(*this, kv_BuffModel::REINFORCEMENT, kv_ConstTIDs::REINFORCE_BUFF);
  UpdateTargetFellow();
  UpdateConsumeItem();
  UpdateConsumeBrem();
  UpdateConsumeFellow();
}

void Reinforce_UI::UpdateTargetFellow() {
  FellowGrowthScreen::UpdateTargetFellow();
  SetReinforceComparisonInfo(this, TargetFellow());
}

// Only what is needed; empty places when that is nothing.
void Reinforce_UI::UpdateConsumeItem() {
  std::vector<kv_Ref<db_ConsumeItem>> rows;
  // No target means no cost, and reinforceCost may give none either. Such a cost, and one that is
  // not complete, leaves the rows empty here and the money at 0 in UpdateConsumeBrem.
  const auto cost = TargetFellow() ? reinforceCost(*TargetFellow()) : std::nullopt;
  if (cost && cost->isComplete)
    for (const auto& [cid, count] : cost->items | std::views::take(V::REINFORCE_CONSUME_ITEM_MAX))
      if (cid != 0 && count > 0) rows.push_back(kv_Make<db_ConsumeItem>(cid, firstStackOf(cid), count));
  // Places with cid 0 keep the list at its full length.
  if (rows.empty())
    for (unsigned i = 0; i < V::REINFORCE_CONSUME_ITEM_MAX; ++i) rows.push_back(kv_Make<db_ConsumeItem>(0, 0, 0));
  m_items->DataProvider().Set(rows);
}

void Reinforce_UI::UpdateConsumeBrem() {
  const auto cost = TargetFellow() ? reinforceCost(*TargetFellow()) : std::nullopt;
  showMoneyNeeded(*this, cost && cost->isComplete ? cost->brem : 0);
}

void Reinforce_UI::UpdateConsumeFellow() {
  m_fellows->DataProvider().Set(materialRows(slots(), canTakeMore()));
  // The button is tested again here because the choice of fellows decides, along with the cost,
  // whether the step is possible.
  FindCustomId_Safety("btn_confirm").SetEnable(IsCanReinforce());
}

// --- The step ---

bool Reinforce_UI::IsCanReinforce() const {
  // A cost exists only with a target, so whoever gets true from here can use TargetFellow()
  // without a test, as send() does.
  const auto cost = TargetFellow() ? reinforceCost(*TargetFellow()) : std::nullopt;
  return cost && !slots().isEmpty() && canPlayerPay(*cost);
}

void Reinforce_UI::OnClickBtnConfirm() {
  if (IsCanReinforce())
    confirmUsingUp(slots(), kv_ConstTIDs::REINFORCE_BTNCONFIRM_01, kv_ConstTIDs::REINFORCE_CONSUME_WARING,
                   {this, [this] { send(); }});
}

void Reinforce_UI::send() {
  // The page may have been left while the questions were open.
  if (!IsActivated() || !IsCanReinforce()) return;
  // Worked out before the request goes out, from the fellows that it will name; the cut-in needs
  // it later.
  m_isExpectBigSuccess = isBigSuccessExpected(reinforceSuccessRatio(slots().fellows()));
  // The wait does not begin here but in OnSendReinforce.
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_FELLOW_CLASS_LEVEL_UP_REQ{targetUid(), TargetFellow()->m_FellowCID, slots().request()});
}

void Reinforce_UI::OnRecvReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer) {
  if (!isAwaited(answer)) return;
  kv_UIMgr::INST->ckey_active<Reinforce_Cut_UI>(
      UIFileCID::Reinforce_Cut, this, [this, bonus = answer.m_sBonusStats](Reinforce_Cut_UI& cut) {
        cut.StartCut({.fellow = targetUid(), .isExpectBigSuccess = m_isExpectBigSuccess, .bonusStat = bonus});
      });
}
