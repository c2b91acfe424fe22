#pragma once

#include <optional>

#include "world/actors/stat_slots.h"
#include "world/actors/territory.h"
#include "world/entities/entity.h"

class fsm_IEntity;
class kv_ModelTimeContainer;
struct kv_ModelTimeData;

// Skills that follow each other closely.
struct kv_SkillChain {
  bool isRunning = false;
  int count = 0;
};

// An entity that fights, as rules, AI and states see it: the client's actors and those of the virtual server alike. It
// needs no model and no scene, and answers itself what both have in common. An entity class that meets it derives from
// kv_IEntity virtually.
class kv_ICoreActor : public virtual kv_IEntity {
 public:
  static constexpr int USUAL_ATTACK_RUNTIME = 1000;  // ms, where the model does not say

  using kv_IEntity::asActor;
  kv_ICoreActor* asActor() final { return this; }
  // No base, so that states can cast their entity statically.
  virtual fsm_IEntity& asFsmEntity() = 0;

  virtual std::uint32_t GetLockOnTarget() const = 0;         // 0: none
  virtual kv_ICoreActor* GetLockOnTargetObject() const = 0;  // null also when that is gone, or no actor
  virtual bool IsInCombat() const = 0;
  virtual bool isCasting() const = 0;  // or launching a skill; the two families number their states differently
  virtual std::optional<kv_SkillChain> skillChain() const { return std::nullopt; }  // none: the mission model knows

  // The given one when it is valid, else its own when that is, else 0.
  virtual int GetElemental(int element = 0) const;
  virtual int GetAttackType(int type = 0) const;
  virtual int GetDefenceType(int type = 0) const;
  static bool IsValidElemental(int element);
  static bool IsValidAttackType(int type);
  static bool IsValidDefenceType(int type);

  virtual bool IsEnableUseSkill(int skillCid) const = 0;
  virtual bool CheckEnemy(const kv_ICoreActor& other) const = 0;
  virtual bool IsPreemptiveDash(int skillCid) const = 0;
  virtual bool IsExistStateEffectGroup(int groupCid) const = 0;
  virtual bool IsExistStateEffect(int effectCid) const = 0;

  virtual kv_Territory territory() const = 0;
  int GetLogicalTerritoryHalfWidth() const { return territory().halfSide; }
  int GetLogicalTerritoryHalfHeight() const { return territory().halfSide; }
  int GetVisualTerritoryHalfWidth() const { return territory().halfSide; }
  int GetVisualTerritoryHalfHeight() const { return territory().visualHalfHeight; }

  virtual kv_ModelTimeContainer& ModelTimeContainer() = 0;
  const kv_ModelTimeContainer& ModelTimeContainer() const {
    return const_cast<kv_ICoreActor*>(this)->ModelTimeContainer();
  }
  virtual int GetModelTimeCategory() const;                            // a kv_EModelTimeCategory
  const kv_ModelTimeData* GetCurrentAtkTimeData(bool critical) const;  // in that category, or null

 protected:
  ~kv_ICoreActor() = default;

  static kv_Parameter emptyStats(int entityType);  // as long as that type needs them
  // From its own model's time records. Without a record the critical attack takes as long as the normal one.
  void fillAttackRunTimes();
};
