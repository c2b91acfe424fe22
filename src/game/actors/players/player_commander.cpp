/*
 * Keeps one order for the player and runs it frame by frame until it ends.
 */
#include "game/actors/players/player_commander.h"

#include "world/actors/actor_entity.h"

void PlayerCommander::dispose() {
  m_owner = nullptr;
  Clear();
}

bool PlayerCommander::Reserve(kv_Ref<PlayerCmd_Core> command) {
  if (!command || !m_owner || !m_owner->IsAlive()) return false;
  m_current = std::move(command);
  return true;
}

void PlayerCommander::Execute() {
  if (!m_current) return;
  // These references keep both alive while the command runs.
  const kv_Ref<kv_ActorEntity> owner = m_owner;
  const kv_Ref<PlayerCmd_Core> command = m_current;
  const bool goesOn = owner->IsAlive() && command->Execute(*owner);
  // An order reserved during the run must survive, so only the one that ran is cleared.
  if (!goesOn && m_current == command) Clear();
}
