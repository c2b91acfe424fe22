/*
 * Keeps the id of the last effect played for each pair of owner and signal, and stops that one
 * before it plays the next.
 */
#include "effect/signal_safety.h"

#include "effect/effect_mgr.h"
#include "effect/effect_owner.h"

kv_SignalSafety::~kv_SignalSafety() {
  if (INST == this) INST = nullptr;
}

void kv_SignalSafety::PlayFromKeySafety(std::uint32_t ownerKey, std::uint32_t signalKey, kv_EffectOwner* owner,
                                        int effectKey, int depthType, kv_EffectPlay how) {
  if (ownerKey == 0) return;
  const kv_Ref<kv_EffectOwner> held = owner;  // the last effect's callback may let go of it
  const Pair pair{ownerKey, signalKey};
  // The entry leaves the map before Stop runs, so a callback that changes the map cannot
  // invalidate it.
  if (const auto last = m_effects.extract(pair)) kv_EffectMgr::INST->Stop(last.mapped());
  const int id = kv_EffectMgr::INST->PlayFromKey(owner, effectKey, depthType, std::move(how));
  if (id != kv_EffectMgr::REFUSED) m_effects[pair] = id;
}

void kv_SignalSafety::forget(std::uint32_t ownerKey) {
  // Pairs sort by owner first, so signals 0 to UINT32_MAX span all entries of this owner and no
  // others.
  m_effects.erase(m_effects.lower_bound(Pair{ownerKey, 0}), m_effects.upper_bound(Pair{ownerKey, UINT32_MAX}));
}
