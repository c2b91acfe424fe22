#pragma once

#include <memory>

#include "vserver/actors/blows.h"
#include "vserver/actors/movement.h"
#include "vserver/actors/status.h"
#include "vserver/entities/fsm_entity.h"
#include "world/action_events/action_key_gen.h"
#include "world/actors/core_actor.h"
#include "world/movers/rotator.h"

class kv_ActorComponent;
class kv_EffectParam;
class kv_EquipItemStatus;
class vs_CombatStatus;
class vs_CoreAI;
class vs_SkillManager;
class vs_User;
struct kv_ImmuneType;

// How an actor is to use a skill.
struct vs_SkillOrder {
  bool isByAI = false, mayChase = true, changesLockOn = true;
};

// Whoever fights in the server: users, fellows, monsters and totems. Construct it, Create() it (dispose it after
// false), place it and register it. Its commands answer 0 or a code of results.h or of the skill rules, and only ask
// its state machine for a change. Others remember it by its id.
class vs_ActorEntity : public vs_ServerEntity, public kv_ICoreActor {
 public:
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
  virtual bool IsPropMob() const { return false; }
  bool IsTotem() const { return false; }  // of totems too: ask for the entity's type
  virtual bool IsTotemVisible() const { return false; }
  virtual bool isTotemTargetable() const { return false; }

  using vs_CoreEntity::Stats;
  kv_Parameter& Stats() final { return *m_status; }
  kv_StatusBase& status() const { return *m_status; }
  virtual const kv_EquipItemStatus* EquipItemStatus() const { return nullptr; }
  vs_CombatStatus& CombatStatus() const { return *m_combatStatus; }
  vs_SkillManager& SkillManager() const { return *m_skills; }
  vs_CoreAI* BrainAI() const { return m_brain.get(); }  // totems have none
  using kv_ICoreActor::ModelTimeContainer;
  kv_ModelTimeContainer& ModelTimeContainer() final { return m_modelTimes; }
  int GetModelTimeCategory() const final;
  kv_Rotator& GetRotator() { return m_rotator; }
  void SetRotator(const kv_Rotator& rotator) { m_rotator = rotator; }
  int GetDefenceType(int type = 0) const final;  // only a weapon's goes before the given one
  kv_Territory territory() const final { return m_territory; }
  void setCollisionRadius(std::uint32_t radius) final;

  kv_ActionKey& actionKeyGen() { return m_actionKeys; }
  int GenMainKey() { return m_actionKeys.MainGen(); }
  int GenSubKey(int key) { return m_actionKeys.SubGen(key); }

  bool IsInState(int stateType) const { return FSM() && FSM()->IsIn(stateType); }
  bool isCasting() const final { return IsInState(StateType::SKILL); }
  virtual bool isTransforming() const { return false; }  // into a dragon: it takes no orders meanwhile
  bool IsInCombat() const final;
  std::optional<kv_SkillChain> skillChain() const final;
  bool IsEnableUseSkill(int skillCid) const final;
  bool IsPreemptiveDash(int skillCid) const final;
  bool IsExistStateEffectGroup(int groupCid) const final;
  bool IsExistStateEffect(int effectCid) const final;

  // --- For the AI ---

  int Think();  // a kv_ReturnCodeType
  virtual int GetVisibleRadius() const { return 0; }
  virtual int GetActiveSkill(int /*index*/, bool /*usableByAI*/) const { return 0; }
  bool CheckEnemy(const kv_ICoreActor&) const override { return false; }
  int GetActorCounter() const { return m_counter; }
  void SetActorCounter(int count) { m_counter = count; }

  // Ticked at each step in this order. None may be taken out from inside its own tick.
  void RegistComponent(std::unique_ptr<kv_ActorComponent> component);
  void UnRegisterComponent(const kv_ActorComponent* component);
  template <class Kind>
  Kind* FindComponent() const {
    for (const auto& component : m_components)
      if (Kind* const found = dynamic_cast<Kind*>(component.get())) return found;
    return nullptr;
  }

  bool IsTarget() const { return m_lockOn != 0; }
  std::uint32_t GetLockOnTarget() const final { return m_lockOn; }
  vs_ActorEntity* GetLockOnTargetObject() const final;
  virtual void SetLockOnTarget(std::uint32_t uid);  // an id that is not registered clears it

  virtual int GetCurSpeed() const;
  void ResetPos(int x, int y) final;

  // --- Its parts ---

  vs_Movement& movement() { return m_movement; }
  const vs_Movement& movement() const { return m_movement; }
  vs_Blows& blows() { return m_blows; }
  const vs_Blows& blows() const { return m_blows; }

  // --- Commands. They are refused under a restriction, and while it is transforming. ---

  virtual int OnMove(const kv_Vector3D& target);
  virtual void halt();  // stops, and gives up the move or the chase that runs or waits
  virtual int OnAttack(std::uint32_t targetUid, bool mayChase = true);
  virtual int OnActiveSkill(std::uint32_t targetUid, int skillCid, vs_SkillOrder order = {});
  void OnBeginSkill() { ChangeFSM(StateType::SKILL); }
  void CancelSkill();
  void breakOff();                                                  // whatever it was doing, and its target
  int OnPreemptiveDash(std::uint32_t /*targetUid*/) { return -1; }  // nobody dashes ahead of an order
  void OnDie(std::uint32_t uidReasoner, int actionKey, bool force, bool notify);
  // The dead stand up with that share of their hit points, which the clients are told. The living get it only by force.
  bool Resurrection(bool force, double shareOfMaxHp = 1);

  // --- Its points ---

  void Heal(int amount, int reason, std::uint32_t uidReasoner, int actionKey);  // also of the dead
  virtual bool Recovery() { return false; }  // one step of regeneration, without notice; false when there is none
  void SetLp(int points, int reason, int reasonCid, std::uint32_t uidReasoner, int itemGroup = 0, int restoreData = 0);
  // It has just lost hit points. The excess is what the damage had left; it has not died yet.
  virtual void onWounded(vs_ActorEntity* /*source*/, const kv_EffectParam&, bool /*isReflected*/, int /*excess*/) {}

  // --- What spares it ---

  bool IsUndying() const { return m_isUndying; }
  void SetUndying(bool isUndying) { m_isUndying = isUndying; }
  bool IsInvicible() const;
  void IncrementInvicible() { Stats().Add(kv_EStatsBasic::INVINCIBLE_A, 1); }
  void DecrementInvicible() { Stats().Sub(kv_EStatsBasic::INVINCIBLE_A, 1); }

  bool IsImmuneElemental_A(int element) const;
  bool IsImmuneRestriction_A(int kind) const;  // an IMMUNE_RIT
  bool IsImmuneEffect_A(int effectCid) const;
  static bool IsImmuneElemental_B(const kv_ImmuneType& immunity, int element);
  static bool IsImmuneRestriction_B(const kv_ImmuneType& immunity, int kind);
  static bool IsImmuneEffect_B(const kv_ImmuneType& immunity, int effectCid);
  static bool IsValidImmuneRestriction(int type);

  // --- Telling the clients of its stats ---

  void UpdateMoveSpeed() { m_toldSpeed = GetCurSpeed(); }
  void UpdateAttackSpeed() {}
  void UpdateSkillCoolTime() {}
  virtual void SendUpdateStatus(int type, int reason, std::uint32_t uidReasoner, int custom1 = 0, int custom2 = 0,
                                int custom3 = 0);

 protected:
  ~vs_ActorEntity() override;

  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  virtual std::unique_ptr<kv_StatusBase> CreateStats();
  virtual kv_Ref<vs_CoreAI> CreateBrainAI(int parentAI, int selfAI);
  void finishCreation(std::string_view modelPath);  // a kind's last step; it does without a model that is not there

  virtual const kv_ImmuneType* immunity() const { return nullptr; }
  static int firstValid(bool (*isValid)(int), std::initializer_list<int> candidates);  // or 0

 private:
  void takeModelTimes(const vs_ModelHead& model, int category) final;
  void CreateActorComponents();
  void OnNotifyDieEntity(std::uint32_t uid, int cid);
  void fillUpAtFirst();
  void tellOwnStates(int message);

  const int m_parentAI, m_selfAI;
  std::unique_ptr<kv_StatusBase> m_status;
  std::unique_ptr<vs_CombatStatus> m_combatStatus;
  kv_Ref<vs_SkillManager> m_skills;
  kv_Ref<vs_CoreAI> m_brain;
  std::vector<std::unique_ptr<kv_ActorComponent>> m_components;  // stay until it is deleted: one may be running
  kv_ModelTimeContainer m_modelTimes{*this};
  kv_ActionKey m_actionKeys;
  kv_Rotator m_rotator;
  kv_Territory m_territory;
  vs_Movement m_movement{*this};
  vs_Blows m_blows{*this};
  std::uint32_t m_lockOn = 0;
  int m_counter = 0, m_toldSpeed = 0;
  bool m_isUndying = false, m_hasLooped = false;
};
