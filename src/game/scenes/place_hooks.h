#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

// The running home town, as events and talks change it.
class kv_IEventTown {
 public:
  struct Npc {
    std::uint32_t id;  // in the registry
    int cid;
  };

  virtual std::vector<Npc> eventNpcs() = 0;
  virtual void freeEventPlaces() = 0;
  virtual void removeEventNpc(const Npc& npc) = 0;  // and frees its place
  // On the next free place, with its speech bubbles. Nothing when there is none, or it has one already.
  virtual void makeEventNpc(int cid) = 0;
  virtual void rebindInteractions() = 0;
  virtual void markNpc(int cid, int icon) = 0;  // over the head of whoever stands there; 0: none

  // Of a navigation node, which may not exist.
  virtual void setEmergency(int node, bool isEmergency) = 0;
  virtual void clearAlarm(int node) = 0;

 protected:
  ~kv_IEventTown() = default;
};

// What features want of the places, which are above them and replace these at start-up.
struct PlaceHooks {
  static PlaceHooks& INST();

  std::function<bool()> isMissionBeingPlayed = [] { return false; };  // its scene runs, and is past loading
  std::function<void(int missionCid)> goToMetropolis = [](int) {};    // only while the home town runs
  std::function<void()> onNoWayOut = [] {};  // the server has not answered who wants to go to another place
  std::function<kv_IEventTown*()> runningHomeTown = [] { return nullptr; };
  std::function<void(std::string_view url)> showMatchingBanner = [](std::string_view) {};  // "" and "None": none
};

inline PlaceHooks& PlaceHooks::INST() {
  static auto& hooks = *new PlaceHooks;
  return hooks;
}

namespace kv_MissionHelper {

bool IsDoingSingleMission();
void GoMetropolis();  // from the home town

}  // namespace kv_MissionHelper
