/*
 * Gives an actor neutral combat answers: attacks hit, none is critical and the damage comes to 0,
 * while the two damage hooks leave both sides as they were, whatever they are passed.
 */
#include "vserver/actors/actor_entity.h"

bool vs_ActorEntity::DecideHit(const vs_ActorEntity&, bool) const { return true; }
bool vs_ActorEntity::DecideCritical() const { return false; }
int vs_ActorEntity::CalcAttackDamage(const vs_ActorEntity*, int, int, bool, bool, int, double, double, double, double,
                                     double) const {
  return 0;
}
void vs_ActorEntity::OnDamageTo(int, vs_ActorEntity*, int, int, const kv_EffectParam&, bool) {}
void vs_ActorEntity::OnDamageFrom(int, vs_ActorEntity*, int, int, const kv_EffectParam&, bool) {}
void vs_ActorEntity::Heal(int, int, std::uint32_t, int) {}
void vs_ActorEntity::SetLp(int, int, int, std::uint32_t, int, int) {}
