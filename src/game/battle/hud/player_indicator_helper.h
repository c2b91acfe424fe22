#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "objects/ref.h"

class Net_CoreEntity;
class PlayerIndication_UI;

// The signs at the screen's edge towards the other players of a mission who are out of view. They are made once and
// lent: a user has one at most, and those in use come first.
class PlayerIndicatorHelper final : public kv_IBase {
 public:
  static inline PlayerIndicatorHelper* inst = nullptr;

  PlayerIndicatorHelper();
  void dispose() override;

  bool Push(Net_CoreEntity* user);  // false for the player itself, and when all are lent
  void Pop();                       // the last one
  void AllElementPop();
  void endMission();  // and whoever was in it is forgotten
  void PopElement(const Net_CoreEntity& user);
  int length() const { return m_nStack; }

  // Behind a portal, where users are made anew, those who were announced get sign and number back.
  void InsertUserNameHeadNum(const Net_CoreEntity& user);
  void PushPortalMoveEntity(const Net_CoreEntity& user);
  void Telport_PopAllUserEntity();
  void TeleportAllUserEntityPush();  // once after each of these
  void ClearPotalMoveEntities() { m_travellers.clear(); }

 private:
  void free(int index);

  std::vector<kv_Ref<PlayerIndication_UI>> m_vecPlayerIndicator;
  int m_nStack = 0;
  bool m_bTeleport = false;
  std::map<std::string, int> m_mapUserNameHeadNum;
  std::set<std::uint32_t> m_travellers;
};
