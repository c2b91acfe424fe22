/*
 * Lets the home town's actor be ordered about like other players, with walking as its one real
 * order. Walks go through a commander that refers back to this object, and wait there until
 * Reserve_Flush executes them. Attack orders are answered without effect.
 */
#pragma once

#include "game/battle/players/net_user.h"
#include "game/battle/players/player.h"
#include "game/battle/players/player_commander.h"
#include "objects/result.h"

// The actor of the person at the device in the home town. It walks without asking a server, and does not fight.
class Home_Player final : public Net_User, public IPlayer {
 public:
  Home_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName);
  void dispose() override;

  PlayerCmd_Core* ReservedTop() override { return m_commander.Current(); }
  int Reserve_Move(kv_Vector3D& target, bool forLeader, bool manual) override;
  void StopMove() override;
  // Reports success though nothing is queued, so a caller can't tell from the answer that no
  // attack follows.
  int Reserve_Attack(std::uint32_t, bool, bool) override { return kv_S_OK; }
  // The callback is dropped uncalled: whatever should open on reaching the target does not open
  // here.
  int Reserve_ChaseAction(std::uint32_t, kv_Call<>, double = 1) override { return kv_E_FAIL; }
  void Reserve_Clear() override;
  void Reserve_Flush() override { m_commander.Execute(); }
  void SetLockOnTarget(std::uint32_t targetId) override { Net_User::SetLockOnTarget(targetId); }

 private:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void InitTransformer() override {}
  void LoadedCall() override;
  void InUpdate(double elapsed) override;

  PlayerCommander m_commander{*this};
};
