/*
 * Lets the player choose a fellow and others to be used up for its next class level, then sends
 * the request and shows the outcome. m_target and m_slots are the whole choice; every Update
 * method draws from them and from the player's current data. A new target goes through
 * InputTargetFellow, which empties the slots and redraws everything, while new materials go
 * through SetConsumeFellow. After the questions send() tests again, and OnRecvReinforce ends the
 * wait before it looks at the answer.
 */
#include "game/growth/reinforce_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/character_fillers.h"
#include "game/fillers/comparison_fillers.h"
#include "game/growth/reinforce_cut_screens.h"
#include "game/growth/slot_picker.h"
#include "game/party/consume_item_tile.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "rules/fellow_growth.h"
#include "ui/core/ui_helper.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// Stops at the first fellow below the limit; false when the player has none.
bool canAnyoneGrow() {
  return std::ranges::any_of(kv_UserDB::FellowModel().FellowInfos(),
                             [](const auto& entry) { return isBelowClassLevelLimit(entry.second); });
}

}  // namespace

Reinforce_UI::Reinforce_UI() : m_slots(V::REINFORCE_CONSUME_FELLOW_MAX) {}

void Reinforce_UI::InitializedCall() {
  GrowthScreen::InitializedCall();
  bind("list_consume_item", m_items);
  bind("list_consume_fellow", m_fellows);
  m_items->setItemRendererClass<Party_Consume_Item_Tile>();
  m_fellows->setItemRendererClass<Reinforce_Consume_Fellow_Tile>();
  for (const char* const button : {"btn_target_input", "btn_target_change"})
    onClick(button, [] { kv_UIMgr::INST->ckey_active(UIFileCID::Reinforce_Target); });
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
}

void Reinforce_UI::ActivedCall() {
  GrowthScreen::ActivedCall();
  showBuffTitle(*this, kv_BuffModel::REINFORCEMENT, kv_ConstTIDs::REINFORCE_BUFF);
  // Each opening starts with no target and empty slots, and this also draws the page for the first
  // time.
  InputTargetFellow(nullptr);
}

// --- What the player chooses ---

const CFellowData* Reinforce_UI::target() const {
  // The uid is kept instead of a pointer, so a target that the player has lost turns into null,
  // and the page behaves as if none were chosen.
  return m_target != 0 ? kv_UserDB::FellowModel().GetFellowData(m_target) : nullptr;
}

void Reinforce_UI::InputTargetFellow(const CFellowData* fellow) {
  m_target = fellow ? fellow->m_FellowUID : 0;
  // Emptied even when the target stays the same. Otherwise a fellow chosen as material and then as
  // target would be used up for itself.
  m_slots = MaterialSlots(V::REINFORCE_CONSUME_FELLOW_MAX);
  refresh();
}

// The picker gets the target along with the slots, and its choice comes back through
// SetConsumeFellow.
void Reinforce_UI::OpenConsumeFellow(int slot) {
  openSlotPicker(UIFileCID::Reinforce_Consume, {.target = m_target, .slots = m_slots, .current = slot});
}

void Reinforce_UI::SetConsumeFellow(const MaterialSlots& chosen) {
  m_slots = chosen;
  // Items and money depend on the target alone, so the fellows and the confirm button are all that
  // must be drawn again.
  UpdateConsumeFellow();
}

// --- The picture ---

void Reinforce_UI::refresh() {
  UpdateTargetFellow();
  UpdateConsumeItem();
  UpdateConsumeBrem();
  UpdateConsumeFellow();
}

void Reinforce_UI::UpdateTargetFellow() {
  const CFellowData* const fellow = target();
  SetEnableUI(&FindCustomId_Safety("group_target_input"), !fellow);
  SetEnableUI(&FindCustomId_Safety("group_target_info"), fellow);
  // The button is of use only while no target is set and somebody could still grow.
  FindCustomId_Safety("btn_target_input").SetEnable(!fellow && canAnyoneGrow());
  // Without a target the cost and the materials are dimmed, as they would belong to nobody.
  for (const char* const area : {"group_consume_item_brem", "group_consume_fellow"})
    qd_UIHelper::SetDimmed(&FindCustomId_Safety(area), !fellow);
  // The rest reads the fellow. The old details stay in their group, which has been switched off
  // above.
  if (!fellow) return;
  SetFellowInfo(this, fellow);
  SetReinforceComparisonInfo(this, fellow);
}

// Only what is needed; empty places when that is nothing.
void Reinforce_UI::UpdateConsumeItem() {
  std::vector<kv_Ref<db_ConsumeItem>> rows;
  const auto cost = target() ? reinforceCost(*target()) : std::nullopt;
  // The limit is tested against the rows already taken, so an entry without a cid or a count uses
  // up no place.
  if (cost && cost->isComplete)
    for (const auto& [cid, count] : cost->items)
      if (cid != 0 && count > 0 && rows.size() < V::REINFORCE_CONSUME_ITEM_MAX)
        rows.push_back(kv_Make<db_ConsumeItem>(cid, firstStackOf(cid), count));
  // Only a wholly empty list is filled up. One needed item gives one row, not a row and empty
  // places.
  if (rows.empty())
    for (unsigned i = 0; i < V::REINFORCE_CONSUME_ITEM_MAX; ++i) rows.push_back(kv_Make<db_ConsumeItem>(0, 0, 0));
  m_items->DataProvider().Set(rows);
}

void Reinforce_UI::UpdateConsumeBrem() {
  const auto cost = target() ? reinforceCost(*target()) : std::nullopt;
  showMoneyNeeded(*this, cost && cost->isComplete ? cost->brem : 0);
}

void Reinforce_UI::UpdateConsumeFellow() {
  // The target may not be its own material.
  const auto isNotTarget = [this](const CFellowData& fellow) { return fellow.m_FellowUID != m_target; };
  // The target is tested first: with m_target at 0 the filter would let every fellow through, and
  // slots would open for input with nobody to grow.
  m_fellows->DataProvider().Set(materialRows(m_slots, target() && m_slots.canTakeMore(isNotTarget)));
  FindCustomId_Safety("btn_confirm").SetEnable(IsCanReinforce());
}

// --- The step ---

bool Reinforce_UI::IsCanReinforce() const {
  // The cost is empty without a target, and the test below then stops before it is read.
  const auto cost = target() ? reinforceCost(*target()) : std::nullopt;
  return cost && !m_slots.isEmpty() && canPlayerPay(*cost);
}

void Reinforce_UI::OnClickBtnConfirm() {
  if (IsCanReinforce())
    confirmUsingUp(m_slots, kv_ConstTIDs::REINFORCE_BTNCONFIRM_01, kv_ConstTIDs::REINFORCE_CONSUME_WARING,
                   {this, [this] { send(); }});
}

void Reinforce_UI::send() {
  // Time has passed with the questions: the page may be closed, or money, items or fellows gone. A
  // true result also means that target() is not null, which the packet below relies on.
  if (!IsActivated() || !IsCanReinforce()) return;
  // Kept for the cut-in, which tells a hoped-for great success from a surprising one only by this
  // flag.
  m_isExpectBigSuccess = isBigSuccessExpected(reinforceSuccessRatio(m_slots.fellows()));
  // The slots are read now, so fellows lost since the question are not in the request.
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_FELLOW_CLASS_LEVEL_UP_REQ{m_target, target()->m_FellowCID, m_slots.request()});
}

void Reinforce_UI::OnSendReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_REQ&) { beginWait(); }

void Reinforce_UI::OnRecvReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer) {
  // endWait() must stand first. As && stops at the first false, an error code tested before it
  // would skip the call, and a refused request would leave the page waiting without input. The
  // other tests only decide whether there is something to celebrate: the answer must be a success
  // and must be for the fellow that is still the target.
  const bool isShown = endWait() && answer.m_sErrorCode == 0 && answer.m_FellowUID == m_target && target();
  if (!isShown) return;
  // The handler copies the bonus, since the answer is only a reference, but reads the target and
  // the expectation from the page when it runs.
  kv_UIMgr::INST->ckey_active<Reinforce_Cut_UI>(
      UIFileCID::Reinforce_Cut, this, [this, bonus = answer.m_sBonusStats](Reinforce_Cut_UI& cut) {
        cut.StartCut({.fellow = m_target, .isExpectBigSuccess = m_isExpectBigSuccess, .bonusStat = bonus});
      });
}
