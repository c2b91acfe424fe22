#pragma once

#include "vserver/ai/reflexes.h"

class vs_User;

namespace qdvs_CoreAIHelper {

// Hands a copy to the brain of each living fellow of that user.
inline void BroadCasting_ReflexMemory(const vs_IReflex&, const vs_User&) {}

}  // namespace qdvs_CoreAIHelper
