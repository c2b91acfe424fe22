/*
 * Answers what follows from an actor's stats and model times alone, whichever class implements
 * Stats() and ModelTimeContainer(). It picks valid types, finds the attack's time record, sizes
 * empty stats and fills in the attack run times.
 */
#include "world/actors/core_actor.h"

#include "data/enums/game_words.h"
#include "world/actors/model_time_container.h"

namespace {

// None of the three checks accepts 0, so the getters' default argument always leads to the actor's
// own stat.
int firstValid(bool (*isValid)(int), int given, const kv_Parameter& stats, int slot) {
  if (isValid(given)) return given;
  return isValid(stats.GetInt(slot)) ? stats.GetInt(slot) : 0;
}

}  // namespace

bool kv_ICoreActor::IsValidElemental(int element) { return 0 < element && element < ElementalType::MAX; }
bool kv_ICoreActor::IsValidAttackType(int type) { return 0 < type && type < AttackType::MAX; }
bool kv_ICoreActor::IsValidDefenceType(int type) { return 0 < type && type < DefenceType::MAX; }

int kv_ICoreActor::GetElemental(int element) const {
  return firstValid(IsValidElemental, element, Stats(), kv_EStatsBasic::BASIC_ELEMENTAL);
}

int kv_ICoreActor::GetAttackType(int type) const {
  return firstValid(IsValidAttackType, type, Stats(), kv_EStatsBasic::BASIC_ATTACK_TYPE);
}

int kv_ICoreActor::GetDefenceType(int type) const {
  return firstValid(IsValidDefenceType, type, Stats(), kv_EStatsBasic::BASIC_DEFENCE_TYPE);
}

// An override that answers another category redirects GetCurrentAtkTimeData(), but not
// fillAttackRunTimes(), which asks for E_NORMAL by name.
int kv_ICoreActor::GetModelTimeCategory() const { return kv_EModelTimeCategory::E_NORMAL; }

const kv_ModelTimeData* kv_ICoreActor::GetCurrentAtkTimeData(bool critical) const {
  // State key 0 is the normal attack and 1 the critical one, as in fillAttackRunTimes().
  return ModelTimeContainer().GetCurrentTimeData(ModelStateType::Attack, critical ? 1 : 0);
}

// The named types get 136 slots and others 109, so user, fellow and monster slots may be touched
// only in stats made for such a type.
kv_Parameter kv_ICoreActor::emptyStats(int entityType) {
  switch (entityType) {
    case EntityType::USER:
    case EntityType::TOTEM:
      return kv_Parameter(kv_EStatsUser::MAX);
    case EntityType::MONSTER:
      return kv_Parameter(kv_EStatsMonster::MAX);
    case EntityType::FELLOW:
      return kv_Parameter(kv_EStatsFellow::MAX);
    default:
      return kv_Parameter(kv_EStatsBasic::MAX);
  }
}

void kv_ICoreActor::fillAttackRunTimes() {
  const auto duration = [this](int stateKey, int otherwise) {
    const auto* data =
        ModelTimeContainer().GetTimeData(kv_EModelTimeCategory::E_NORMAL, ModelStateType::Attack, stateKey);
    return data ? data->duration : otherwise;
  };
  // With a normal record of 800 and no critical one, both slots become 800; with neither, both
  // become 1000.
  const int normal = duration(0, USUAL_ATTACK_RUNTIME);
  Stats().Set(kv_EStatsBasic::NORMAL_ATTACK_RUNTIME, normal);
  Stats().Set(kv_EStatsBasic::CRITICAL_ATTACK_RUNTIME, duration(1, normal));
}
