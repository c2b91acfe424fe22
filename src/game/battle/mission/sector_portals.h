#pragma once

#include <set>
#include <vector>

#include "objects/ref.h"

class kv_EventSchedule;
class Step_MissionPlay;

// The portals of a mission's present sector: whether they are open, and the countdown for a party that stands on one.
class SectorPortals {
 public:
  explicit SectorPortals(Step_MissionPlay& scene) : m_scene(scene) {}

  void open(bool isOpen);  // all, or closes them
  void onSectorClear();    // they open, now and at each return
  void onSectorLoaded();

  // From the request for the next sector to its answer the virtual server still speaks of the last one.
  bool isServerBehind = false;

  void startCountdown();
  void stopCountdown();

 private:
  static constexpr int m_stateMOVETIME = 6;  // seconds on a portal

  Step_MissionPlay& m_scene;
  std::set<int> m_clearSectors;
  std::vector<kv_Ref<kv_EventSchedule>> m_arrEventSchedule;
};
