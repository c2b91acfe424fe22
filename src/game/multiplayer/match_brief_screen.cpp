/*
 * Shows one mission in a popup: its texts, an event's picture and up to six rewards, with ways to
 * leave, invite friends, be matched or preview the rewards. SetMissionInfo fills it and keeps a
 * pointer to the mission, which later taps use, so that object has to outlive them. Leaving,
 * inviting and matching don't close the popup here; they call the mission list, which closes it or
 * goes on towards the wait room. Update keeps choosing between description and picture, since the
 * picture finishes loading at some later time.
 */
#include "game/multiplayer/match_brief_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "game/fillers/buffs/buff_popup.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/mission_collection.h"
#include "game/fillers/mission_reward.h"
#include "game/menu/hud_manager.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/platform_question.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/scenes/panel.h"
#include "game/worldmap/reward_preview_screen.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "protocol/records/server_records.h"
#include "rules/missions/game_event_helper.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/image_loadable.h"
#include "ui/documents/data_forms.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using TID = kv_ConstTIDs;
using V = kv_ConstVars;

namespace {

MultiMatch_UI* list() { return kv_WakeScreen<MultiMatch_UI>(UIFileCID::MultiMatch); }

// So that the friends are up to date by the time that some are invited.
void refreshFriends() { kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_INFO_REQ{true}); }

}  // namespace

MultiMissionBrief_UI::MultiMissionBrief_UI() : Popup_UI(LIGHT) {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { leave(); }}));
}

void MultiMissionBrief_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  bind("txt_mission_desc", m_description);
  bind("ID_GameEvent_Image", m_eventImage);
  m_eventImage->boundfit = true;
  DataFormContainer().setEventFormSource(
      {{this, [this] { leave(); }},
       {this, [] { ItemDetailViewHelper::Hide(), ApplyBuffInfoPopupHelper::OpenPopup(); }},
       {this, [this] { invite(); }},
       {this, [this] { match(); }}});
  onClick("btn_reward_preview", [this] { openPreview(); });
  for (int slot = 0; slot < SLOTS; ++slot) {
    // The tap handler keeps a reference into the fixed-size array, so it reads the category and
    // cid that the slot holds when it is tapped, not those of this moment.
    RewardSlot& reward = m_rewards[std::size_t(slot)];
    bind(Get_RewardItemSlot_CustomId(slot), reward.button);
    onClick(Get_RewardItemSlot_CustomId(slot),
            [&reward] { MissionReward::showDetail(reward.button.get(), reward.category, reward.cid); });
  }
  ItemDetailViewHelper::Hide();
}

// The city's button for the list has no place over it.
void MultiMissionBrief_UI::ActivatingCall() {
  Popup_UI::ActivatingCall();
  const HudItem* const button = HudManager::INSTANCE().GetHUDItem(HudItemId::MISSIONS);
  // Remembered because DeActivatingCall may only bring back a button that was on before; one that
  // was off stays off.
  m_hidesMissionsButton = button && button->IsActivated();
  if (m_hidesMissionsButton) HudManager::INSTANCE().InactiveHUDItem(HudItemId::MISSIONS);
}

void MultiMissionBrief_UI::DeActivatingCall() {
  ItemDetailViewHelper::Hide();
  if (m_hidesMissionsButton) HudManager::INSTANCE().ActiveHUDItem(HudItemId::MISSIONS);
  Popup_UI::DeActivatingCall();
}

// --- The mission ---

void MultiMissionBrief_UI::SetMissionInfo(const kv_MissionExInfoType& mission, const CGameEventData* event) {
  m_mission = &mission;
  const auto* const zone = kv_DataFactory::ZoneEx().Get(mission.m_cidZone);
  Set_UILabelText("txt_mission_name", localText(mission.m_nLevel) + ' ' + localText(mission.m_Desc.m_nName_TID));
  // A mission whose zone is not in the table shows a limit of 0.
  Set_UILabelText("ID_MissionInput", std::to_string(zone ? zone->m_nEnterLimit : 0));
  Set_UIIcon_Index("icon_element", mission.m_eElemental);
  Set_UIImageLoadable_ImagePath("ilb_mission_type", Get_MissionType_TextureName(mission.m_eMissionType));
  Set_UILabelText("txt_mission_desc", localText(mission.m_Desc.m_nDesc_TID));
  showRewards(mission);
  showEvent(event);
}

const std::string& MultiMissionBrief_UI::Get_MissionType_TextureName(int missionType) {
  static constexpr std::array TEXTURES = {
      &V::MULTIMISSIONBRIEF_RES_PROGRESS,   &V::MULTIMISSIONBRIEF_RES_PROGRESS, &V::MULTIMISSIONBRIEF_RES_COUNT,
      &V::MULTIMISSIONBRIEF_RES_BOSSBATTLE, &V::MULTIMISSIONBRIEF_RES_DEFENCE,  &V::MULTIMISSIONBRIEF_RES_ESCORT,
      &V::MULTIMISSIONBRIEF_RES_RESCURE,    &V::MULTIMISSIONBRIEF_RES_AOS,      &V::MULTIMISSIONBRIEF_RES_SURVIVAL};
  // The mission type indexes the table directly, so there has to be one entry for each number from
  // 0 to Survival, which is 8 here. A longer enum needs its pictures added in the same order.
  static_assert(TEXTURES.size() == MissionType::Survival + 1);
  // Type 0 and unknown types such as 9 or -1 take entry 0, the same progress picture that type 1
  // has.
  const bool isKnown = missionType > 0 && missionType < int(TEXTURES.size());
  return *TEXTURES[isKnown ? std::size_t(missionType) : 0];
}

// An event without a picture shows nothing of itself here.
void MultiMissionBrief_UI::showEvent(const CGameEventData* event) {
  const bool hasImage = event && !event->m_wstrImageURL.empty() && event->m_wstrImageURL != "None";
  // The time depends on the picture: without one the string stays empty, and an empty string hides
  // its whole group below.
  const std::string timeLeft = hasImage ? GameEventHelper::GetRemainTimeString(event->m_nExpiredDate) : "";
  Set_UILabelText("ID_GameEvent_Time", timeLeft);
  Set_UIControlVisible("ID_GameEvent_Goup", !timeLeft.empty());
  Set_UIControlVisible("ID_desc_group", true);
  m_eventImage->setVisible(hasImage);
  m_eventImage->setImage(hasImage ? event->m_wstrImageURL : "None");
}

// The picture takes the description's place once it is there, which a broken one never is.
void MultiMissionBrief_UI::Update(double elapsed) {
  Popup_UI::Update(elapsed);
  if (!IsGone()) m_description->SetVisible_NoAnim(!m_eventImage->visible() || !m_eventImage->hasLoaded());
}

// --- Its rewards: grey until the player has had them ---

std::string MultiMissionBrief_UI::slotName(int slot) {
  // Makes the ending of the control names: 3 gives btn_reward_3 and ugd_psb_3, 5 gives
  // btn_reward_bonus. A number out of range, such as 7 or -1, falls back to 0.
  if (slot == COMPLETE) return "bonus";
  return std::to_string(slot > 0 && slot < COMPLETE ? slot : 0);
}

void MultiMissionBrief_UI::showRewards(const kv_MissionExInfoType& mission) {
  // Cleared first because a mission with fewer rewards would otherwise leave the previous one's in
  // the slots it doesn't fill.
  ClearCollectionReward();
  // The position in the collection is the slot, so a sixth entry becomes the bonus. There may be
  // six entries at most, the size of the slot array.
  for (int slot = 0; const auto& [category, key, hasIt] : collectionOf(mission)) {
    slot == COMPLETE ? SetCompleteRewardItem(category, key) : SetCollectionRewardItem(slot, category, key);
    setCollected(slot++, hasIt);
  }
}

void MultiMissionBrief_UI::ClearCollectionReward() {
  for (int slot = 0; slot < SLOTS; ++slot) setReward(slot, 0, ""), setCollected(slot, false);
}

void MultiMissionBrief_UI::setCollected(int slot, bool isCollected) {
  // Starts from a fresh matrix each time, so a slot that turns collected loses its earlier grey.
  kv_ColorMatrix color;
  if (!isCollected) color.setGrayScale(V::MULTIMISSIONBRIEF_UNFOUND_REWARD_GRAYSCALE_VALUE);
  m_rewards[std::size_t(slot)].button->setLocalColor(color);
}

void MultiMissionBrief_UI::SetCollectionRewardItem(int slot, int category, std::string_view key) {
  // Slot 5 is refused along with numbers out of range; SetCompleteRewardItem is the way to fill
  // it.
  if (slot >= 0 && slot < COMPLETE) setReward(slot, category, key);
}

void MultiMissionBrief_UI::SetCompleteRewardItem(int category, std::string_view key) {
  setReward(COMPLETE, category, key);
}

// A key that its table lacks shows a picture of its own, and takes no tap.
void MultiMissionBrief_UI::setReward(int slot, int category, std::string_view key) {
  constexpr int ICON = 0, PLACEHOLDER = 1;  // of its kind, in each of the button's looks
  // The sign of the cid chooses the look: above 0 the icon shows and the button takes taps, below
  // 0 the placeholder shows without taps, and 0 hides the button.
  const MissionReward reward = MissionReward::find(category, key);
  RewardSlot& held = m_rewards[std::size_t(slot)];
  held.category = category, held.cid = reward.cid;
  held.button->setVisible(reward.cid != 0);
  held.button->SetInputEnable(reward.cid > 0);
  Set_UIButtonIcon_ptr(held.button.get(), ICON, reward.iconCategory(), reward.iconIndex);
  Set_UIButtonIconVisible_ptr(held.button.get(), ICON, reward.cid > 0);
  Set_UIButtonImageVisible_ptr(held.button.get(), PLACEHOLDER, reward.cid < 0);
  Set_UIControlVisible("ugd_psb_" + slotName(slot), reward.canUpgrade());
}

// --- What the player does ---

void MultiMissionBrief_UI::leave() {
  ItemDetailViewHelper::Hide();
  if (MultiMatch_UI* const missions = list()) missions->onDeActiveBrief();
}

void MultiMissionBrief_UI::invite() {
  ItemDetailViewHelper::Hide();
  // Without a mission the list isn't even looked up and no room opens, but the friends are
  // requested all the same.
  if (MultiMatch_UI* const missions = m_mission ? list() : nullptr)
    missions->onViewReady(*m_mission, Multi_WaitRoom_UI::WAIT_MODE_FRIEND);
  refreshFriends();
}

void MultiMissionBrief_UI::match() {
  ItemDetailViewHelper::Hide();
  refreshFriends();
  if (!m_mission) return;
  // The answer may come when this popup is no longer there, so the callback copies the mission
  // pointer instead of capturing this, and looks the list up anew.
  kv_AskPlatforms([mission = m_mission](bool all) {
    if (MultiMatch_UI* const missions = list()) missions->onViewReady(*mission, Multi_WaitRoom_UI::WAIT_MODE_AUTO, all);
  });
}

void MultiMissionBrief_UI::openPreview() {
  if (!m_mission) return;
  // The setup callback reads m_mission when it runs. The check above still holds then, as
  // SetMissionInfo only replaces one mission by another and nothing resets the pointer.
  kv_UIMgr::INST->ckey_active<MissionReward_PreviewUI>(
      UIFileCID::RewardPreview, this,
      [this](MissionReward_PreviewUI& preview) { preview.SetMissionReward(m_mission->m_cidKey); });
}
