/*
 * Shows a mission's rewards, sells the second and third line and leads out of the mission.
 * RecvMissionRewardItem() resets the page, stores the mission and fills the lines. A purchase runs
 * from askToUnlock() through requestUnlock() and the server's answer in RecvUnlockReward() to
 * openLine(), which in turn puts the third line on sale after the second. On confirmation a
 * waiting reward for the full collection is shown first, and leave() then either exits or asks who
 * is still in the room. The stored mission id and test drive flag steer the exit, so they must be
 * set before it.
 */
#include "game/results/pages/item_page.h"

#include <ranges>

#include "base/events/event_schedule.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/menu/charge_prompt.h"
#include "game/menu/hud_manager.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/popup_helper.h"
#include "game/worldmap/clear_time.h"
#include "game/worldmap/reward_tiles.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "rules/missions/game_event_helper.h"
#include "ui/core/ui_helper.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

// Indexes into the base list: 0 to 3 are the first line's slots, 4 is the time attack prize and 6
// the one for the full collection.
enum BasePlace : std::size_t { TIME_ATTACK_PLACE = 4, COMPLETE_PLACE = 6 };  // after the first line's
constexpr int TOO_LITTLE_CASH = -29971;
constexpr int COMPLETE_EFFECT = 6107, UNLOCK_EFFECT = 6108;
constexpr double LOCK_FADES_AFTER = 0.55;  // seconds

struct Look {
  double brightness, saturation;
};
// fillLine() gives the two darker looks to a line that can be bought. PLAIN goes to the button
// once the line is on sale and to the whole group once it is open.
constexpr Look PLAIN{0, 0}, DIMMED_LINE{-0.14, -0.5}, LOCKED_BUTTON{-0.32, -0.6};

void setLook(kv_CoreControl& control, Look look) {
  control.LocalColor().setBrightness(look.brightness);
  control.LocalColor().concatSaturation(look.saturation);
}

// The result can test false when nothing matches, and fillLine() uses that to drop a slot.
MissionReward rewardOf(const CMissionRewardSlotData& slot) {
  return MissionReward::find(slot.m_sRewardCategoryType, slot.m_cidReward);
}

kv_Ref<db_MissionNormalReward> rowOf(const MissionReward& reward, const CMissionRewardSlotData& slot) {
  const auto row = kv_Make<db_MissionNormalReward>();
  row->m_itemCID = reward.cid;
  row->m_eCategoryType = reward.category;
  row->m_nRewardValue = slot.m_sValue;
  row->m_IconType = reward.iconCategory();
  row->m_nIconIndex = reward.iconIndex;
  row->m_eRequire_Elemental = reward.element();
  // A coupon is shown with grade 1 whatever its own grade is.
  row->m_eItem_Grade = reward.coupon ? 1 : reward.grade;
  row->m_eStack_Type = reward.item ? int(reward.item->m_eStack_Type) : 0;
  row->m_bUpgradeString = reward.canUpgrade();
  row->m_nRareHighlight = slot.m_sHighlightType;
  return row;
}

// Takes a slot group, 1 or 2. The button's text and the question both get their price here, so
// they agree.
int priceOf(int slotGroup) {
  const kv_ConstantTable& constants = kv_ConstantTable::INST();
  return slotGroup == 1 ? constants.m_nRewardUnlockExtendSlot1 : constants.m_nRewardUnlockExtendSlot2;
}

void playUnlocking(kv_CoreControl* lock) {
  const kv_Matrix3D middle = qd_UIHelper::middleOf(*lock);
  kv_EffectMgr::INST->PlayFromKey(lock, UNLOCK_EFFECT, DepthType::front,
                                  {.matrix = &middle, .leaving = {lock, [lock] {
                                                                    // openLine() makes the lock transparent while the
                                                                    // effect still runs. Without restoring the alpha
                                                                    // here, a lock that fillLine() shows for the next
                                                                    // mission would be invisible.
                                                                    lock->LocalColor().setAlpha(1);
                                                                    lock->setVisible(false);
                                                                  }}});
}

}  // namespace

void MissionRewardResult_Item::InitializedCall() {
  ItemResultPage::InitializedCall();
  isPatternBG = true;
  for (int number = 0; number < NORMAL_SLOTLINE_MAX; ++number) bindLine(number);
  for (std::size_t i = 0; i < m_vecTimeAtkStar.size(); ++i)
    bind("group_timeatk_star0" + std::to_string(i + 1), m_vecTimeAtkStar[i]);
  bind("label_timeatk_time", m_label_timeatk_time);
  bind("itemicon_timeatk_rwd", m_itemicon_timeatk_rwd);
  onClick("itemicon_timeatk_rwd", [this] {
    // The member is read at the click and not captured, so the icon follows the current mission
    // and does nothing while there is no prize.
    if (m_pTimeAtkReward) m_pTimeAtkReward.showDetail(m_itemicon_timeatk_rwd.get());
  });
  onClick("btn_timeatk_info", [this] { openExplanation(); });
  // The page keeps just a weak reference to this window, so each use locks it first and copes with
  // its being gone.
  m_tmatkExplan =
      kv_UIMgr::INST
          ->CreateUI_Immediately<MissionTimeAttackExplan>(kv_ConstVars::MISSION_REWARD_TIME_EXPLAN, UILayerGroup::TOP)
          .get();
  // Comes last because it uses the lists, stars, label and icon bound above.
  clear();
}

void MissionRewardResult_Item::bindLine(int number) {
  Line& line = m_lines[std::size_t(number)];
  const std::string list = "list_normal_rwd0" + std::to_string(number + 1);
  bind(list, line.list);
  line.list->setItemRendererClass<kv_TileMissionNormalReward>();
  // Capturing the line by reference works because m_lines is a fixed array inside the page, so its
  // elements do not move.
  on(list, kv_EventType_UIEvent::CHANGE_SELECTION, [&line] {
    const int index = line.list->selectedIndex();
    // The index may be negative when nothing is selected. Otherwise it fits slots, since
    // fillLine() adds rows and slots in step.
    if (index >= 0 && index < std::ssize(line.slots))
      rewardOf(line.slots[std::size_t(index)]).showDetail(line.list->GetItemRenderer(index));
  });
  // The first line is not for sale, so its group, button and lock stay null. Later code tests for
  // that.
  if (number != NORMAL_SLOTLINE_01) bindPurchase(number);
}

// Line index 1 belongs to the controls ending in 02, such as "btn_normal_rwd_req02", and is passed
// on unchanged as the slot group.
void MissionRewardResult_Item::bindPurchase(int number) {
  Line& line = m_lines[std::size_t(number)];
  const std::string suffix = std::to_string(number + 1);
  const std::string button = "btn_normal_rwd_req0" + suffix;
  bind("group_normal_rwd0" + suffix, line.group);
  bind("img_lock0" + suffix, line.lock);
  bind(button, line.button);
  Set_UIButtonText(button, 0, std::to_string(priceOf(number)));
  onClick(button, [this, number] { askToUnlock(number); });
}

void MissionRewardResult_Item::dispose() {
  m_uiCompleteRewardPop.close();
  if (const auto explanation = m_tmatkExplan.lock()) kv_UIMgr::INST->Destroy(explanation.get());
  ItemResultPage::dispose();
}

void MissionRewardResult_Item::DeActivatingCall() {
  HudManager::INSTANCE().ClearHUD();
  ItemResultPage::DeActivatingCall();
}

void MissionRewardResult_Item::SetBlackScreen() {
  isPatternBG = false;
  LocalColor().setGrayScale(0);
  HudManager::INSTANCE().ClearHUD();
}

// --- The rewards ---

void MissionRewardResult_Item::clear() {
  for (Line& line : m_lines) {
    line.slots.clear();
    line.list->DataProvider().removeAll();
    if (line.lock) line.lock->setVisible(false);
  }
  for (const auto& star : m_vecTimeAtkStar) star->setVisible(false);
  m_label_timeatk_time->setText("-");
  m_itemicon_timeatk_rwd->Set_ItemType(nullptr, 0);
  Set_UIControlVisible("ugd_psb_timeatk", false);
  // Emptied so that a mission without these prizes does not offer those of the one before.
  m_pTimeAtkReward = m_pCompleteReward = {};
}

void MissionRewardResult_Item::RecvMissionRewardItem(int missionCid, int timeAttackGrade, int timeAttackSeconds,
                                                     const MissionRewardSlots& base, const MissionRewardSlots& line2,
                                                     const MissionRewardSlots& line3, bool testDrive) {
  // Must run before filling, because fillLine() appends to slots and does not empty them itself.
  clear();
  m_cidMission = missionCid;
  m_bTestDrive = testDrive;
  kv_UserDB::MissionModel().UpdatedCollectItem(missionCid, base);

  fillLine(NORMAL_SLOTLINE_01, base);
  fillLine(NORMAL_SLOTLINE_02, line2);
  fillLine(NORMAL_SLOTLINE_03, line3);
  const auto* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  // The list must reach past the index, so at least five entries are needed here and seven for the
  // full collection below.
  if (mission && mission->m_TimeAtkMission && base.size() > TIME_ATTACK_PLACE)
    showTimeAttack(base[TIME_ATTACK_PLACE], timeAttackGrade, timeAttackSeconds);
  Set_UIControlVisible("label_timeatk_empty", !m_pTimeAtkReward);
  if (base.size() > COMPLETE_PLACE) m_pCompleteReward = rewardOf(base[COMPLETE_PLACE]);
  if (!Step_Prologue::IsOnPrologue()) allowUnlock(NORMAL_SLOTLINE_02);
}

void MissionRewardResult_Item::fillLine(int number, const MissionRewardSlots& slots) {
  Line& line = m_lines[std::size_t(number)];
  if (line.group) {
    setLook(*line.group, DIMMED_LINE);
    setLook(*line.button, LOCKED_BUTTON);
    line.button->SetInputEnable(false);
    line.button->setVisible(true);
  }
  // A short list leaves the line without slots and its lock hidden, and allowUnlock() then refuses
  // to put it on sale.
  if (slots.size() < ITEMCOUNT_IN_SLOTLINE) return;
  if (line.lock) line.lock->setVisible(true);

  std::vector<kv_Ref<db_MissionNormalReward>> rows;
  // Takes the first four entries, as the base list goes on with prizes that are shown elsewhere.
  for (const CMissionRewardSlotData& slot : std::span(slots).first<ITEMCOUNT_IN_SLOTLINE>()) {
    const MissionReward reward = rewardOf(slot);
    // A slot without a known reward is left out of both rows and slots, so their indexes still
    // match. If the second of four is unknown, row 1 stands for the third slot in both.
    if (!reward) continue;
    rows.push_back(rowOf(reward, slot));
    line.slots.push_back(slot);
  }
  line.list->DataProvider().Set(rows);
}

void MissionRewardResult_Item::showTimeAttack(const CMissionRewardSlotData& slot, int grade, int seconds) {
  m_pTimeAtkReward = rewardOf(slot);
  const MissionReward& reward = m_pTimeAtkReward;
  // The member then tests false, and the caller shows the empty label instead.
  if (!reward) return;
  kv_ItemIcon& icon = *m_itemicon_timeatk_rwd;
  icon.setCategory(reward.iconCategory());
  icon.setIndex(reward.iconIndex);
  if (reward.item) {
    icon.element = reward.element();
    icon.grade = reward.grade;
    icon.stack = slot.m_sValue;
    icon.stack_type = reward.item->m_eStack_Type;
  }
  // Negative seconds are raised to 0 first, since -1 converted to unsigned would become
  // 4294967295.
  m_label_timeatk_time->setText(clearTimeText(std::uint32_t(std::max(seconds, 0))));
  // One star group is shown, not a running count: grade 2 shows the second alone, and a grade
  // outside 1 to 3 shows none.
  if (grade >= 1 && grade <= std::ssize(m_vecTimeAtkStar)) m_vecTimeAtkStar[std::size_t(grade - 1)]->setVisible(true);
  Set_UIControlVisible("ugd_psb_timeatk", reward.canUpgrade());
}

// --- Buying a line ---

// One without rewards stays locked, one that was bought stays open.
void MissionRewardResult_Item::allowUnlock(int slotGroup) {
  const Line& line = m_lines[std::size_t(slotGroup)];
  // The button's visibility records the purchase: fillLine() shows it and openLine() hides it.
  if (line.slots.empty() || !line.button->visible()) return;
  setLook(*line.button, PLAIN);
  line.button->SetInputEnable(true);
}

void MissionRewardResult_Item::askToUnlock(int slotGroup) {
  // Nothing is sold on a test drive, and a question that is still open must be answered before
  // another is asked.
  if (m_bTestDrive || m_popup.isOpen()) return;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  const std::uint32_t question =
      slotGroup == 1 ? kv_ConstTIDs::MISSIONREWARDRESULTITEM_UNLOCK : kv_ConstTIDs::MISSIONREWARDRESULTITEM_UNLOCK_2;
  m_popup = kv_DialogCloser::ask(
      texts.GetFormat(question, std::to_string(priceOf(slotGroup))), texts.Get(kv_ConstTIDs::BTN_OK),
      {this, [this, slotGroup] { requestUnlock(slotGroup); }}, texts.Get(kv_ConstTIDs::BTN_CANCEL));
}

void MissionRewardResult_Item::requestUnlock(int slotGroup) {
  // The lock starts only if the request went out, because it is the answer that ends it.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ{slotGroup})) m_lock->begin();
}

void MissionRewardResult_Item::RecvUnlockReward(int errorCode, int slotGroup,
                                                const CMissionRewardSlotData* completeReward) {
  // Released before the early returns below, so a refusal also frees the page.
  m_lock->end();
  // Checked ahead of the general refusal, so that lack of funds leads to the charge popup.
  if (errorCode == TOO_LITTLE_CASH) return qd_UIDataSettingHelper::OpenChargeDragonStonePopup();
  if (PopupHelper::refused(errorCode)) return;
  // A reward that is missing or unknown leaves the earlier one in place.
  if (const MissionReward complete = completeReward ? rewardOf(*completeReward) : MissionReward{})
    m_pCompleteReward = complete;
  // The group comes from the server and indexes m_lines, and just these two lines have the
  // controls that openLine() uses without a test.
  if (slotGroup == NORMAL_SLOTLINE_02 || slotGroup == NORMAL_SLOTLINE_03) openLine(slotGroup);
}

void MissionRewardResult_Item::openLine(int slotGroup) {
  m_popup.close();  // it may ask for this very line
  const Line& line = m_lines[std::size_t(slotGroup)];
  setLook(*line.group, PLAIN);
  line.button->SetInputEnable(false);
  line.button->setVisible(false);
  kv_UserDB::MissionModel().UpdatedCollectItem(m_cidMission, line.slots);
  if (slotGroup == NORMAL_SLOTLINE_02) allowUnlock(NORMAL_SLOTLINE_03);

  playUnlocking(line.lock.get());
  const auto hide = [lock = line.lock] {
    // If the effect has already ended, its handler has hidden the lock and restored the alpha.
    // Clearing it again would spoil the lock's next appearance.
    if (lock->visible()) lock->LocalColor().setAlpha(0);
  };
  kv_EventScheduleMgr::INST->RegistDuration(LOCK_FADES_AFTER, {this, hide});
}

// --- Details ---

int MissionRewardResult_Item::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = ItemResultPage::OnMouseDown(point, mouse);
  const kv_ListControl& list = *m_lines[NORMAL_SLOTLINE_01].list;
  // A press closes the detail window unless a row of the first line is ready to be dragged. The
  // base class's answer is returned either way.
  for (int row = 0; row < int(ITEMCOUNT_IN_SLOTLINE); ++row)
    if (const auto* const renderer = list.GetItemRenderer(row); renderer && renderer->IsDragReady()) return answer;
  ShowItemDetailDescWnd(false);
  return answer;
}

void MissionRewardResult_Item::ShowItemDetailDescWnd(bool show, kv_CoreControl* target, int itemCid) {
  if (show) ItemDetailViewHelper::Show(target, itemCid);
  else ItemDetailViewHelper::Hide();
}

kv_CoreControl* MissionRewardResult_Item::InformationUISearcher(std::string_view name) const {
  if (name != "Popup_Confirm" || !m_popup.isOpen()) return nullptr;
  const auto* const buttons = m_popup.dialog()->FindCustomId("group_btn_list");
  if (!buttons) return nullptr;
  // Searched from the end, so the last visible button is the one returned.
  for (const auto& button : buttons->Children() | std::views::reverse)
    if (button->visible()) return button.get();
  return nullptr;
}

void MissionRewardResult_Item::openExplanation() {
  const auto explanation = m_tmatkExplan.lock();
  if (!explanation) return;
  kv_UIMgr::INST->Active(explanation->GetID());
  explanation->SetMissionReward(m_cidMission);
}

void MissionRewardResult_Item::DeActiveExplan() {
  if (const auto explanation = m_tmatkExplan.lock()) kv_UIMgr::INST->DeActive(explanation->GetID());
}

// --- The way out ---

void MissionRewardResult_Item::onConfirm() {
  // While the reward popup is open, confirming does nothing, as the popup's own button leads on.
  // If there is no reward or its window fails to open, the page is left at once.
  if (!m_uiCompleteRewardPop.isOpen() && !openCompleteReward()) leave();
}

bool MissionRewardResult_Item::openCompleteReward() {
  if (!m_pCompleteReward) return false;
  const kv_TextL10N& texts = kv_TextL10N::INST();
  // The popup's detail handler holds this copy, so it does not depend on the member, which is
  // cleared on the way out.
  const MissionReward reward = m_pCompleteReward;
  m_uiCompleteRewardPop = {};
  // The handlers are made before the window exists. watch() connects the closer to it further
  // down, so the dialog is looked up at the click.
  const auto showDetail = [reward, popup = m_uiCompleteRewardPop] {
    if (const auto dialog = popup.dialog()) reward.showDetail(dialog->content().FindCustomId("itemicon_item"));
  };
  const kv_UIHandler goOn = m_uiCompleteRewardPop.closing({this, [this] {
                                                             // Cleared before leaving, so if the page stays open,
                                                             // the next confirmation does not show the same
                                                             // reward again.
                                                             m_pCompleteReward = {};
                                                             leave();
                                                           }});
  const auto window = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::MISSIONRWDRESULTITEM_RES_COMPLETERWD,
      {.title = texts.Get(kv_ConstTIDs::MISSIONRWDRESULTITEM_COMPLETE_01),
       .data = {reward.iconCategory(), reward.iconIndex, reward.nameTid(), reward.canUpgrade()},
       .handlers = {showDetail},
       .buttonNames = {texts.Get(kv_ConstTIDs::MISSIONRWDRESULTITEM_COMPLETE_02)},
       .buttonHandlers = {goOn}},
      {.options = kv_PopupManager::E_OPT_SHOW_TITLE});
  m_uiCompleteRewardPop.watch(window);
  if (!window) return false;
  kv_EffectMgr::INST->PlayFromKey(window.get(), COMPLETE_EFFECT, DepthType::back, {.repeat = true});
  return true;
}

// A multiplayer mission may go on with whoever is still there.
void MissionRewardResult_Item::leave() {
  // When a multiplayer mission passes the time check, the page stays and asks for the room's
  // members. CheckContinueMission() then decides with their number.
  const auto* const mission = kv_DataFactory::MissionEx().Get(m_cidMission);
  if (mission && mission->m_eMultiPlay == MissionPlayType::Multi &&
      GameEventHelper::Check_MissionExpiredTime_by1Min(GameEventType::MULTI_MISSION, m_cidMission))
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_MISSION_ROOM_MEMBER_LIST_REQ{});
  else Step_MissionResult_Success::OnExitMission(std::uint32_t(m_cidMission), m_bTestDrive);
}

void MissionRewardResult_Item::CheckContinueMission(int memberCount) {
  // The time check is repeated because time has passed since the request. A count of 1, or a
  // result step that is no longer on the stack, leads out.
  auto* const results = Step_MissionResult_Success::onStack();
  if (results && memberCount > 1 &&
      GameEventHelper::Check_MissionExpiredTime_by1Min(GameEventType::MULTI_MISSION, m_cidMission))
    results->Show_Multi_ContinueMission(m_bTestDrive);
  else Step_MissionResult_Success::OnExitMission(std::uint32_t(m_cidMission), m_bTestDrive);
}
