#pragma once

#include "game/actors/actor_events.h"
#include "world/actors/actor_entity.h"
#include "world/paths/move_dijk_state.h"

class kv_ITransformer;
class kv_SkillManager;
struct kv_NPCInfoType;

class kv_ITransformerEntity {
 public:
  virtual void Transform(kv_Call<> castingEnded = nullptr) = 0;
  virtual void EndTransform() = 0;

 protected:
  ~kv_ITransformerEntity() = default;
};

class kv_INpc {
 public:
  virtual const kv_NPCInfoType* NpcInfo() const = 0;    // without a row it has no voice
  virtual int greeting() const = 0;                     // the situation of its act that begins as the player comes near
  virtual bool isInteraction() const { return false; }  // it has a mark beside its head

 protected:
  ~kv_INpc() = default;
};

// The base of the client's fighters and of the town's people: it walks, attacks and dies as it is told, has skills,
// and may have another form. What an attack or a death does shows when the blow lands (see battle_event_helper.h).
// Make it with kv_MakeEntity(): its state machine and its transformer come with Create().
class Actor_CoreEntity : public kv_ActorEntity, public kv_ITransformerEntity, public kv_IPathWalker {
 public:
  static Actor_CoreEntity* GetInRunning(std::uint32_t id);

  // For every hook that has added events under a key: unless the causer plays that action, or is about to, nobody
  // else would end it.
  static void endUnlessPlayed(std::uint32_t causerId, int actionKey);

  Actor_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name);
  bool Create() override;
  void dispose() override;
  void RegistCaching() override;

  // --- Skills ---

  kv_SkillManager& SkillManager() const { return *m_SkillManager; }
  bool IsEnableUseSkill(int skillCid) const override;
  bool IsExistStateEffectGroup(int groupCid) const override;
  bool IsExistStateEffect(int effectCid) const override;
  bool IsPreemptiveDash(int skillCid) const override;
  bool ForEachAffectTarget(const std::function<void(kv_ActorEntity&)>& visit) override;

  // --- Its other form. Without a transformer these do nothing. ---

  kv_ITransformer* TransFormer() const { return m_TransFormer.get(); }
  void Transform(kv_Call<> castingEnded = nullptr) override;
  void EndTransform() override;
  virtual void SetDragonTime(double seconds);
  virtual void OnMissionEnd();
  virtual bool IsTransformed() const;

  // --- Place and states ---

  bool IsColChecking() const { return m_isColChecking; }
  kv_DijkPath& DijkPaths() final { return m_dijkPaths; }
  void SetLockOnTarget(std::uint32_t targetId) override { kv_ActorEntity::SetLockOnTarget(targetId); }
  virtual void VerifiedActorPosFromServer(double x, double y);  // puts it there when it is far off
  bool HandleMessage(const fsm_Message& message) override;      // for its states
  bool isIdle() const;
  bool playsAction(int actionKey) const;  // or is about to

  // --- The server's notices ---

  // Straight or round the obstacles; without a world it is put there. A speed of 0 or less is its present one.
  void OnMove(const kv_Vector3D& target, double speed = -1, std::uint32_t lockOnTargetId = 0, bool syncToRemote = false,
              const kv_Point* serverPos = nullptr) override;
  void OnAttack(std::uint32_t targetId, const CPacket_ATTACK_BEGIN_NOTIFY& notice) override;
  void OnCancelAttack() override;
  // It dies at the first blow of the attacker's action; at once by its own. By its own skill it enters no state.
  void OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) override;
  bool isDeathPending() const { return m_isDeathPending; }  // the blow has not landed yet

  void OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY& notice) override;
  void OnEndSkill(const CPacket_SKILL_END_NOTIFY& notice) override;
  void OnCancelSkill(int skillCid, int actionKey, int reason) override;
  void OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY& notice) override;
  void OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY& notice) override;
  void OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY& notice) override;
  void OnStateEffect(const CPacket_STATE_EFFECT& notice) override;
  void OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY& notice) override;

 protected:
  ~Actor_CoreEntity() override;

  virtual void InitTransformer() {}  // fills m_TransFormer
  virtual void PlayCharacterAct_OnDie(int actCid);
  void ProcessDie(bool byOwnSkill);
  void tellStates(int messageId);  // a StateMessage

  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus() override;
  void InUpdate(double elapsed) override;

  bool m_isColChecking = true;
  bool m_isDeathPending = false;
  kv_Ref<kv_ITransformer> m_TransFormer;

 private:
  void stopCasting();
  void matchStride(int speed);
  void showAttackOn(std::uint32_t receiverId, const CPacket_ATTACK_BEGIN_NOTIFY& notice);

  const std::unique_ptr<kv_SkillManager> m_SkillManager;
  kv_DijkPath m_dijkPaths;
};
