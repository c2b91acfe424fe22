#include "ui/popups/dialog_closer.h"

#include "ui/ui_mgr.h"

bool kv_DialogCloser::isOpen() const {
  const auto window = dialog();
  return window && !window->IsGone() && !window->IsClosed() && !kv_UIMgr::INST->isLeaving(window->GetID());
}
