/*
 * Makes the spots of the world map from their table rows, and decides what the player sees and may
 * choose there. CreateSpots() builds a model and a button for each row it finds; a model joins
 * m_vSpotModel when its loading event runs, and from then on it is updated and filtered.
 * _RefreshSpots() goes over those models: visibility and state first, then the marks for fishing
 * and new missions, then a choice kept from a trip. The alarm in the menu is worked out from the
 * tables, without a map.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "files/local_storage.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/spot_button.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "rules/fishing_helper.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"
#include "world/entities/uid_range.h"

// The spots of the world map: which there are, which the player may choose, and what is new there.

using V = kv_ConstVars;
using Storage = kv_StorageType;

namespace {

const kv_WorldmapSpotInfoType* rowOf(const UI_WorldmapSpot& spot) {
  return kv_DataFactory::WorldmapSpotInfo().Get(spot.CID());
}

bool isOpen(const kv_WorldmapSpotInfoType& row) { return kv_MissionHelper::CheckSpotOpeningCondition(row) == kv_S_OK; }

// New is what was never noted here, and what was noted as new and not cleared since.
bool isNewMission(int cid) {
  const auto state = kv_LocalStorage::INST().GetText(Storage::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(cid));
  return !state || (*state == V::MISSIONHELPER_MISSION_STATE_NEW && !kv_UserDB::MissionModel().IsCompleteMission(cid));
}

// Of those that the player may see, from the last to the first. True once the visitor says so.
template <class Visit>
bool anyNewMission(const kv_WorldmapSpotInfoType& row, Visit visit) {
  // Goes on until a visitor returns true. UpdateQuestSpot() returns false to reach all of them;
  // GetNewMissionNew() returns true, as one is enough.
  const auto links = GameEventHelper::linkedMissions(row);
  for (std::size_t i = links.size(); i-- > 0;) {
    const int cid = links[i].m_cidMission;
    const kv_MissionExInfoType* const mission = cid > 0 ? kv_DataFactory::MissionEx().Get(cid) : nullptr;
    if (!mission || kv_MissionHelper::CheckMissionOpeningCondition(*mission) != kv_S_OK || !isNewMission(cid)) continue;
    if (visit(cid)) return true;
  }
  return false;
}

bool isNewFishingPlace(const kv_WorldmapSpotInfoType& row) {
  return kv_FishingHelper::IsNewFishingPlace(row.m_Linked_FishingPlace.m_cidFishingPlace);
}

}  // namespace

// --- Making and removing them ---

void Worldmap_UI::CreateSpots() {
  WorldmapSpotCID::names().forEach([this](std::string_view, int cid) { CreateSpot(cid); });
  // Reserved after the spots' own events, because it works on m_vSpotModel, which they fill.
  kv_ResourceFactory::ReserveEvent({this, [this] { _RefreshSpots(); }});
}

void Worldmap_UI::CreateSpot(int spotCid) {
  const kv_WorldmapSpotInfoType* const row = spotCid ? kv_DataFactory::WorldmapSpotInfo().Get(spotCid) : nullptr;
  // An id without a row, or one that is there already, is passed over, so no spot is made twice.
  if (!row || m_spots.contains(spotCid)) return;
  const auto spot =
      kv_MakeEntity<UI_WorldmapSpot>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), spotCid, int(EntityType::PROP),
                                     kv_Call<int>(this, [this](int cid) { RemoveSpot(cid); }));
  spot->Load(row->m_Resource_Info.m_Resource_BinFile);
  spot->SetSpotState(UI_WorldmapSpot::STATE_IDLE);
  spot->SetStage(std::uint32_t(row->m_nStageTID));
  spot->ResetPos({double(row->m_nSpotPos_X), double(row->m_nSpotPos_Y)});
  SetWorldMapPos(row->m_nSpotPos_X, row->m_nSpotPos_Y, V::WORLDMAP_ZOOM_DEFAULT);

  const auto button = kv_ControlFactory::Create<SpotButton>(*spot, *this);
  // Holds the id, not the spot, which is looked up at the click and may be gone by then.
  button->setEvt_click({this, [this, spotCid] { onSpotClicked(spotCid); }});
  AddChild(button);
  m_spots[spotCid] = {spot, button};
  // The captured reference keeps the model until the event has run. Before that, the spot is in
  // m_spots but not in m_vSpotModel, so Update() and the filter leave it out.
  kv_ResourceFactory::ReserveEvent({button.get(), [this, spot, button = button.get()] {
                                      m_vSpotModel.push_back(spot);
                                      button->fitSpot();
                                    }});
}

void Worldmap_UI::refreshAlarm() {
  GameEventHelper::Refresh_GameEventSpot();
  GameEventHelper::Refresh_GameLegendSpot();
  if (NaviNode* const world = NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_WORLD))
    world->setAlarm(GetNewMissionNew());
}

UI_WorldmapSpot* Worldmap_UI::findSpot(int spotCid) const {
  const auto found = m_spots.find(spotCid);
  return found == m_spots.end() ? nullptr : found->second.model.get();
}

void Worldmap_UI::ReloadSpot() {
  RemoveSpotAll();
  CreateSpots();
}

void Worldmap_UI::CloseSpot(int spotCid) {
  if (UI_WorldmapSpot* const spot = findSpot(spotCid)) spot->SetSpotState(UI_WorldmapSpot::STATE_CLOSE);
}

void Worldmap_UI::RemoveSpot(int spotCid) {
  // Taken out of the map first, so a second call for the same id ends at once. The extracted node
  // keeps its references to both parts until the method returns, so they outlast their own
  // dispose().
  const auto removed = m_spots.extract(spotCid);
  if (!removed) return;
  const Spot& spot = removed.mapped();
  std::erase(m_vSpotModel, spot.model);
  RemoveChild(spot.button.get());
  spot.button->dispose();
  spot.model->dispose();
}

void Worldmap_UI::RemoveSpotAll() {
  while (!m_spots.empty()) RemoveSpot(std::prev(m_spots.end())->first);
}

void Worldmap_UI::placeButtons() {
  for (const auto& [cid, spot] : m_spots) spot.button->placeSpot();
}

// --- Choosing one ---

UI_WorldmapSpot* Worldmap_UI::SelectedSpot() const { return m_SelectedSpot.lock().get(); }

void Worldmap_UI::onSpotClicked(int spotCid) {
  // A spot can be shown while it is still closed; its button takes the tap then, and nothing
  // opens.
  if (const kv_Ref spot = findSpot(spotCid); spot && spot->Enabled()) ActiveMissionUI(*spot);
}

void Worldmap_UI::ToNextSpot() {
  static std::size_t nCurSpot = 0;
  std::vector<kv_Ref<UI_WorldmapSpot>> open;
  std::ranges::copy_if(m_vSpotModel, std::back_inserter(open), [](const auto& spot) { return spot->Enabled(); });
  if (open.empty()) return;
  // Counted up before use and wrapped: with three open spots the calls give 1, 2, 0. The count is
  // static, so it goes on when the map is made anew, and the remainder keeps it in range if fewer
  // are open.
  nCurSpot = (nCurSpot + 1) % open.size();
  ActiveMissionUI(*open[nCurSpot]);
}

kv_CoreControl* Worldmap_UI::InformationUISearcher(std::string_view spotName) const {
  const auto found = m_spots.find(WorldmapSpotCID::names().value(spotName));
  return found == m_spots.end() ? nullptr : found->second.button.get();
}

// --- What the player may choose, and what is new ---

void Worldmap_UI::_RefreshSpots() {
  GameEventHelper::Refresh_GameEventSpot();
  GameEventHelper::Refresh_GameLegendSpot();
  // Before UpdateQuestSpot(), which asks for the Enabled() that is set here.
  for (const auto& spot : m_vSpotModel) FilterSpot(*spot);
  UpdateQuestSpot();
  restoreKept();
}

void Worldmap_UI::FilterSpot(UI_WorldmapSpot& spot) {
  const kv_WorldmapSpotInfoType* const row = rowOf(spot);
  const bool isOpenSpot = row && isOpen(*row);
  const bool isEvents = row && row->m_cidKey == kv_WorldmapSpotInfoType::EVENTS;
  // An open spot shows unless its condition type is None. A closed one shows too, but cannot be
  // chosen, except that of the events, which stays hidden. Without a row nothing shows.
  const bool isShown = row && (isOpenSpot ? row->m_eOpenConditionTypeA != MissionConditionType::None : !isEvents);
  spot.setVisible(isShown);
  spot.setEnabled(isShown && isOpenSpot);
  // One that is hidden must not keep taps from its neighbours.
  if (const auto found = m_spots.find(spot.CID()); found != m_spots.end())
    found->second.button->SetInputEnable(isShown);
  // A spot that is not open yet is not noted as seen, so its opening still waits for the player.
  if (!spot.Enabled()) return;

  // Its opening plays when the player sees it open for the first time; that of the events once in each life of the map.
  const auto cid = std::uint32_t(spot.CID());
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  // Read before it is noted below, or the first opening would not play.
  const bool wasSeen = storage.Has(Storage::E_STORAGE_TYPE_WORLDMAP_SPOT_STATE, cid);
  if (!wasSeen || (isEvents && !m_openedEvents)) spot.SetSpotState(UI_WorldmapSpot::STATE_OPEN);
  if (isEvents) m_openedEvents = true;
  if (!wasSeen) storage.Set(Storage::E_STORAGE_TYPE_WORLDMAP_SPOT_STATE, cid, V::WORLDMAPSPOT_STATE_OPEN);
}

// Marks are only set here. They last as long as the spot.
void Worldmap_UI::UpdateQuestSpot() {
  for (const auto& spot : m_vSpotModel) {
    const kv_WorldmapSpotInfoType* const row = rowOf(*spot);
    if (!row) continue;
    const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(row->m_Linked_FishingPlace.m_cidFishingPlace);
    // A spot without both a fishing place and linked missions keeps the fishing state it had.
    if (place && !GameEventHelper::linkedMissions(*row).empty()) {
      const bool isFishable = spot->Enabled() && kv_FishingHelper::CheckFishiPlaceOpeningCondition(*place) == kv_S_OK;
      spot->SetFisingState(isFishable ? UI_WorldmapSpot::FISHING_OPEN : UI_WorldmapSpot::FISHING_CLOSE);
    }
    anyNewMission(*row, [&](int cid) {
      kv_LocalStorage::INST().Set(Storage::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(cid),
                                  V::MISSIONHELPER_MISSION_STATE_NEW);
      spot->SetNewMission(true);
      return false;
    });
    if (isNewFishingPlace(*row)) spot->SetNewMission(true);
  }
}

bool Worldmap_UI::GetNewMissionNew() {
  const NaviNode* const world = NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_WORLD);
  // An emergency on the node silences the alarm, whatever is new.
  if (world && world->Emergency()) return false;
  // Goes over the table rather than the spots, so it needs no map. The fishing place is asked
  // first, and the missions only if that is not new.
  return std::ranges::any_of(kv_DataFactory::WorldmapSpotInfo(), [](const kv_WorldmapSpotInfoType& row) {
    return row.m_eOpenConditionTypeA != MissionConditionType::None && isOpen(row) &&
           (isNewFishingPlace(row) || anyNewMission(row, [](int) { return true; }));
  });
}
