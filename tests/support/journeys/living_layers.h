#pragma once

#include "ui/ui_mgr.h"

// How many layers the UI manager holds, open or not. Their ids count up, so it asks for each that was ever given out.
inline int livingLayers() {
  const std::uint32_t next = kv_UIMgr::NextUILayerID();
  int count = 0;
  for (std::uint32_t id = 1; id < next; ++id)
    for (std::uint32_t group = 0; group < UILayerGroup::MAX; ++group)
      count += kv_UIMgr::INST->IsExistInst(group << 24 | id);
  return count;
}
