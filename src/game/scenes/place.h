#pragma once

#include "game/scenes/core_scene.h"

struct kv_MissionExInfoType;
struct kv_ZoneExInfoType;

// Where the player is, for all features that the places themselves are built on. What only one of them asks is better
// told by an event, or by a function that the place hands over.
//   if (GamePlace::here() == GamePlace::MISSION) return;
//   if (GamePlace* const place = GamePlace::running()) place->StopPlayer();
class GamePlace : public kv_CoreSceneOf<kv_IRunningScene> {
 public:
  enum Kind { OTHER, HOME_TOWN, METROPOLIS, MISSION };
  enum : int { STATE_NONE, STATE_BEGUN, STATE_TELEPORTING, STATE_PLAYING, STATE_LEAVING = 5 };

  static GamePlace* running();  // null when no scene runs
  static Kind here();           // OTHER, too, when none runs

  static inline bool isBeginprologue = false;  // in the scenes that a new player sees before the home town

  virtual Kind kind() const { return OTHER; }
  bool IsHomeTown() const { return m_isHomeTown; }  // from the end of its entry until it leaves
  void setIsHomeTown(bool is) { m_isHomeTown = is; }
  bool IsInMission() const;  // the metropolis is built from a mission too, but is none
  bool IsInMulti() const;

  int DoingMissionCID() const { return m_missionCid; }
  int DoingZoneCID() const { return m_zoneCid; }
  int DoingSectorIndex() const { return m_sectorIndex; }
  const kv_MissionExInfoType* DoingMissionInfo() const { return m_missionInfo; }
  const kv_ZoneExInfoType* DoingZoneInfo() const { return m_zoneInfo; }  // only when built from a mission
  int GetSceneState() const { return m_sceneState; }
  void SetSceneState(int state) { m_sceneState = state; }

  // What the menu (NaviHandler) leaves to the place.
  virtual void showRoot() {}       // its bar and its HUD, and no feature
  virtual void closeFeatures() {}  // all that lies over it
  virtual void editBuildings() {}
  virtual void editDecorations() {}

  virtual void StopPlayer() {}

  // Out of a town. True: the request waits behind the loading screen, and leaves also when the town has gone by then.
  // On false nothing is queued, and the player has been told why.
  virtual bool OnStartMission(int /*missionCId*/) { return false; }
  virtual bool OnStartFishing(int /*fishingCId*/) { return false; }

 protected:
  int m_missionCid = 0, m_zoneCid = 0, m_sectorIndex = -1;
  const kv_MissionExInfoType* m_missionInfo = nullptr;
  const kv_ZoneExInfoType* m_zoneInfo = nullptr;

 private:
  int m_sceneState = STATE_NONE;
  bool m_isHomeTown = false;
};
