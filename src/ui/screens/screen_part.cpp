#include "ui/screens/screen_part.h"

#include <utility>
#include <vector>

#include "ui/ui_mgr.h"

namespace {

std::vector<kv_Weak<kv_RequestLock>>& heldLocks = *new std::vector<kv_Weak<kv_RequestLock>>;

}  // namespace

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
  locked->inputchildren = false;
  if (!std::exchange(m_isHeld, true)) heldLocks.push_back(this);
}

void kv_RequestLock::end() {
  if (!std::exchange(m_isHeld, false)) return;
  std::erase_if(heldLocks, [this](const auto& lock) { return lock.refersTo(this) || !lock.lock(); });
  if (const auto locked = screen()) locked->inputchildren = true;
}

void kv_RequestLock::endAll() {
  for (const auto& held : std::exchange(heldLocks, {}))
    if (const auto lock = held.lock()) lock->end();
}
