/*
 * Runs one quiet timer for two ends: BeginCombat resets it, in combat it ends the fight, and out
 * of combat it paces recovery.
 */
#include "vserver/actors/combat_status.h"

#include "vserver/actors/actor_entity.h"
#include "vserver/actors/tuning.h"
#include "vserver/network/notices.h"

void vs_CombatStatus::BeginCombat(int, bool) {
  if (!m_owner.IsAlive()) return;
  m_quietSeconds = 0;
  // The exchange yields the former state, so the notice goes out at the change and not at each
  // blow.
  if (!std::exchange(m_isInCombat, true)) qdvs_NetworkHelper::BroadCastActorIndicate(m_owner);
}

void vs_CombatStatus::EndCombat() {
  if (!std::exchange(m_isInCombat, false)) return;
  m_quietSeconds = 0;
  qdvs_NetworkHelper::BroadCastActorIndicate(m_owner);
}

void vs_CombatStatus::OnExpired(double elapsed) {
  if (!m_owner.IsAlive()) return;
  m_quietSeconds += elapsed;
  if (m_isInCombat) {
    if (m_quietSeconds >= vs_Tuning::COMBAT_SECONDS) EndCombat();
  } else if (m_quietSeconds >= vs_Tuning::RECOVERY_SECONDS) {
    m_quietSeconds = 0;
    if (m_owner.Recovery()) qdvs_NetworkHelper::BroadCastActorRecovery(m_owner);
  }
}
