#pragma once

#include "world/actors/model_time_container.h"
#include "world/actors/stat_slots.h"

class vs_ActorEntity;

// The value through the stages A and B of the four modifiers that begin at that slot: an X_A_CONSTANT.
double vs_Staged(const kv_Parameter& stats, int firstSlot, double value);

// An actor's values before any modifier, in the units of their slots.
struct vs_BaseStats {
  double maxHp = 0, attack = 0, defence = 0, criticalRate = 0, criticalValue = 0, hitRate = 0, evadeRate = 0;
  double normalSpeed = 0, combatSpeed = 0;  // on top of the model's
};

// An actor's stats. A final value is its base through the stages of its modifier slots; each kind of actor says in
// status_kinds.h where its base comes from.
class kv_StatusBase : public kv_Parameter {
 public:
  kv_StatusBase(const vs_ActorEntity& owner, int slots) : kv_Parameter(slots), m_owner(owner) {}
  virtual ~kv_StatusBase() = default;

  void recompute();  // after a modifier or the model has changed; cuts the hit points to a lowered maximum

  int modelCategory() const { return m_modelCategory; }  // a kv_EModelTimeCategory

 protected:
  const vs_ActorEntity& m_owner;
  vs_BaseStats m_base;
  int m_modelCategory = kv_EModelTimeCategory::E_NORMAL;

 private:
  void recomputeFromModel();
  void setFinal(int slot, int firstModifier, double base, double least = 0);
};
