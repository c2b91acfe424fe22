/*
 * Shows one share of a hit on its receiver. ActivateDamageEffect() goes from the number to sound,
 * sparks and flash and stops early where a step does not apply: a heal or a tick gets the number
 * alone, a miss the number and a sound. The helpers derive the number's mask and the choice of
 * sparks from the DamageShow and the two entities.
 */
#include "game/actors/skills/vskill_helper.h"

#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/net_core_entity.h"
#include "world/effect_helper.h"

namespace {

std::uint32_t maskOf(const kv_ActorEntity& receiver, const DamageShow& show) {
  using Bit = kv_EDamageMask;
  // A miss drops the other flags, critical included.
  if (!show.isHit) return damageMask(Bit::BM_MISS);
  const int side = receiver.EType() == EntityType::MONSTER ? Bit::BM_DAMAGE_TO_MOB : Bit::BM_DAMAGE_TO_PC;
  // An amount of 0 still counts as damage. A critical hit of 120 on a monster yields damage, the
  // to-monster side and critical; a heal carries no side.
  std::uint32_t mask = show.amount < 0 ? damageMask(Bit::BM_POSITIVE) : damageMask(Bit::BM_DAMAGE, side);
  if (show.isCritical) mask |= damageMask(Bit::BM_CRITICAL);
  if (show.isCondition) mask |= damageMask(Bit::BM_CONDITION);
  if (show.isPeriodic) mask |= damageMask(Bit::BM_PERIODIC);
  return mask;
}

int categoryOf(const Net_CoreEntity* attacker, const Net_CoreEntity& receiver, const DamageShow& show) {
  constexpr double ARM = 60;  // beyond both bodies
  if (!show.isNormalAttack) return VHittingCategory::Magic;
  // With radii of 30 and 40 the reach is 130: a normal attack from 131 away is Range, from exactly
  // 130 Melee. Without an attacker the distance is unknown and Melee is taken.
  const double reach = attacker ? attacker->CollisionRadius() + receiver.CollisionRadius() + ARM : 0;
  const bool isAfar = attacker && (attacker->CurPos() - receiver.CurPos()).length() > reach;
  return isAfar ? VHittingCategory::Range : VHittingCategory::Melee;
}

void playSparks(Net_CoreEntity& receiver, const Net_CoreEntity* attacker, const DamageShow& show) {
  if (!kv_EffectMgr::INST) return;
  const kv_Matrix3D middle = kv_Matrix3D::translation(0, receiver.PickAABB()->y / 2);
  const auto play = [&](int key, int depth) {
    if (key > 0) kv_EffectMgr::INST->PlayFromKey(&receiver, key, depth, {.matrix = &middle});
  };
  play(show.isCritical ? kv_VcommonEffectTable::CRITICAL_HIT_EFFECT : kv_VcommonEffectTable::HIT_EFFECT,
       DepthType::front);

  // The hit's own element goes first, then the attacker's, then 0. If the table has no row for it,
  // the common spark above is all that shows.
  const int element = show.element != 0 ? show.element : attacker ? attacker->GetElemental() : 0;
  const kv_VelementalHitInfoType* const row = kv_VelementalHitTable::INST().Get(element);
  if (!row) return;
  const int category = categoryOf(attacker, receiver, show);
  const int hitKind = show.isCritical ? VHittingType::CriticalHit : VHittingType::NormalHit;
  for (const kv_VElementalHitData& data : row->m_vecElementalHitData) {
    if (data.m_eVHittingCategory != category) continue;
    for (const kv_VElementalHitRes& shown : data.m_vecElementalHitRes)
      if (shown.m_eVeffType == hitKind)
        play(shown.m_nResourceKey, shown.m_eDepthType == DepthType::back ? DepthType::back : DepthType::front);
  }
}

}  // namespace

void qd_VSkillHelper::ActivateDamageEffect(Net_CoreEntity* receiver, Net_CoreEntity* attacker, const DamageShow& show) {
  if (!receiver || !receiver->Visible()) return;
  if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->PlayDamage(*receiver, maskOf(*receiver, show), show.amount);
  if (show.amount < 0 || show.isPeriodic) return;
  receiver->PlayHitSoundByMaterial(show.isHit, show.isCritical);
  if (!show.isHit) return;
  playSparks(*receiver, attacker, show);
  qd_EffectHelper::PlayDamageEffectOne(receiver, attacker ? attacker->ID() : 0, true, show.isCritical, false);
}
