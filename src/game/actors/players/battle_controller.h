#pragma once

#include <cstdint>
#include <set>

#include "objects/ref.h"

class kv_IEntity;
class Net_Player;

// The values of kv_Vars::AutoBattleMode.
struct AutoBattle {
  enum : int {
    OFF,
    ASSIST,  // from a lock-on to the next manual move, against the enemies in view
    FULL,    // against all of the virtual server's, and on to the portal; a manual move only pauses it
  };
};

// Fights for the local player: whenever that stands idle without a target, it orders an attack on the nearest enemy.
// It sends nothing itself.
class BattleController final : public kv_IBase {
 public:
  static constexpr int INVALID_TICK = 0xFFFFFF;  // no pause runs
  static constexpr int BATTLE_CHECK = 500;       // ms of a pause

  explicit BattleController(Net_Player& owner) : m_owner(&owner) {}
  void Initialize();
  void dispose() override;

  void Update(double elapsed);

  bool isActive() const { return m_bActivate; }
  void Activate();
  void DeActivate();
  void CopyFrom(const BattleController& source);  // at a hand-over; it goes for that one's target at once
  void PauseController(int resumeMs);             // at a manual move; every pause lasts BATTLE_CHECK

  void ReserveLockOn(std::uint32_t uid) { m_uidReserveLockOn = uid; }
  void onTargetLost(std::uint32_t /*uid*/) { ClearTarget(); }
  void onStopMove() { ClearTarget(); }

 private:
  bool isOwnerIdle() const;
  bool IsValidTarget() const;
  bool IsTargeting(const kv_IEntity& object) const;
  void ClearTarget();
  void ClearSector();
  void CheckSectorClear();

  void SearchValidObject();
  kv_IEntity* SearchNearPortal() const;
  kv_IEntity* SearchEnemy() const;
  kv_IEntity* searchView() const;
  kv_IEntity* searchServer() const;
  void DoValidAction();

  void onChangeTarget(std::uint32_t uid, bool isChanged);
  void onRecvMissionEvent(int missionCid, int notifyType, int, int);
  void onTeleport();

  bool m_bActivate = false;
  int m_nAutoDetect = 0;  // ms that are left of the pause
  Net_Player* m_owner;
  bool m_bSectorClear = false;
  std::uint32_t m_uidReserveLockOn = 0;  // while that one lives it does not search
  kv_Weak<kv_IEntity> m_targetObj;       // may be an entity of the virtual server
  std::set<std::uint32_t> m_visited;     // whom it has walked to, since they cannot be attacked
};
