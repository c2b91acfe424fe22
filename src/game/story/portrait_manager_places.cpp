/*
 * Lets the story play by itself. listen() ties the events of places, screens and missions to
 * members that write them into m_place, from which ChooseStoryScene() picks a scene for
 * StorySceneOpen(). While a story is busy, places and screens open nothing, but missions are
 * queued in m_waitingEvents, because somebody waits for their callbacks. leave() has the queue
 * worked off through playWaitingEvents().
 */
#include "data/enums/screen_ids.h"
#include "data/tables/world/story_tables.h"
#include "game/story/open_screens.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_screen.h"
#include "player/monitors.h"
#include "player/progress/mission_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/screens/state_monitor.h"

using Place = StorySceneOpenPlaceType;

static bool isMissionPlace(Place place) { return place == Place::Mission_Start || place == Place::Mission_Complete; }

void PortraitMgr::listen() {
  using DB = kv_UserDB;
  DB::AddEventListener<&PortraitMgr::onPlace<Place::Hometown_Start>>(kv_EventType_Hometown::BEGIN_HOMETOWN, this);
  DB::AddEventListener<&PortraitMgr::onPlace<Place::Metropolis_Start>>(kv_EventType_Metropolis::BEGIN_METROPOLIS, this);
  // The end of a place, and the beginning and end of a mission's run, set the type to None, so
  // that the old place no longer counts.
  DB::AddEventListener<&PortraitMgr::onPlace<Place::None>>(kv_EventType_Hometown::END_HOMETOWN, this);
  DB::AddEventListener<&PortraitMgr::onPlace<Place::None>>(kv_EventType_Metropolis::END_METROPOLIS, this);
  DB::AddEventListener<&PortraitMgr::onPlace<Place::None>>(kv_EventType_Mission::BEGIN_MISSION, this);
  DB::AddEventListener<&PortraitMgr::onPlace<Place::None>>(kv_EventType_Mission::END_MISSION, this);
  DB::AddEventListener<&PortraitMgr::onEntranceMission>(kv_EventType_Mission::ENTRANCE_MISSION, this);
  DB::AddEventListener<&PortraitMgr::onCompleteMission>(kv_EventType_Mission::COMPLETE_MISSION, this);
  DB::AddEventListener<&PortraitMgr::onScreenActivated>(kv_EventType_UIEventMonitor::UI_ACTIVATE, this);
  DB::AddEventListener<&PortraitMgr::onScreenDeactivated>(kv_EventType_UIEventMonitor::UI_DEACTIVATE, this);
}

// --- Places ---

void PortraitMgr::onScreenActivated(const kv_Ref<kv_CoreLayerUI>&, int id) {
  if (id == UIFileCID::None) return;
  m_place.openScreens.push_back(id);
  openIfFree();
}

void PortraitMgr::onScreenDeactivated(const kv_Ref<kv_CoreLayerUI>&, int id) {
  forgetClosedScreens(m_place.openScreens, id);
}

void PortraitMgr::openIfFree() {
  // The empty event stands for no mission and nobody who waits. If the layer is not free, nothing
  // is queued: the next place or screen that comes asks again.
  if (!isBusy() && !m_completion.isUnderWay()) StorySceneOpen({}, true);
}

// --- Missions ---

void PortraitMgr::onEntranceMission(int mission, const kv_Call<bool>& end, const kv_Call<bool>& begin) {
  changeMission({Place::Mission_Start, mission, end, begin});
}

void PortraitMgr::onCompleteMission(int mission, const kv_Call<>& end) {
  // The event's own callback takes no argument, so the lambda drops the bool.
  changeMission({Place::Mission_Complete, mission, [end](bool) { end(); }, nullptr});
}

void PortraitMgr::changeMission(MissionEvent event) {
  // Nothing is changed before the event's turn comes, so m_place and m_bIsPlay still belong to the
  // scene that plays.
  if (isBusy()) return m_waitingEvents.push_back(std::move(event));
  m_bIsPlay = false;
  // Asked on entering, since at the end a first run could no longer be told from a repeated one.
  if (event.place == Place::Mission_Start)
    m_replayedMission = kv_UserDB::MissionModel().IsCompleteMission(event.mission) ? event.mission : 0;
  m_place.type = event.place;
  m_place.mission = event.mission;
  // The server has not yet answered for the last scene, so this mission goes on without one.
  if (m_completion.isUnderWay()) event.begin(false), event.end(false);
  else StorySceneOpen(event, event.place == Place::Mission_Start);
}

void PortraitMgr::playWaitingEvents() {
  // An event may start a scene, which makes the layer busy. The rest then stays queued until that
  // scene leaves.
  while (!isBusy() && !m_waitingEvents.empty()) {
    MissionEvent event = std::move(m_waitingEvents.front());
    // Removed before it is handled, because the callbacks run in there may add to the queue.
    m_waitingEvents.erase(m_waitingEvents.begin());
    changeMission(std::move(event));
  }
}

// --- The choice ---

void PortraitMgr::StorySceneOpen(const MissionEvent& event, bool after_loadingBar) {
  const kv_StorySceneInfoType* const scene = ChooseStoryScene(m_place);
  if (!scene || !hasWindow()) return event.begin(false), event.end(false);
  const bool skips = isSkipped(*scene);  // before the place is forgotten
  endShown();
  if (isMissionPlace(scene->m_OpenPlace.m_eType)) window().SetMapName("");
  if (skips) {
    // A scene that is passed over ends like one that was played: through TryToLeave(), with true,
    // and behind the loading screen if that is asked for.
    _after_function = event.end;
    _after_loadingBar = after_loadingBar;
    TryToLeave();
  } else {
    // By now endShown() has brought back any earlier menu, so what is noted here is the player's
    // own.
    _deActiveHometownUI();
    PlayStoryScene(scene, event.end, after_loadingBar, true);
  }
  event.begin(true);
}

// When a mission is played again, its last scene goes the way of its first, or would have gone.
bool PortraitMgr::isSkipped(const kv_StorySceneInfoType& scene) const {
  // Say the option is on and mission 7 is entered for the first time: m_replayedMission is 0, 7
  // differs from it, and both scenes play. On the next run it is 7, and both are passed over.
  return m_bIsSkipClearMissionStoryScene && m_place.mission == m_replayedMission &&
         isMissionPlace(scene.m_OpenPlace.m_eType);
}
