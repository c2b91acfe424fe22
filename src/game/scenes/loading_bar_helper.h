#pragma once

#include "engine/core_engine.h"

// Loading screens and the small indicator over a running game, which has no picture yet.
namespace qd_LoadingBarHelper {

inline void EndLoading() {}
inline void StartSemiLoading() { kv_EngineINST->OnLock_Input(); }
inline void EndSemiLoading() { kv_EngineINST->OnUnLock_Input(); }

}  // namespace qd_LoadingBarHelper
