/*
 * Shows one hit on its receiver: first the number, then the sound, the sparks and the damage
 * effect. Each early return cuts off the later stages, so their order decides what a miss, a heal
 * or periodic damage still shows.
 */
#include "game/battle/skills/vskill_helper.h"

#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "game/battle/actors/net_core_entity.h"
#include "game/battle/display/damage_entity_mgr.h"
#include "world/effect_helper.h"

namespace {

std::uint32_t maskOf(const kv_ActorEntity& receiver, const DamageShow& show) {
  using Bit = kv_EDamageMask;
  // A miss carries this bit alone. A critical hit of 120 on a monster gives BM_DAMAGE,
  // BM_DAMAGE_TO_MOB and BM_CRITICAL, while -50 gives BM_POSITIVE without a side.
  if (!show.isHit) return damageMask(Bit::BM_MISS);
  const int side = receiver.EType() == EntityType::MONSTER ? Bit::BM_DAMAGE_TO_MOB : Bit::BM_DAMAGE_TO_PC;
  std::uint32_t mask = show.amount < 0 ? damageMask(Bit::BM_POSITIVE) : damageMask(Bit::BM_DAMAGE, side);
  if (show.isCritical) mask |= damageMask(Bit::BM_CRITICAL);
  if (show.isCondition) mask |= damageMask(Bit::BM_CONDITION);
  if (show.isPeriodic) mask |= damageMask(Bit::BM_PERIODIC);
  return mask;
}

void playSparks(kv_ActorEntity& receiver, bool isCritical) {
  const int key = isCritical ? kv_VcommonEffectTable::CRITICAL_HIT_EFFECT : kv_VcommonEffectTable::HIT_EFFECT;
  const kv_Matrix3D middle = kv_Matrix3D::translation(0, receiver.PickAABB()->y / 2);
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->PlayFromKey(&receiver, key, DepthType::front, &middle);
}

}  // namespace

void qd_VSkillHelper::ActivateDamageEffect(Net_CoreEntity* receiver, Net_CoreEntity* attacker, const DamageShow& show) {
  if (!receiver || !receiver->Visible()) return;
  if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->PlayDamage(*receiver, maskOf(*receiver, show), show.amount);
  // Healing and periodic damage show only their number; a miss goes on to its sound and stops
  // after that.
  if (show.amount < 0 || show.isPeriodic) return;
  receiver->PlayHitSoundByMaterial(show.isHit, show.isCritical);
  if (!show.isHit) return;
  playSparks(*receiver, show.isCritical);
  qd_EffectHelper::PlayDamageEffectOne(receiver, attacker ? attacker->ID() : 0, true, show.isCritical, false);
}
