/*
 * Computes an actor's final stats from its base values, its modifier slots and the timings of its
 * model. Each run starts again from the base, so repeating it doesn't pile up modifiers.
 */
#include "vserver/actors/status.h"

#include <algorithm>
#include <climits>

#include "vserver/actors/actor_entity.h"
#include "vserver/actors/tuning.h"

using Stat = kv_EStatsBasic;

// Each stage takes a constant and, in the slot after it, a rate in ten-thousandths. With a
// constant of 50 and a rate of 1000, 1000 becomes 1150. A rate of 2000 in stage B then makes 1380,
// so it also raises the constant of stage A.
double vs_Staged(const kv_Parameter& stats, int firstSlot, double value) {
  for (const int constant : {firstSlot, firstSlot + 2})
    value = value + value * stats.GetFloat(constant + 1) * 0.0001 + stats.GetFloat(constant);
  return value;
}

void kv_StatusBase::recompute() {
  // The maximum comes first because the hit points are cut to it. It stays at 1 or more, however
  // strong the modifiers against it.
  setFinal(Stat::MAXHP, Stat::MAXHP_A_CONSTANT, m_base.maxHp, 1);
  Set(Stat::MAXHP, std::floor(Get(Stat::MAXHP)));
  Set(Stat::HP, std::min(GetFloat(Stat::HP), Get(Stat::MAXHP)));
  setFinal(Stat::ATTACK, Stat::ATK_A_CONSTANT, m_base.attack);
  setFinal(Stat::DEFENCE, Stat::DEF_A_CONSTANT, m_base.defence);
  setFinal(Stat::CRITICAL_RATE, Stat::CRITICALRATE_A_CONSTANT, m_base.criticalRate);
  setFinal(Stat::CRITICAL_VALUE, Stat::CRITICALVALUE_A_CONSTANT, m_base.criticalValue);
  setFinal(Stat::EVADE_RATE, Stat::EVADE_A_CONSTANT, m_base.evadeRate);
  Set(Stat::HIT_RATE, m_base.hitRate);
  recomputeFromModel();
}

void kv_StatusBase::recomputeFromModel() {
  const auto record = [this](int type, int key) {
    return m_owner.ModelTimeContainer().GetTimeData(m_modelCategory, type, key);
  };
  const kv_ModelTimeData* const walk = record(ModelStateType::Move, 0);
  // A model without a usable walking record gets the usual speed. Both final speeds share the same
  // modifiers.
  const double speed = walk && walk->moveSpeed > 0 ? walk->moveSpeed : vs_Tuning::USUAL_MODEL_SPEED;
  setFinal(Stat::NORMAL_MOVE_SPEED, Stat::MOVESPD_A_CONSTANT, speed + m_base.normalSpeed);
  setFinal(Stat::COMBAT_MOVE_SPEED, Stat::MOVESPD_A_CONSTANT, speed + m_base.combatSpeed);

  const kv_ModelTimeData* const normal = record(ModelStateType::Attack, 0);
  const kv_ModelTimeData* const critical = record(ModelStateType::Attack, 1);
  const int normalMs = normal ? normal->duration : kv_ICoreActor::USUAL_ATTACK_RUNTIME;
  setFinal(Stat::NORMAL_ATTACK_RUNTIME, Stat::ATTACK_RUNTIME_A_CONSTANT, normalMs, vs_Tuning::SHORTEST_ATTACK_MS);
  // Without a record of its own, a critical attack lasts as long as a normal one.
  setFinal(Stat::CRITICAL_ATTACK_RUNTIME, Stat::ATTACK_RUNTIME_A_CONSTANT, critical ? critical->duration : normalMs,
           vs_Tuning::SHORTEST_ATTACK_MS);
}

void kv_StatusBase::setFinal(int slot, int firstModifier, double base, double least) {
  // The value is made finite first, as std::clamp would let NaN through. The upper bound lets it
  // be read as an int.
  Set(slot, std::clamp(kv_FiniteOrZero(vs_Staged(*this, firstModifier, base)), least, double(INT_MAX)));
}
