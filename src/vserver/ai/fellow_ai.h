#pragma once

#include "vserver/actors/fellow.h"
#include "vserver/ai/core_ai.h"

// A brain that keeps its fellow near its user, and sees the targets of its party.
class vs_FellowAI final : public vs_CoreAI {
 public:
  vs_FellowAI(vs_Fellow& owner, int parentGroup, int selfGroup, const kv_FellowNPCInfoType*)
      : vs_CoreAI(&owner, parentGroup, selfGroup) {}
};
