#include "game/story/information_manager.h"

#include "game/story/information_layout_screen.h"
#include "ui/ui_mgr.h"

bool kv_InformationManager::isTalking() {
  const auto* const layout = kv_OpenScreen<InformationLayout_UI>(UIFileCID::InformationLayout);
  return layout && layout->IsTalkLayout();
}
