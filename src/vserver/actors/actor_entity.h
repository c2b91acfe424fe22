#pragma once

#include <memory>

#include "vserver/actors/status.h"
#include "vserver/entities/fsm_entity.h"
#include "world/action_events/action_key_gen.h"
#include "world/actors/core_actor.h"
#include "world/actors/model_time_container.h"
#include "world/movers/rotator.h"
#include "world/paths/dijk_path.h"

class kv_ActorComponent;
class kv_EffectParam;
class vs_CombatStatus;
class vs_CoreAI;
class vs_SkillManager;
class vs_User;

// Whoever fights in the server: users, fellows, monsters and totems. Construct it, Create() it (dispose it after
// false), place it and register it. Its commands answer 0 or a code of results.h or of the skill rules, and only ask
// its state machine for a change. Others remember it by its id.
class vs_ActorEntity : public vs_ServerEntity, public kv_ICoreActor {
 public:
  static constexpr int DEFAULT_ACTIVE_SKILL_RATIO = 100;
  enum : int { IMMUNE_RIT_MOVE, IMMUNE_RIT_SKILL, IMMUNE_RIT_NORMALATTACK, IMMUNE_RIT_MAX };
  enum : int { MSG_CANCEL_SKILL = 106, MSG_CANCEL_ATTACK = 107 };  // to its own states

  vs_ActorEntity(std::uint32_t uid, int cid, int entityType, int alliance, int parentAI, int selfAI);
  virtual bool Create();
  void dispose() override;
  void Loop(double elapsed) override;
  void OnNofity_LeaveOut() override;

  // --- What it is and has ---

  vs_ActorEntity* asServerActor() final { return this; }
  fsm_IEntity& asFsmEntity() final { return *this; }
  bool isServerActor() const final { return true; }
  bool IsAlive() const final { return VitalTag() != kv_VitalType::DEAD && !IsGone(); }
  virtual vs_User* leader() const { return nullptr; }  // a user itself, a fellow's own user

  using vs_CoreEntity::Stats;
  kv_Parameter& Stats() final { return *m_status; }
  kv_StatusBase& status() const { return *m_status; }
  vs_CombatStatus& CombatStatus() const { return *m_combatStatus; }
  vs_SkillManager& SkillManager() const { return *m_skills; }
  vs_CoreAI* BrainAI() const { return m_brain.get(); }  // totems have none
  using kv_ICoreActor::ModelTimeContainer;
  kv_ModelTimeContainer& ModelTimeContainer() final { return m_modelTimes; }
  kv_Rotator& GetRotator() { return m_rotator; }
  kv_Territory territory() const final { return m_territory; }
  void setCollisionRadius(std::uint32_t radius) final;

  kv_ActionKey& actionKeyGen() { return m_actionKeys; }
  int GenMainKey() { return m_actionKeys.MainGen(); }
  int GenSubKey(int key) { return m_actionKeys.SubGen(key); }

  bool IsInState(int stateType) const { return FSM() && FSM()->IsIn(stateType); }
  bool isCasting() const final { return IsInState(StateType::SKILL); }
  bool IsInCombat() const final;
  std::optional<kv_SkillChain> skillChain() const final;
  bool IsEnableUseSkill(int skillCid) const final;
  bool IsPreemptiveDash(int skillCid) const final;
  bool IsExistStateEffectGroup(int groupCid) const final;
  bool IsExistStateEffect(int effectCid) const final;

  // --- For the AI ---

  template <class Kind>
  Kind* FindComponent() const {
    for (const auto& component : m_components)
      if (Kind* const found = dynamic_cast<Kind*>(component.get())) return found;
    return nullptr;
  }
  int Think();  // a kv_ReturnCodeType
  virtual int GetVisibleRadius() const { return 0; }
  virtual int GetActiveSkill(int /*index*/, bool /*usableByAI*/) const { return 0; }
  bool CheckEnemy(const kv_ICoreActor&) const override { return false; }
  int GetActorCounter() const { return m_counter; }
  void SetActorCounter(int count) { m_counter = count; }

  std::uint32_t GetLockOnTarget() const final { return m_lockOn; }
  vs_ActorEntity* GetLockOnTargetObject() const final;
  virtual void SetLockOnTarget(std::uint32_t uid);  // an id that is not registered clears it

  // --- Moving ---

  virtual int GetCurSpeed() const;
  const kv_Vector3D& TargetPos() const { return m_targetPos; }
  bool IsMoving() const { return !(CurPos() == m_targetPos); }
  bool IsMovingDijk() const { return !m_path.empty(); }
  void ResetPos(int x, int y) final;
  virtual int OnMove(const kv_Vector3D& target);
  int DoMove(const kv_Vector3D& target);  // at once and without notice, if the straight line is free
  void OnStop(int errorCode = 0);

  // --- Commands ---

  virtual int OnAttack(std::uint32_t targetUid, bool mayChase = true);
  virtual int OnActiveSkill(std::uint32_t targetUid, int skillCid, bool isByAI, bool mayChase, bool changesLockOn);
  void CancelSkill();
  void OnDie(std::uint32_t uidReasoner, int actionKey, bool force, bool notify);
  bool Resurrection(bool force, double shareOfMaxHp = 1);

  // --- Blows ---

  bool DecideHit(const vs_ActorEntity& target, bool isEvadable) const;
  bool DecideCritical() const;
  int CalcAttackDamage(const vs_ActorEntity* enemy, int attackType, int element, bool isHit, bool isCritical,
                       int activeSkillRatio, double damageConstant, double damageRate, double ignoreConstant,
                       double ignoreRate, double weight) const;
  int CalcTotalAttack() const { return Stats().GetInt(kv_EStatsBasic::ATTACK); }
  void OnDamageTo(int damage, vs_ActorEntity* target, int reason, int effectCid, const kv_EffectParam& param,
                  bool isReflected = false);
  void OnDamageFrom(int damage, vs_ActorEntity* source, int reason, int effectCid, const kv_EffectParam& param,
                    bool isReflected = false);
  void Heal(int amount, int reason, std::uint32_t uidReasoner, int actionKey);
  void SetLp(int points, int reason, int reasonCid, std::uint32_t uidReasoner, int itemGroup = 0, int restoreData = 0);

  bool IsUndying() const { return m_isUndying; }
  void SetUndying(bool isUndying) { m_isUndying = isUndying; }
  bool IsInvicible() const;
  void IncrementInvicible() { Stats().Add(kv_EStatsBasic::INVINCIBLE_A, 1); }
  void DecrementInvicible() { Stats().Sub(kv_EStatsBasic::INVINCIBLE_A, 1); }
  virtual bool IsImmuneElemental_A(int /*element*/) const { return false; }
  virtual bool IsImmuneRestriction_A(int /*kind*/) const { return false; }
  virtual bool IsImmuneEffect_A(int /*effectCid*/) const { return false; }

  // --- Telling the clients of its stats ---

  void UpdateMoveSpeed() {}
  void UpdateAttackSpeed() {}
  void UpdateSkillCoolTime() {}
  virtual void SendUpdateStatus(int type, int reason, std::uint32_t uidReasoner, int custom1 = 0, int custom2 = 0,
                                int custom3 = 0);

 protected:
  ~vs_ActorEntity() override;

  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  virtual std::unique_ptr<kv_StatusBase> CreateStats();
  virtual std::unique_ptr<vs_CombatStatus> CreateCombatStatus();
  virtual kv_Ref<vs_CoreAI> CreateBrainAI(int parentAI, int selfAI);

 private:
  void takeModelTimes(const vs_ModelHead& model, int category) final;

  const int m_parentAI, m_selfAI;
  std::unique_ptr<kv_StatusBase> m_status;
  std::unique_ptr<vs_CombatStatus> m_combatStatus;
  kv_Ref<vs_SkillManager> m_skills;
  kv_Ref<vs_CoreAI> m_brain;
  std::vector<std::unique_ptr<kv_ActorComponent>> m_components;
  kv_ModelTimeContainer m_modelTimes{*this};
  kv_ActionKey m_actionKeys;
  kv_Rotator m_rotator;
  kv_Territory m_territory;
  kv_Vector3D m_targetPos;
  kv_DijkPath m_path;
  std::uint32_t m_lockOn = 0;
  int m_counter = 0;
  bool m_isUndying = false;
};
