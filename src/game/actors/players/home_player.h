#pragma once

#include "game/actors/players/net_user.h"
#include "game/actors/players/player.h"
#include "game/actors/players/player_commander.h"
#include "objects/result.h"

class kv_EquipItemBase;

// The actor of the person at the device in the home town. It walks without asking a server, and does not fight. It
// follows the equipment, money and experience in the player's database.
class Home_Player final : public Net_User, public IPlayer {
 public:
  Home_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName);
  bool Create() override;
  void dispose() override;

  kv_TextureProxy* ConvSnapshot() const { return m_FaceSnapshot.get(); }  // its face; Snapshot() is the whole body

  PlayerCmd_Core* ReservedTop() override { return m_commander.Current(); }
  int Reserve_Move(kv_Vector3D& target, bool forLeader, bool manual) override;
  void StopMove() override;
  int Reserve_Attack(std::uint32_t, bool, bool) override { return kv_S_OK; }
  int Reserve_Skill(std::uint32_t /*targetId*/, int /*skillCid*/) { return kv_S_OK; }
  int Reserve_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance = 1) override;
  void Reserve_Clear() override;
  void Reserve_Flush() override { m_commander.Execute(); }
  void SetLockOnTarget(std::uint32_t targetId) override { Net_User::SetLockOnTarget(targetId); }

 private:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void InitTransformer() override {}
  void LoadedCall() override;
  void InUpdate(double elapsed) override;
  void TrySnapshot() override;
  void _trySnapshot() override;

  void OnEquipItem(const kv_Ref<kv_EquipItemBase>& item);
  void OnUnEquipItem(std::uint32_t itemUid, std::uint32_t ownerUid);
  void OnUpdateStatus(UpdateStatusType type) { takeStatusFromDatabase(type); }

  PlayerCommander m_commander{*this};
  kv_Ref<kv_TextureProxy> m_FaceSnapshot;
  bool _isChangeSetCostume = false;  // one was taken off a moment ago
};
