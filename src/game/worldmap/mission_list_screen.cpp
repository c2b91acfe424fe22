/*
 * Lists the missions of one spot of the world map, with its fishing place and an event's banner,
 * and reports what is picked through the calls given to it. ActiveLinkedMission comes first: it
 * stores the spot and the calls and fills the rows, and the activation that follows reads the spot
 * for the banner. Picks of a mission or the fishing place go back through those calls, while a tap
 * on the banner goes straight to the map. A release that hits nothing here cancels.
 */
#include "game/worldmap/mission_list_screen.h"

#include <ranges>

#include "base/maths/matrix3d.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "files/local_storage.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "game/story/information_manager.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/progress/game_event_model.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"
#include "ui/controls/image_loadable.h"
#include "ui/core/ui_helper.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;

namespace {

constexpr std::uint32_t CLOSE_TID = 7110078;

const CGameBannerData* findBanner() {
  return kv_UserDB::GameEventModel().Find_GameBanner(GameBannerType::SINGLE_MISSION);
}

// A mission without a stored state counts as new. Nothing is written here, so asking does not
// change the answer.
bool isNew(int mission) {
  const auto state =
      kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(mission));
  return !state || *state == kv_ConstVars::MISSIONHELPER_MISSION_STATE_NEW;
}

// Null for a link without a mission or with one that has no row; fillMissions leaves such links
// out.
kv_Ref<kv_TileMissionData> tileOf(const kv_LinkedMissionType& link) {
  const int cid = link.m_cidMission;
  const auto* const mission = cid > 0 ? kv_DataFactory::MissionEx().Get(cid) : nullptr;
  if (!mission) return nullptr;
  auto data = kv_Make<kv_TileMissionData>();
  data->missionExInfo = mission;
  if (link.m_nTempEventDBID != 0)
    if (const auto* event = kv_UserDB::GameEventModel().Find_GameEventFromDBID(std::uint32_t(link.m_nTempEventDBID)))
      data->gameEvent = *event;
  data->bIsOpenMission = kv_MissionHelper::isUnlocked(*mission);
  data->bIsClearMission = kv_UserDB::MissionModel().IsCompleteMission(cid);
  // A cleared mission is never new, even when this device has no state stored for it.
  data->bIsNewMission = !data->bIsClearMission && isNew(cid);
  return data;
}

}  // namespace

WorldMap_Mission_UI_2::WorldMap_Mission_UI_2() {
  // While an information group is running, the back key must not close the list under it.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] {
                                                    if (kv_InformationManager::RunningInfoGroup() <= 0) cancel();
                                                  }}));
}

void WorldMap_Mission_UI_2::dispose() {
  // Stopped before the base class tears down the control that the effect plays on.
  playBackground(false);
  kv_CoreLayerUI::dispose();
}

void WorldMap_Mission_UI_2::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("group_spot", m_title);
  bind("txt_spot_name", m_name);
  bind("label_inable_stage", m_stage);
  bind("list_bg", m_background);
  bindOptional("nonlist_desc", m_note);
  bind("group_fish", m_fishing);
  bind("btn_fish", m_fishButton);
  bind("img_fish_new", m_fishNew);
  bind("ID_GameEvent_Image", m_banner);
  bind("list_mission", m_list);
  m_list->setItemRendererClass<kv_TileMission>();
  on("list_mission", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { pickMission(); });
  onClick("btn_fish", [this] { OnDetailFishingPlace(); });
  onClick("group_fish", [this] { OnClickFishingPlace(); });
  onClick("ID_GameEvent_Image", [this] { openBannerMission(); });
  // Off until a spot with a fishing place is shown.
  SetEnableUI(m_fishing.get(), false);
}

// The map has filled it by then, so the banner knows its spot.
void WorldMap_Mission_UI_2::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  showBanner();
  NaviHandler::INSTANCE().setWorldMapMission(true);
}

void WorldMap_Mission_UI_2::DeActivatingCall() {
  // From here on showBanner finds no spot, so a redraw of the closed list shows no banner.
  m_linkedSpot = nullptr;
  kv_CoreLayerUI::DeActivatingCall();
}

void WorldMap_Mission_UI_2::ActiveLinkedMission(UI_WorldmapSpot& spot, const Picked& mission, const kv_Call<>& cancel,
                                                const Picked& fishing) {
  // Checked before anything is stored: a spot without a row leaves the earlier contents and calls
  // as they were.
  const auto* const row = kv_DataFactory::WorldmapSpotInfo().Get(spot.CID());
  if (!row) return;
  m_linkedSpot = &spot;
  m_onMission = mission, m_onCancel = cancel, m_onFishing = fishing;
  m_stage->setText(localText(row->m_nStageTID));
  m_name->setText(localText(row->m_Text_Info.m_nName_TID));
  playBackground(GameEventHelper::IsLegendSpot(spot.CID()));
  fillMissions(*row);
  showFishingPlace(*row);
}

// --- The missions, the latest first ---

void WorldMap_Mission_UI_2::fillMissions(const kv_WorldmapSpotInfoType& spot) {
  m_ListMissionData = kv_Make<kv_ListOf<kv_TileMissionData>>();
  // Links without a tile are skipped, so a row's index need not match that of its link.
  for (const auto& link : std::views::reverse(GameEventHelper::linkedMissions(spot)))
    if (auto data = tileOf(link)) m_ListMissionData->items.push_back(std::move(data));

  m_list->setVisible(true);
  // Back to the top first, because scrollToNextMission leaves the position alone when its row
  // already fits.
  m_list->setVerticalScrollPosition(0);
  m_list->DataProvider().SetReference(m_ListMissionData);
  scrollToNextMission();

  const bool isEmptyLegend = GameEventHelper::IsLegendSpot(spot.m_cidKey) && m_ListMissionData->items.empty();
  if (!m_note) return;
  m_note->setVisible(isEmptyLegend);
  if (isEmptyLegend) m_note->setText(localText(kv_ConstTIDs::LEGEND_MISSION_NONACTIVELIST));
}

// The lowest one that is open and not done comes to the lower edge. The first row never counts.
void WorldMap_Mission_UI_2::scrollToNextMission() {
  const auto& rows = m_ListMissionData->items;
  // An empty list starts at -1 and ends at the check below.
  int target = int(rows.size()) - 1;
  const auto isNext = [](const kv_TileMissionData& row) {
    return row.bIsOpenMission && (row.bIsNewMission || !row.bIsClearMission);
  };
  while (target > 0 && !isNext(*rows[std::size_t(target)])) --target;
  if (target <= 0) return;
  // With rows of 100 in a height of 350, 3 fit whole and the overhang is 50. Row 5 then scrolls to
  // 100 * 2 + 50 = 250, so the view ends at 600, the lower edge of that row. At a height of 300
  // the overhang is a full 100, and row 3 scrolls to 100.
  const int slot = m_list->GetSlotHeight(), height = m_list->height();
  const int rowsInView = height / slot, overhang = slot - height % slot;
  if (target >= rowsInView) m_list->setVerticalScrollPosition(slot * (target - rowsInView) + overhang);
}

void WorldMap_Mission_UI_2::pickMission() {
  // A change of selection that leads to no row is ignored.
  const auto* const row = m_list->DataProvider().getItemAt<kv_TileMissionData>(m_list->selectedIndex());
  if (row) m_onMission(row->missionExInfo->m_cidKey, row->gameEvent ? row->gameEvent->m_unEventDBID : 0);
}

kv_CoreControl* WorldMap_Mission_UI_2::GetMissionWith_MissionCID(std::string_view missionName) const {
  const int cid = MissionCID::names().value(missionName);
  const auto& rows = m_ListMissionData->items;
  const auto row = std::ranges::find_if(rows, [cid](const auto& each) { return each->missionExInfo->m_cidKey == cid; });
  // The list shows this same collection in the same order, so the index found here is also that of
  // the renderer.
  return row == rows.end() ? nullptr : m_list->GetItemRenderer(int(row - rows.begin()));
}

void WorldMap_Mission_UI_2::playBackground(bool isLegendSpot) {
  if (!kv_EffectMgr::INST) return;
  // The old effect ends before a new one starts, so opening one legend spot after another never
  // leaves two running. An id of 0 means that none plays.
  if (m_nBGEffect > 0) kv_EffectMgr::INST->Stop(m_nBGEffect);
  m_nBGEffect = 0;
  if (!isLegendSpot) return;
  kv_Matrix3D place;
  // Scaled first and moved after, so the offset itself is not shrunk.
  place.appendScale(0.78, 1, 1);
  place.appendTranslation(1, 318, 0);
  constexpr double SLOWEST = 0;
  m_nBGEffect = kv_EffectMgr::INST->PlayFromKey(m_background.get(), kv_ConstVars::LEGEND_SPOT_BG_EFF, DepthType::front,
                                                {.matrix = &place, .repeat = true, .timeScale = SLOWEST});
}

// --- The banner of an event ---

void WorldMap_Mission_UI_2::showBanner() {
  // The spot is held weakly and may be gone by the time of a redraw.
  const auto spot = m_linkedSpot.lock();
  const CGameBannerData* const banner = spot && GameEventHelper::IsEventSpot(spot->CID()) ? findBanner() : nullptr;
  // Both an empty address and the word None mean that there is no picture.
  const bool isShown = banner && !banner->m_wstrImageURL.empty() && banner->m_wstrImageURL != "None";
  if (isShown) m_banner->setImage(banner->m_wstrImageURL);
  SetEnableUI(m_banner.get(), isShown);
}

void WorldMap_Mission_UI_2::openBannerMission() {
  // Looked up again at the tap instead of being kept from showBanner, since the banner or its
  // event may have left the model meanwhile.
  const CGameBannerData* const banner = m_banner->visible() ? findBanner() : nullptr;
  const auto* const event =
      banner ? kv_UserDB::GameEventModel().Find_GameEventFromDBID(banner->m_unEventDBID) : nullptr;
  if (!event) return;
  // Both ids are copied out before other screens wake, so nothing below depends on the model's
  // rows staying in place.
  const int mission = event->m_EventCID;
  const std::uint32_t number = banner->m_unEventDBID;
  // The start screen has to be awake before the map selects the mission; if it cannot be, nothing
  // is selected.
  if (!kv_WakeScreen<kv_CoreLayerUI>(UIFileCID::WorldmapMissionStart)) return;
  if (auto* const map = kv_WakeScreen<Worldmap_UI>(UIFileCID::Worldmap)) map->SelectMission(mission, number, false);
}

// --- The fishing place. While it is closed its button does not work, and a tap beside that tells why. ---

void WorldMap_Mission_UI_2::showFishingPlace(const kv_WorldmapSpotInfoType& spot) {
  const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(spot.m_Linked_FishingPlace.m_cidFishingPlace);
  SetEnableUI(m_fishing.get(), place);
  m_fishing->SetEnable(place);
  // Null for a spot without a fishing place, which makes the tap handlers below do nothing.
  m_place = place;
  if (!place) return;
  const bool isOpen = kv_FishingHelper::CheckFishiPlaceOpeningCondition(*place) == 0;
  // The group takes taps only while the place is closed, to explain the lock; when it is open the
  // button takes them.
  m_fishing->inputenable = !isOpen;
  m_fishButton->SetEnable(isOpen);
  // The order matters: IsNewFishingPlace stores its mark when asked, so a closed place must not
  // reach it.
  m_fishNew->setVisible(isOpen && kv_FishingHelper::IsNewFishingPlace(place->m_cidKey));
  if (!isOpen) return;
  m_nFishingEventDBID = std::uint32_t(spot.m_Linked_FishingPlace.m_nTempEventDBID);
  // Only an open place becomes the present one.
  kv_FishingHelper::SetNowFishingPlaceInfo(*place);
}

void WorldMap_Mission_UI_2::OnDetailFishingPlace() {
  if (m_place) m_onFishing(m_place->m_cidKey, m_nFishingEventDBID);
}

void WorldMap_Mission_UI_2::OnClickFishingPlace() {
  if (m_fishButton->IsEnable()) OnDetailFishingPlace();
  else explainLock();
}

// Only a mission that must be won first has a text.
void WorldMap_Mission_UI_2::explainLock() const {
  if (!m_place || !kv_PopupManager::INST) return;
  const kv_FishingPlaceOpenConditionType& needs = m_place->m_Condition;
  const auto meets = kv_MissionHelper::meetsMissionCondition;
  int type = needs.m_eOpen_Condition_TypeA;
  std::string_view name = needs.m_Open_Condition_StrA;
  // The first condition that is not met gives the reason. If A is met and B asks for a mission not
  // yet cleared, the message names B's mission; if both are met there is nothing to explain.
  if (meets(type, name, needs.m_nOpen_Condition_ValueA)) {
    type = needs.m_eOpen_Condition_TypeB, name = needs.m_Open_Condition_StrB;
    if (meets(type, name, needs.m_nOpen_Condition_ValueB)) return;
  }
  const auto* const mission = type == MissionConditionType::MissionClearLog
                                  ? kv_DataFactory::MissionEx().Get(MissionCID::names().value(name))
                                  : nullptr;
  if (!mission) return;
  kv_DialogCloser::tell(
      "",
      kv_TextL10N::INST().GetFormat(kv_ConstTIDs::FISHING_PLACE_LOCK_MESSAGE, localText(mission->m_Desc.m_nName_TID)),
      localText(CLOSE_TID));
}

// --- Taps. One on nothing closes it. ---

bool WorldMap_Mission_UI_2::isOnMissions(kv_Point point, bool orBetween) const {
  if (!m_list->Parent()) return false;
  // The list's collision tests take a point in its parent's space, so the tap is brought there
  // through the inverse of the parent's matrix. A matrix without an inverse, such as one scaled to
  // 0, counts as no hit.
  kv_Matrix3D toView = qd_UIHelper::CalcWorldMatrix(*m_list->Parent());
  if (!toView.invert()) return false;
  const kv_Vector3D inside = toView.transformVector({point.x, point.y, 0});
  return orBetween ? m_list->IsListCollision({inside.x, inside.y}) : m_list->IsCollision({inside.x, inside.y});
}

// Until the map has come to its spot, the others can be tapped.
int WorldMap_Mission_UI_2::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  if (!visible()) return kv_ReturnCodeType::S_OK_CONTINUE;
  m_wasTilePressed = isOnMissions(point, false);
  return kv_CoreLayerUI::OnMouseDown(point, mouse);
}

int WorldMap_Mission_UI_2::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  if (!visible()) return kv_ReturnCodeType::S_OK_CONTINUE;
  // The base class may run a handler that closes this screen; the reference keeps it alive for the
  // checks that follow.
  const kv_Ref held(this);
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  // The exchange stands first so that the flag is cleared at every release handled here, even when
  // the screen has gone.
  if (std::exchange(m_wasTilePressed, false) || IsGone()) return answer;
  const auto isOn = [point](const kv_CoreControl& control) { return qd_UIHelper::IsInTargetControl(point, control); };
  // A fishing group or banner that is switched off does not count, so a tap where it would be
  // still closes the list.
  if ((m_fishing->IsEnable() && isOn(*m_fishing)) || (m_banner->visible() && isOn(*m_banner)) ||
      isOnMissions(point, true))
    return answer;
  cancel();
  return kv_ReturnCodeType::S_OK_BREAK;  // the map below would stop its way back at this release
}

void WorldMap_Mission_UI_2::cancel() {
  // Copied because the call may open the list for another spot, which overwrites the member while
  // it is still running.
  const kv_Call<> call = m_onCancel;
  call();
}
