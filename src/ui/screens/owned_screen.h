#pragma once

#include <utility>

#include "ui/ui_mgr.h"

// Ends a screen or popup that another object has made for itself, in that one's dispose().
template <class Screen>
void kv_DestroyOwned(kv_Ref<Screen>& owned) {
  if (const auto gone = std::exchange(owned, nullptr); gone && kv_UIMgr::INST) kv_UIMgr::INST->Destroy(gone.get());
}
