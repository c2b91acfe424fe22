#pragma once

#include "game/actors/players/net_user.h"
#include "game/actors/players/player.h"
#include "game/actors/players/player_commander.h"

class BattleController;
class kv_EquipItemBase;

// The actor of the person at the device, where a server moves it: in missions and in the metropolis. Attacks and stops
// are sent at once; moves wait in its commander for the next flush. While its partner has the turn, every order goes to
// that one. It follows the money, experience and equipment in the player's database.
class Net_Player : public Net_User, public IPlayer {
 public:
  Net_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName);
  bool Create() override;
  void dispose() override;

  // --- Orders ---

  PlayerCmd_Core* ReservedTop() override;
  int Reserve_Move(kv_Vector3D& target, bool forLeader, bool manual) override;
  void StopMove() override;
  int Reserve_Attack(std::uint32_t targetId, bool forLeader, bool manual) override;  // refused until the last's answer
  int Reserve_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance = 1) override;
  void Reserve_Clear() override;
  void Reserve_Flush() override;
  bool IsInCommander(PlayerCmdType type) const { return m_commander.IsIn(type); }  // never the partner's
  const kv_Vector3D& DirVec();  // the last step of whoever has the turn

  // --- Target and auto-battle ---

  void SetLockOnTarget(std::uint32_t targetId) override;  // never a user; the target gauge follows
  void OnFailedAttack();
  const BattleController& battleController() const { return *m_battleController; }
  void ActivateBattleController(bool activate);
  void CopyFromBattleController(const Net_Player& partner);

  // --- Tag team ---

  void RequestTag() override;  // tells the server; refused for a dead partner
  void AcceptTag() override;
  void onTagRefused();  // of the player: whoever has left the field takes it back
  void SetVisibleSkillGroup(bool visible);
  static void SetVisibleSkillGroup(const Net_User* actor, bool visible, bool isPartner);
  void showButtons();  // those of who has the field, and in which form

  // --- As an actor ---

  int GetDragonCid() const override;
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }
  void Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice) override;
  void OnMove(const kv_Vector3D& target, double speed = -1, std::uint32_t lockOnTargetId = 0, bool syncToRemote = false,
              const kv_Point* serverPos = nullptr) override;
  void OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) override;

 protected:
  ~Net_Player() override;

  virtual bool isPartner() const { return false; }
  virtual bool canFight() const { return true; }  // else it has no auto-battle
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void InitTransformer() override;
  void onLoadToInit() override;
  void OnLoadingScreenCompleteInDragonForm() override;
  void InUpdate(double elapsed) override;
  void OnTargetLost(std::uint32_t targetId) override;
  void enterField();
  void OnAcceptTag();

  void OnEquipItem(const kv_Ref<kv_EquipItemBase>& item);
  void OnUnEquipItem(std::uint32_t itemUid, std::uint32_t ownerUid);

 private:
  Net_Player* partner() const;
  Net_Player& acting();  // itself, or its partner while that has the turn
  bool moveTargetGauge(std::uint32_t targetId);

  PlayerCommander m_commander{*this};
  const kv_Ref<BattleController> m_battleController;
  bool m_isPassingLockOn = false;
};
