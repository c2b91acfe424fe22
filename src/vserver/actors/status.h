#pragma once

#include "world/actors/stat_slots.h"

class vs_ActorEntity;

// An actor's stats. A final value is its base through the stages A and B of its modifier slots.
class kv_StatusBase : public kv_Parameter {
 public:
  kv_StatusBase(vs_ActorEntity& owner, int slots) : kv_Parameter(slots), m_owner(owner) {}
  virtual ~kv_StatusBase() = default;

  virtual void recompute() {}  // after a modifier has changed; cuts the hit points to a lowered maximum

 protected:
  vs_ActorEntity& m_owner;
};
