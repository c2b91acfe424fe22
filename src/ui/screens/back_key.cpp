/*
 * Builds a breaking back key whose action looks up the manager only when it runs.
 */
#include "ui/screens/back_key.h"

#include "ui/ui_mgr.h"

kv_BackKey BackKeyHelper::BackKeyBreakDeActive(std::uint32_t uid) {
  return BackKeyBreakFunction([uid] {
    if (kv_UIMgr::INST) kv_UIMgr::INST->DeActive(uid);
  });
}
