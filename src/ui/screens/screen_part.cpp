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

// The question that leads to a request may outlive its screen, which has nothing to lock then.
void kv_RequestLock::begin() {
  const auto locked = screen();
  if (!locked || !locked->IsActivated()) return;
  if (!isHeld()) m_hold = kv_InputHold(*locked);
  m_request.begin();
}

bool kv_RequestLock::end() {
  const bool isAwaited = m_request.end();
  if (!isHeld()) m_hold.release();
  return isAwaited;
}

void kv_RequestLock::onClosed() {
  m_request.clear();
  m_hold.release();
}
