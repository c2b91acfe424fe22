/*
 * Adds up points per attacker in a fixed set of pooled entries and picks a target from them. After
 * dispose() has returned the entries, add() does nothing and mostHated() finds nobody.
 */
#include "vserver/ai/aggro.h"

#include <algorithm>

#include "base/lists/object_pool.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/ai/core_ai_helper.h"
#include "vserver/entities/entity_factory.h"

kv_Ref<vs_AggressiveData> vs_AggressiveData::fromPool(std::uint32_t host) {
  auto entry = kv_ObjectPool<vs_AggressiveData>::INST().fromPool();
  entry->Initialize(host);
  return entry;
}

void vs_AggressiveData::toPool(kv_Ref<vs_AggressiveData> entry) {
  kv_ObjectPool<vs_AggressiveData>::INST().toPool(std::move(entry));
}

void vs_AggressiveData::dispose() {
  Clear();
  kv_IBase::dispose();
}

vs_Aggro::vs_Aggro() : m_entries(MAX_ATTACKERS) {
  for (auto& entry : m_entries) entry = vs_AggressiveData::fromPool(0);
}

void vs_Aggro::dispose() {
  for (auto& entry : m_entries) vs_AggressiveData::toPool(std::move(entry));
  m_entries.clear();
}

void vs_Aggro::add(std::uint32_t attackerUid, double points) {
  if (attackerUid != 0 && !m_entries.empty()) entryFor(attackerUid).AggroRate += points;
}

vs_AggressiveData& vs_Aggro::entryFor(std::uint32_t attackerUid) {
  for (const auto& entry : m_entries)
    if (entry->Host() == attackerUid) return *entry;

  // False sorts before true, so entries whose host is gone or dead are reused first, and only then
  // the living one with the fewest points: a dead host with 500 goes before a living one with 10.
  vs_AggressiveData& spare = **std::ranges::min_element(m_entries, {}, [](const auto& entry) {
    const vs_ActorEntity* const host = vs_FindActor(entry->Host());
    return std::pair(host && host->IsAlive(), entry->AggroRate);
  });
  // Initialize() sets only the host; without Clear() the newcomer would inherit the old points.
  spare.Clear();
  spare.Initialize(attackerUid);
  return spare;
}

void vs_Aggro::clear() {
  for (const auto& entry : m_entries) entry->Clear();
}

vs_ActorEntity* vs_Aggro::mostHated(const vs_ActorEntity& owner) const {
  vs_ActorEntity* found = nullptr;
  double most = 0;
  for (const auto& entry : m_entries) {
    // On a tie the earlier entry stays.
    if (entry->Host() == 0 || (found && entry->AggroRate <= most)) continue;
    if (vs_ActorEntity* const host = vs_FindActor(entry->Host()); qdvs_CoreAIHelper::mayAttack(owner, host))
      found = host, most = entry->AggroRate;
  }
  return found;
}
