#pragma once

#include "objects/object.h"
#include "protocol/records/battle_records.h"

// One state effect that lies on an actor.
class vs_StateEffectHandle final : public kv_IBase {
 public:
  bool hasEffect() const { return false; }
  CStateEffectInfo describe(std::int64_t /*now*/) const { return {}; }  // all but the flush flag
  void SetCasterUID(std::uint32_t) {}
  void IncrementalCallIndex() {}
};
