/*
 * Fills the mission page from the mission table and turns its start button into a hand-over to the
 * world map. SetMissionInfo is the way in: it stores the mission's id and the caller's callback,
 * then fills the texts, the reward slots and the event in turn. That id is the state the buttons
 * share, for both start and the preview work from it at the time of the tap and no table row is
 * kept. InitializedCall has to bind the controls first, since the filling methods use them without
 * a check.
 */
#include "game/worldmap/mission_start_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/buffs/buff_popup.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_collection.h"
#include "game/fillers/mission_reward.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "game/worldmap/mission_dialogs.h"
#include "game/worldmap/reward_preview_screen.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/progress/game_event_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/missions/game_event_helper.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/core/ui_helper.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using T = kv_ConstTIDs;
using V = kv_ConstVars;

void WorldMap_MissionStart_UI::InitializedCall() {
  SpotPage_UI::InitializedCall();
  bind("icon_element", m_element);
  bind("txt_mission_name", m_name);
  bind("txt_mission_cost", m_cost);
  bind("txt_mission_desc", m_description);
  bind("label_legend", m_legend);
  bind("txt_mission_type", m_progress);
  bind("ilb_mission_type", m_type);
  bind("ID_desc_group", m_descriptionGroup);
  bind("ID_GameEvent_Goup", m_eventGroup);
  bind("ID_GameEvent_Image", m_eventImage);
  bind("ID_GameEvent_Time", m_eventTime);
  m_eventImage->boundfit = true;
  onClick("btn_start", [this] { start(); });
  onClick("btn_exit", [this] { leave(); });
  onClick("btn_buff", [] { ItemDetailViewHelper::Hide(), ApplyBuffInfoPopupHelper::OpenPopup(); });
  // This button is optional: a layout without it still works, and simply offers no preview.
  if (FindCustomId("btn_reward_preview")) onClick("btn_reward_preview", [this] { openPreview(); });
  for (int slot = 0; slot < SLOTS; ++slot) {
    // The tap handler below keeps a reference to this element. That holds because m_rewards is a
    // fixed array inside the screen; a container that moves its elements would leave the handler
    // with a dangling one.
    RewardSlot& reward = m_rewards[std::size_t(slot)];
    bind(Get_RewardItemSlot_CustomId(slot), reward.group);
    onClick(Get_RewardItemSlot_CustomId(slot),
            [&reward] { MissionReward::showDetail(reward.group.get(), reward.category, reward.cid); });
  }
}

// --- The mission ---

void WorldMap_MissionStart_UI::ClearMissionInfo() {
  // A negative id stands for no mission, and start refuses it. The controls are not touched here
  // and keep what they last showed.
  m_MissionCID = -1;
  m_FuncClickStart = nullptr;
}

void WorldMap_MissionStart_UI::SetMissionInfo(int missionCid, std::uint32_t gameEventId, UI_WorldmapSpot*,
                                              const kv_Call<int>& start) {
  // Clearing comes before the lookup, so an id that the table lacks leaves no mission and no
  // callback behind, rather than those of the mission before.
  ClearMissionInfo();
  const auto* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (!mission) return;
  m_MissionCID = missionCid;
  m_FuncClickStart = start;
  showMission(*mission);
  showRewards(*mission);
  showGameEvent(gameEventId);
}

void WorldMap_MissionStart_UI::showMission(const kv_MissionExInfoType& mission) {
  m_element->index = mission.m_eElemental;
  m_name->setText(localText(mission.m_nLevel) + ' ' + localText(mission.m_Desc.m_nName_TID));
  m_cost->setText(std::to_string(mission.m_Condition.m_nEntering_Ap));
  m_description->setText(localText(mission.m_Desc.m_nDesc_TID));
  showProgressType(mission.m_eMissionProgressType);
  m_type->setImage(Get_MissionType_TextureName(mission.m_eMissionType));
}

void WorldMap_MissionStart_UI::showProgressType(int progressType) {
  static constexpr std::array TEXTS = {&T::WORLDMAPFLOATING_PROGRESS_00, &T::WORLDMAPFLOATING_PROGRESS_01,
                                       &T::WORLDMAPFLOATING_PROGRESS_02, &T::WORLDMAPFLOATING_PROGRESS_03,
                                       &T::WORLDMAPFLOATING_PROGRESS_04, &T::WORLDMAPFLOATING_PROGRESS_05,
                                       &T::WORLDMAPFLOATING_PROGRESS_06};
  // Text 0 is the fallback. With seven texts, type 3 takes text 3, while -1, 0 and 7 take text 0.
  const bool isKnown = progressType > 0 && progressType < int(TEXTS.size());
  const bool isLegend = progressType == MissionProgressType::Legend;
  (isLegend ? m_legend : m_progress)->setText(localText(*TEXTS[isKnown ? std::size_t(progressType) : 0]));
  // The text went to just one of the two labels. The other may still hold an older mission's text,
  // so it has to be hidden.
  m_legend->setVisible(isLegend);
  m_progress->setVisible(!isLegend);
}

const std::string& WorldMap_MissionStart_UI::Get_MissionType_TextureName(int missionType) {
  static constexpr std::array TEXTURES = {
      &V::WORLDMAPMISSIONSTART_RES_PROGRESS, &V::WORLDMAPMISSIONSTART_RES_PROGRESS,
      &V::WORLDMAPMISSIONSTART_RES_COUNT,    &V::WORLDMAPMISSIONSTART_RES_BOSSBATTLE,
      &V::WORLDMAPMISSIONSTART_RES_DEFENCE,  &V::WORLDMAPMISSIONSTART_RES_ESCORT,
      &V::WORLDMAPMISSIONSTART_RES_RESCURE,  &V::WORLDMAPMISSIONSTART_RES_AOS,
      &V::WORLDMAPMISSIONSTART_RES_SURVIVAL};
  // The type is the index, so the order of the textures must follow the enum. A type inserted
  // before Survival without a texture stops the build; one added after it passes this check and
  // gets texture 0.
  static_assert(TEXTURES.size() == MissionType::Survival + 1);
  const bool isKnown = missionType > 0 && missionType < int(TEXTURES.size());
  return *TEXTURES[isKnown ? std::size_t(missionType) : 0];
}

void WorldMap_MissionStart_UI::showGameEvent(std::uint32_t gameEventId) {
  const CGameEventData* const event =
      gameEventId != 0 ? kv_UserDB::GameEventModel().Find_GameEventFromDBID(gameEventId) : nullptr;
  // An event can come without a picture in two ways, an empty address or the word "None". Either
  // leaves the description in its place.
  const bool hasImage = event && !event->m_wstrImageURL.empty() && event->m_wstrImageURL != "None";
  m_eventGroup->setVisible(event);
  m_eventImage->setVisible(hasImage);
  // The group stays on whatever the event brings; whether the description itself shows is decided
  // in Update.
  m_descriptionGroup->setVisible(true);
  if (event) m_eventTime->setText(GameEventHelper::GetRemainTimeString(event->m_nExpiredDate));
  if (hasImage) m_eventImage->setImage(event->m_wstrImageURL);
}

// An event's picture takes the description's place once it is there, which a broken one never is.
void WorldMap_MissionStart_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  // Asked again on each update, because the picture may finish loading long after showGameEvent
  // has returned.
  if (!IsGone()) m_description->SetVisible_NoAnim(!m_eventImage->visible() || !m_eventImage->hasLoaded());
}

// --- Its rewards: grey until the player has had them ---

std::string WorldMap_MissionStart_UI::Get_RewardItemSlot_CustomId(int slot, std::string_view prefix) {
  // Slot 3 gives "btn_reward_3" and slot 5 "btn_reward_bonus". A number outside 0 to 5 falls back
  // to slot 0. Another prefix reaches the controls belonging to the same slot, such as
  // "itemicon_reward_3".
  const bool isCollected = slot >= 0 && slot < COMPLETE;
  return std::string(prefix) +
         (slot == COMPLETE ? "_reward_bonus" : "_reward_" + std::to_string(isCollected ? slot : 0));
}

void WorldMap_MissionStart_UI::showRewards(const kv_MissionExInfoType& mission) {
  ClearCollectionReward();
  // Every slot goes off first, and setReward brings back those that the collection fills. A
  // mission with fewer rewards thus shows none of the previous one's.
  for (const RewardSlot& slot : m_rewards) SetEnableUI(slot.group.get(), false);
  // An entry's position is its slot, so the sixth, at 5, is the bonus for completion. The
  // collection must not exceed SLOTS entries, for setCollected indexes the array without a check.
  for (int slot = 0; const auto& [category, key, hasIt] : collectionOf(mission)) {
    slot == COMPLETE ? SetCompleteRewardItem(category, key) : SetCollectionRewardItem(slot, category, key);
    setCollected(slot++, hasIt);
  }
}

void WorldMap_MissionStart_UI::ClearCollectionReward() {
  for (int slot = 0; slot < SLOTS; ++slot) {
    // The tap handlers read these two at the time of the tap, so zeroing them keeps a slot from
    // opening the details of an earlier reward.
    m_rewards[std::size_t(slot)].category = m_rewards[std::size_t(slot)].cid = 0;
    setCollected(slot, false);
  }
}

void WorldMap_MissionStart_UI::setCollected(int slot, bool isCollected) {
  // A new matrix each time lets a collected slot lose the grey it was given before.
  kv_ColorMatrix color;
  if (!isCollected) color.setGrayScale(V::WORLDMAPMISSIONSTART_UNFOUND_REWARD_GRAYSCALE_VALUE);
  m_rewards[std::size_t(slot)].group->setLocalColor(color);
}

void WorldMap_MissionStart_UI::SetCollectionRewardItem(int slot, int category, std::string_view key) {
  // The bonus slot is refused here as well, since its icon follows another rule in
  // SetCompleteRewardItem.
  if (slot < 0 || slot >= COMPLETE) return;
  setReward(slot, category, key,
            category == MissionRewardCategoryType::Item || category == MissionRewardCategoryType::Fellow);
}

void WorldMap_MissionStart_UI::SetCompleteRewardItem(int category, std::string_view key) {
  // A collection slot also has an icon for a fellow. Here a fellow gets the picture instead.
  setReward(COMPLETE, category, key, category == MissionRewardCategoryType::Item);
}

// Without an icon the slot shows its picture of a present. A key that its table lacks shows, and takes no tap.
void WorldMap_MissionStart_UI::setReward(int slot, int category, std::string_view key, bool hasIcon) {
  const MissionReward reward = MissionReward::find(category, key);
  RewardSlot& held = m_rewards[std::size_t(slot)];
  held.category = category, held.cid = reward.cid;
  // The sign of the id decides: 0 hides the slot, a negative one shows it without input, and a
  // positive one shows it and lets it be tapped.
  held.group->setVisible(reward.cid != 0);
  held.group->SetInputEnable(reward.cid > 0);

  auto& icon = FindCustomId_Safety<kv_ItemIcon>(Get_RewardItemSlot_CustomId(slot, "itemicon"));
  // Called even when the reward is no item, so that the icon drops the item it held before a
  // fellow is set.
  icon.Set_ItemType(reward.item, 0);
  if (reward.fellow) icon.Set_FellowInfo(reward.fellow);
  icon.setVisible(hasIcon);
  Set_UIControlVisible(Get_RewardItemSlot_CustomId(slot, "icon"), !hasIcon);
}

// --- What the player does ---

void WorldMap_MissionStart_UI::start() {
  const auto* const mission = m_MissionCID < 0 ? nullptr : kv_DataFactory::MissionEx().Get(m_MissionCID);
  if (!mission || !m_FuncClickStart) return;
  // Exactly enough energy will do: with a cost of 10, 10 goes on and 9 stops. Short of it, the
  // home town offers a recharge and anywhere else the tap ends here.
  if (kv_UserDB::UserStatusModel().Energy() < mission->m_Condition.m_nEntering_Ap) {
    if (GamePlace::here() == GamePlace::HOME_TOWN) kv_MissionHelper::offerRecharge();
    return;
  }
  // Nothing is spent at this point. The map receives the mission and the callback, and its popup
  // carries on from there.
  if (auto* const map = kv_WakeScreen<Worldmap_UI>(UIFileCID::Worldmap))
    map->PopupConsumeAPInfo(m_MissionCID, m_FuncClickStart);
}

void WorldMap_MissionStart_UI::openPreview() {
  // The id is read when the preview calls back, not at the tap. Without a mission it is -1, for
  // which the preview finds no row and stays empty.
  kv_UIMgr::INST->ckey_active<MissionReward_PreviewUI>(
      UIFileCID::RewardPreview, this,
      [this](MissionReward_PreviewUI& preview) { preview.SetMissionReward(m_MissionCID); });
}

// A tap beside everything does nothing.
int WorldMap_MissionStart_UI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  // Hiding comes before the base handles the tap, so that details opened by that handling are not
  // closed again at once.
  if (std::ranges::any_of(Children(),
                          [point](const auto& child) { return qd_UIHelper::IsInTargetControl(point, *child); }))
    ItemDetailViewHelper::Hide();
  return kv_CoreLayerUI::OnMouseUp(point, mouse);
}
