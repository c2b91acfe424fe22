#pragma once

#include <memory>
#include <string>

#include "world/actors/core_actor.h"
#include "world/actors/model_time_container.h"
#include "world/entities/fsm_entity.h"

class kv_BattleEventFactory;
class kv_EquipItemStatus;
struct CPacket_ACTOR_IMMUNE_NOTIFY;
struct CPacket_ATTACK_BEGIN_NOTIFY;
struct CPacket_SKILL_BEGIN_NOTIFY;
struct CPacket_SKILL_END_NOTIFY;
struct CPacket_SKILL_LAUNCH_NOTIFY;
struct CPacket_SKILL_PUMP_NOTIFY;
struct CPacket_SKILL_STATUS_NOTIFY;
struct CPacket_STATE_EFFECT;
struct kv_ClassInfoType;
struct kv_ClassResourceInfoType;

struct kv_EventType_Selection {
  // The lock-on target, 0 for none, and whether it is another than before.
  static inline const kv_EventType<std::uint32_t, bool> CHANGE_SELECTION{"change_selection"};
  static inline const kv_EventType<std::uint32_t> CHANGE_TARGETLOST{"change_targetlost"};
};

// A figure of the client that fights: a player, fellow, monster or totem, or its dummy in a screen. It has stats from
// Create() on, which can still be read after dispose(), and dresses as its class says once its model has loaded. Its
// kinds give it a state machine and answer the server's notices.
class kv_ActorEntity : public kv_FsmEntity, public kv_ICoreActor {
 public:
  static kv_ActorEntity* GetInRunning(std::uint32_t id);  // null also for an entity that is no actor

  kv_ActorEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name);
  bool Create() override;
  void dispose() override;  // first delivers what its actions still hold back

  // --- What it is and has ---

  const std::string& Name() const { return m_name; }
  using kv_IEntity::Stats;
  kv_Parameter& Stats() final { return m_stats; }
  kv_EquipItemStatus* EquipItemStatus() const { return m_equipStatus.get(); }  // of players and fellows
  using kv_ICoreActor::ModelTimeContainer;
  kv_ModelTimeContainer& ModelTimeContainer() final { return m_modelTimes; }
  kv_BattleEventFactory& BattleEventProc() const { return *m_battleEvents; }
  fsm_IEntity& asFsmEntity() final { return *this; }

  bool IsAlive() const override { return VitalTag() == kv_VitalType::CREATE; }
  int GetDefType() const { return m_defType; }  // a DefenceType: what a hit on it sounds like
  void SetDefType(int material) { m_defType = material; }
  int CharActCid() const { return m_charActCid; }  // its voice: see qd_ActHelper
  void setCharActCid(int cid) { m_charActCid = cid; }
  bool isWeaponLoad() const { return m_isWeaponLoad; }
  void SetWeaponLoad(bool load) override { m_isWeaponLoad = load; }

  kv_Territory territory() const final { return m_territory; }
  void setCollisionRadius(std::uint32_t radius) override;

  // Wears what its class, its stats and its items say, and nothing else. To be called whenever one of them has changed.
  virtual void dress();
  virtual void ReLoadBaseModel();  // class, face, hair and voice, as its stats name them

  // --- Fighting ---

  // Aims the new animation's lunge at the lock-on target, when that is visible.
  void SetCurStateType(int stateType, std::uint32_t animationType, const kv_StateAniSetInfo* info = nullptr) override;

  std::uint32_t GetLockOnTarget() const override { return m_lockOnTarget; }
  kv_ActorEntity* GetLockOnTargetObject() const override;
  virtual void SetLockOnTarget(std::uint32_t targetId);  // raises CHANGE_SELECTION, also for the same one

  bool IsInCombat() const override { return m_isInCombat; }
  virtual void BeginBattle() { m_isInCombat = true; }
  virtual void EndBattle() { m_isInCombat = false; }
  bool isCasting() const override;

  bool IsEnableUseSkill(int) const override { return false; }
  bool CheckEnemy(const kv_ICoreActor&) const override { return false; }
  bool IsPreemptiveDash(int) const override { return false; }
  bool IsExistStateEffectGroup(int) const override { return false; }
  bool IsExistStateEffect(int) const override { return false; }
  // Those whom its skill's effects reach. False: it has no skills.
  virtual bool ForEachAffectTarget(const std::function<void(kv_ActorEntity&)>&) { return false; }

  virtual void PlayHitSoundByMaterial(bool hit, bool critical);

  // --- The server's notices ---

  virtual void OnStop();  // on the nearest whole point
  virtual void OnMove(const kv_Vector3D& /*target*/, double /*speed*/ = -1, std::uint32_t /*lockOnTargetId*/ = 0,
                      bool /*syncToRemote*/ = false, const kv_Point* /*serverPos*/ = nullptr) {}
  virtual void OnAttack(std::uint32_t /*targetId*/, const CPacket_ATTACK_BEGIN_NOTIFY&) {}
  virtual void OnEndAttack() {}
  virtual void OnCancelAttack() {}
  virtual void OnDamageFrom(int /*damage*/, std::uint32_t /*attackerId*/, int /*reason*/) {}  // as each blow lands
  virtual void OnDie(int /*actionKey*/, std::uint32_t /*attackerId*/, bool /*byOwnSkill*/) {}
  virtual void OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY&) {}
  virtual void OnEndSkill(const CPacket_SKILL_END_NOTIFY&) {}
  virtual void OnCancelSkill(int /*skillCid*/, int /*actionKey*/, int /*reason*/) {}
  virtual void OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY&) {}
  virtual void OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY&) {}
  virtual void OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY&) {}
  virtual void OnStateEffect(const CPacket_STATE_EFFECT&) {}
  virtual void onChangedHP_StateEffect(int /*effectCid*/) {}
  virtual void OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY&) {}

 protected:
  ~kv_ActorEntity() override;

  virtual kv_Parameter CreateStats() { return emptyStats(EType()); }  // kinds fill them: see qd_StatusHelper
  virtual std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus();
  virtual void MakeTerritoryFactor() { m_territory = kv_Territory::of(CollisionRadius()); }

  void LoadedCall() override;
  void keepModelTimes(int category);  // those of the model that it has now

  // What dress() puts on. Whatever the tables lack is left out.
  virtual void onDress();
  virtual void onLoadClassRes();
  virtual void onLoadEquipItemRes();  // the class's weapon, then its own items
  void wearItems();
  const kv_ClassInfoType* classRow() const;
  const kv_ClassResourceInfoType* classResource() const;  // for its gender

  void InUpdate(double elapsed) override;
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void ApplyAmbientColor() override;

 private:
  const std::string m_name;
  kv_Parameter m_stats{0};
  std::unique_ptr<kv_EquipItemStatus> m_equipStatus;
  kv_ModelTimeContainer m_modelTimes{*this};
  const kv_Ref<kv_BattleEventFactory> m_battleEvents;
  kv_Territory m_territory;
  std::uint32_t m_lockOnTarget = 0;
  int m_defType = 0, m_charActCid = 0;
  bool m_isInCombat = false, m_isWeaponLoad = true;
};
