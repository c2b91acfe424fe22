#pragma once

#include "base/time/time_helper.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/hit_point_queue.h"

class HeadUpGauge_DataRenderer;
struct CPacket_ACTOR_RECOVERY_NOTIFY;
struct CPacket_ATTACK_CANCEL_NOTIFY;
struct CPacket_ATTACK_END_NOTIFY;
struct CPacket_UPDATE_STATUS;
struct CPacket_UPDATE_STATUS_EX;

// An actor whose every move and attack a server orders, the real or the virtual one. The server deals an action's whole
// damage at its start; the actor shows it as the blows land, so its HP may lag behind its HP_SERVER. Register it with
// forced updating: out of view it would never reach its blows.
class Net_CoreEntity : public Actor_CoreEntity {
 public:
  static Net_CoreEntity* GetInRunning(std::uint32_t id);

  Net_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name);
  void dispose() override;

  int AttackLevelIncrease() const { return m_attackLevelIncrease; }
  int DefenceLevelIncrease() const { return m_defenceLevelIncrease; }
  double AttackClassConstant() const { return m_attackClassConstant; }
  double DefenceClassConstant() const { return m_defenceClassConstant; }

  bool DoSummonDragon() const { return m_DoSummonDragon; }  // the request is under way
  void setDoSummonDragon(bool isUnderWay) { m_DoSummonDragon = isUnderWay; }

  // --- The server's notices ---

  void placeAt(kv_Point position);  // it stays there, whatever way it was on
  void halt();                      // and there, where it is now
  // (0, 0) is ignored. Without a speed it is put there.
  void Recv_MOVE(kv_Point destination, int speed, std::uint32_t lockOnTargetId, const kv_Point* serverPos = nullptr);
  void Recv_STOP(kv_Point position, int errorCode);  // it stops where it is, and follows later
  void Recv_ATTACK_BEGIN_NOTIFY(const CPacket_ATTACK_BEGIN_NOTIFY& notice);
  void Recv_ATTACK_END_NOTIFY(const CPacket_ATTACK_END_NOTIFY&) {}
  void Recv_ATTACK_CANCEL_NOTIFY(const CPacket_ATTACK_CANCEL_NOTIFY&) { OnCancelAttack(); }
  void Recv_ActorRecoverNotify(const CPacket_ACTOR_RECOVERY_NOTIFY& notice);
  virtual void Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice);
  void Recv_UPDATE_STATUS_EX(const CPacket_UPDATE_STATUS_EX& notice);
  void Recv_SKILL_STATUS_NOTIFY(const CPacket_SKILL_STATUS_NOTIFY& notice);
  // Once a death that is pending or playing is over, it fades out, leaves the scene and is disposed of.
  void Recv_DELETE_OBJECT();
  bool isLeaving() const { return m_isRemovalDue; }
  void vanish();  // the last two steps, now

  // --- Hit points ---

  // Both set HP, HP_DONE and HP_SERVER, and leave the queue alone.
  void ResetHP(int hp, int reason, bool dispatchEvent);
  void ResetAddHP(int amount, int reason, bool dispatchEvent);  // not beyond MAXHP
  // What it has picked up arrives. The server's word has the healing already.
  void takeHealing(int amount);
  void takeLimitPoints(std::int64_t points);
  const HitPointQueue& pendingHits() const { return m_pendingHits; }
  void OnDamageFrom(int damage, std::uint32_t attackerId, int reason) override;
  void OnPortalStart() override;  // takes all that is queued at once, and lets go of its target

  // --- Where the server last said it is ---

  const std::optional<kv_Vector3D>& RecvRemotePos() const { return m_recvRemotePos; }
  std::int64_t RecvRemoteTick() const { return m_recvRemoteTick; }
  void rememberRemotePos(kv_Point position);  // also at the notice of a dash or a push, or it would walk back
  void StopSynchToRemotePos() { m_recvRemotePos.reset(); }
  bool IsSynchRemotePos() const { return !m_recvRemotePos || *m_recvRemotePos == TargetPos(); }
  bool TryMoveToRemotePos();  // true: it stood idle far from there, and sets out

  // --- Battle and target ---

  void BeginBattle() override;
  void EndBattle() override;
  void SetLockOnTarget(std::uint32_t targetId) override;

  // --- Over its head ---

  void SetShowHeadUpGauge(bool show) { m_bShowHeadupGauge = show; }
  void SetInBound(bool inView) override;
  HeadUpGauge_DataRenderer& GetHeadNumObj() const { return *m_HeadUpGaugeRender; }
  void SetHeadUpUserNumber(int number);
  int m_nHeadNum = 0;  // a user's number in a multiplayer mission

  // --- Revival, in the order in which it happens ---

  void DieHpgauge();
  void onReviveSkillView(int skillCid);
  void OnStartTargetRevive();         // of the one who helps
  void ReviveSkill(int reviveState);  // a ReviveState
  void onReviveWarning();             // it lives again
  void onResurrectEnd();
  void onDisposeRevive();
  bool isReviveRequested() const { return m_bIsReviveRequest; }

 protected:
  ~Net_CoreEntity() override;

  virtual void OnTargetLost(std::uint32_t targetId);  // it died, or with 0: there is no such actor

  // How the player's side, users and fellows, answer GetElemental and CheckEnemy.
  int elementOfPartyMember(int element) const;
  bool isEnemyOfParty(const kv_ICoreActor& other) const;

  void tint(std::string_view colorMatrix);  // as a row has it: "" and "None" are none

  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void EndUpdate(double elapsed) override;

  int m_attackLevelIncrease = 0, m_defenceLevelIncrease = 0;
  double m_attackClassConstant = 0, m_defenceClassConstant = 0;
  bool m_bIsReviveRequest = false;

 private:
  void changeHP(const CPacket_UPDATE_STATUS& notice);
  void changeHPWithBlows(const CPacket_UPDATE_STATUS& notice);
  void takeShare(HitPointQueue::Ticket ticket, double progress);
  void changeMaxHP(const CPacket_UPDATE_STATUS& notice);
  void changeLimitPoints(const CPacket_UPDATE_STATUS& notice);

  void onTargetDied(std::uint32_t targetId) { OnTargetLost(targetId); }
  bool isDying() const;
  void fadeOut();
  void playVoice(std::string_view situation) const;

  const std::unique_ptr<HeadUpGauge_DataRenderer> m_HeadUpGaugeRender;
  HitPointQueue m_pendingHits;
  std::optional<kv_Vector3D> m_recvRemotePos;
  std::int64_t m_recvRemoteTick = 0;
  kv_Cycle m_moveToRemoveCycle;
  bool m_bShowHeadupGauge = true, m_DoSummonDragon = false, m_isRemovalDue = false;
};
