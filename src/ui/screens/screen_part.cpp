#include "ui/screens/screen_part.h"

#include "ui/ui_mgr.h"

kv_ScreenPart::kv_ScreenPart(kv_CoreLayerUI& screen) : m_screen(&screen), m_id(screen.GetID()) {
  if (kv_UIMgr::INST)
    kv_UIMgr::INST->addEventListener<&kv_ScreenPart::onLayerLeft>(kv_UIMgrEvent::DEACTIVATE_COMPLETE, this);
}

bool kv_ScreenPart::isLeaving() const { return kv_UIMgr::INST && kv_UIMgr::INST->isLeaving(m_id); }

void kv_ScreenPart::onLayerLeft(std::uint32_t id) {
  if (id == m_id) onClosed();
}

void kv_RequestLock::begin() {
  m_isHeld = true;
  if (const auto locked = screen()) locked->inputchildren = false;
}

void kv_RequestLock::end() {
  if (!std::exchange(m_isHeld, false)) return;
  if (const auto locked = screen()) locked->inputchildren = true;
}
