/*
 * Carries the player from a place picked on the world map into a mission or a fishing trip. A
 * mission passes through a chain of callbacks: the friend picker, the checks of enterMission, the
 * entrance event in passEntrance, then startMission. Fishing makes its checks in one call. Both
 * hand leaveTown a question for the running GamePlace, and its answer decides whether the town is
 * left or the map stays.
 */
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "files/local_storage.h"
#include "game/friends/friend_skill_screen.h"
#include "game/items/worn_items.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "game/worldmap/fishing_places.h"
#include "game/worldmap/mission_dialogs.h"
#include "game/worldmap/worldmap_screen.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

// The last checks before a mission or a fishing trip, and the way out of the town.

using V = kv_ConstVars;
using TID = kv_ConstTIDs;
using Id = UIFileCID;

namespace {

void closeScreens(std::initializer_list<UIFileCID> screens) {
  for (const UIFileCID screen : screens) kv_UIMgr::INST->ckey_deActive(screen);
}

// With goOn, the OK button runs it and a cancel button stands beside it. Without it the second
// button gets no text, so the player can only acknowledge the warning.
void warnOfBluntItem(kv_Call<> goOn) {
  kv_DialogCloser closer;
  const std::optional<std::string> no = goOn ? std::optional(localText(TID::BTN_CANCEL)) : std::nullopt;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1("", localText(TID::WORLDMAP_SHARPNESS_ALERT),
                                                                localText(TID::BTN_OK), closer.closing(std::move(goOn)),
                                                                no, closer.closing()));
}

}  // namespace

// --- A mission ---

void Worldmap_UI::OnStartMission(int missionCid) {
  if (!kv_DataFactory::MissionEx().Get(missionCid)) return;
  kv_UIMgr::INST->ckey_active<Friend_Skill_UI>(Id::FriendSkill, this, [=, this](Friend_Skill_UI& picker) {
    picker.InitFriendSkill(missionCid, {this, [=, this] { enterMission(missionCid); }});
  });
}

void Worldmap_UI::enterMission(int missionCid) {
  constexpr int EVENT_IS_OVER = 7120769;
  if (wearsBluntItem(ItemCategoryType::Equipment))
    return warnOfBluntItem({this, [=, this] { passEntrance(missionCid); }});
  if (!GameEventHelper::Check_MissionExpiredTime(GameEventType::SINGLE_MISSION, missionCid))
    return GameEventHelper::PopupError("", localText(EVENT_IS_OVER));
  passEntrance(missionCid);
}

// The story of the mission's entrance comes first, if there is one.
void Worldmap_UI::passEntrance(int missionCid) {
  constexpr auto STATES = kv_StorageType::E_STORAGE_TYPE_MISSION_STATE;
  // Keeps this map referenced to the end of the call, since closing screens and dispatching the
  // event run other code.
  const kv_Ref held(this);
  closeScreens({Id::WorldmapMissionStart, Id::WorldmapMissionList});
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  // A cleared mission stays cleared when it is played again; any other stored text becomes PLAY.
  if (storage.GetText(STATES, std::uint32_t(missionCid)) != V::MISSIONHELPER_MISSION_STATE_CLEAR)
    storage.Set(STATES, std::uint32_t(missionCid), V::MISSIONHELPER_MISSION_STATE_PLAY);
  // The bool is ignored, so startMission follows whichever value comes back.
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::ENTRANCE_MISSION, missionCid,
                                              {this, [=, this](bool) { startMission(missionCid); }}, nullptr);
}

void Worldmap_UI::startMission(int missionCid) {
  // Runs inside leaveTown. The mission is noted before the town is asked, and with no running
  // place the answer is false, which counts as a refusal.
  const auto ask = [missionCid] {
    kv_MissionHelper::SetPrevClearMission(missionCid);
    GamePlace* const town = GamePlace::running();
    return town && town->OnStartMission(missionCid);
  };
  leaveTown(ask, false);
}

// --- Fishing ---

void Worldmap_UI::OnStartFishing() {
  const int place = kv_FishingHelper::GetNowFishingPlaceInfo().m_cidKey;
  if (!kv_DataFactory::FishingPlaceInfo().Get(place)) return;
  // The null handler means there is no going on with a blunt rod, unlike a mission, where the
  // player may accept blunt equipment.
  if (wearsBluntItem(ItemCategoryType::Fishing_Rod)) return warnOfBluntItem(nullptr);
  const kv_Ref held(this);
  closeScreens({Id::FishingConfirm, Id::WorldmapMissionList});
  kv_FishingHelper::EnteringFishingPlace(place);
  const auto ask = [place] {
    GamePlace* const town = GamePlace::running();
    return town && town->OnStartFishing(place);
  };
  leaveTown(ask, true);
}

// --- Both ---

// The town has told why when it refuses, and the map takes input again. Else the loading screen is up: leaving the town
// closes this map.
void Worldmap_UI::leaveTown(const std::function<bool()>& ask, bool activatesMenu) {
  const kv_Ref held(this);
  const bool leaves = ask();
  // Has to wait for the answer: fishing passes true in both cases, a mission passes false when it
  // leaves and true when it is refused.
  CloseMissionUI(activatesMenu || !leaves);
  if (leaves) kv_EngineINST->LeaveRunning();
  else qd_LoadingBarHelper::EndLoading();  // behind which a story has left
}
