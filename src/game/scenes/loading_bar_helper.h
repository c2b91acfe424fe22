#pragma once

#include "base/event_helper.h"
#include "engine/core_engine.h"

// Loading screens and the small indicator over a running game, which have no pictures yet.
namespace qd_LoadingBarHelper {

inline void init() {}
inline void StartLoading(kv_Call<> loaded_event, kv_Call<> /*leaving_event*/, bool /*immediately*/,
                         int /*targetMissionCID*/ = 0, bool /*tooltip*/ = true) {
  qd_EventHelper::DispatchEvent(0, std::move(loaded_event));
}
inline void EndLoading() {}
inline bool NowLoading() { return false; }
inline void StartSemiLoading() { kv_EngineINST->OnLock_Input(); }
inline void EndSemiLoading() { kv_EngineINST->OnUnLock_Input(); }

inline void reset() {}  // as before init()

}  // namespace qd_LoadingBarHelper
