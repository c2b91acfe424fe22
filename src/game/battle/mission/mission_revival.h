#pragma once

#include <cstdint>
#include <vector>

#include "base/maths/geometry.h"

class kv_ActorEntity;
class Net_CoreEntity;
class Step_MissionPlay;

// Falls and revivals in a multi mission, as the server tells of them.
class MissionRevival {
 public:
  explicit MissionRevival(Step_MissionPlay& scene) : m_scene(scene) {}
  void dispose();

  void UserDieRevivePopup(std::uint32_t userId);  // shown once the actor falls
  void showFalls();                               // each frame
  void ViewReviveSkill(std::uint32_t userId, int status);

  bool isMarkAt(kv_Point point) const;  // where somebody asks for help, whoever stands below the mark
  kv_ActorEntity* tapReviveMark();      // of the fallen user under the pointer, if the player can help it
  void SendResurrctCast(const Net_CoreEntity* fallen);
  bool isHelpWanted() const;  // else somebody was quicker than the player's last cast
  void NotifyResurrectionStatus(std::uint32_t casterId, std::uint32_t targetId, int status);
  void DoResurrect(bool casting) { _resurrectMove = casting; }
  bool GetResurrectState() const { return _resurrectMove; }  // the player casts, and taps do nothing

  void ReviveComplete(std::uint32_t userId, int hp);
  void ReviveSkillEnd(std::uint32_t userId);
  void IngResurectUserOut(std::uint32_t userId);
  void PortalUserRevive();
  void DeactiveRevive();

 private:
  bool hasAskedForHelp(std::uint32_t userId) const;
  bool isOwnPartner(const Net_CoreEntity& user) const;
  void openReviveScreen();

  Step_MissionPlay& m_scene;
  std::vector<std::uint32_t> m_arrDieActorUID;    // their falls are still to be shown
  std::vector<std::uint32_t> m_arrResurrectInfo;  // they have asked for help
  bool _resurrectMove = false;
  std::uint32_t m_castTarget = 0;
};
