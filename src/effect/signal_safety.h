#pragma once

#include <cstdint>
#include <map>

#include "effect/effect_play.h"

class kv_EffectOwner;

// A signal of a looping animation may fire again while its last effect still plays. Played through here, that one is
// stopped first: a pair of owner and signal has one effect at most.
class kv_SignalSafety final : public kv_IBase {
 public:
  static inline kv_SignalSafety* INST = nullptr;
  kv_SignalSafety() { INST = this; }
  void dispose() override { DestoryForce(), kv_IBase::dispose(); }

  // From `owner` on as kv_EffectMgr::PlayFromKey. Owner key 0 plays nothing and calls nobody.
  void PlayFromKeySafety(std::uint32_t ownerKey, std::uint32_t signalKey, kv_EffectOwner* owner, int effectKey,
                         int depthType, kv_EffectPlay how = {});

  // Both forget, and stop nothing.
  void DestoryForce() { m_effects.clear(); }
  void forget(std::uint32_t ownerKey);
  int Length() const { return int(m_effects.size()); }

 private:
  ~kv_SignalSafety() override;

  using Pair = std::pair<std::uint32_t, std::uint32_t>;
  std::map<Pair, int, std::less<>, kv_Blocks::Allocator<std::pair<const Pair, int>>> m_effects;
};
