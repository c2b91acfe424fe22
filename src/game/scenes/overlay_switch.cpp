/*
 * Carries out a switch in two steps. turn() sets the input hold and queues one late call, which
 * runs the refresh; that in turn picks show(), showOnTop() or hide(). These three end a running
 * animation first, so that they go by whether the screen is still activated, not by a move half
 * done.
 */
#include "game/scenes/overlay_switch.h"

#include "base/events/event_helper.h"
#include "ui/animation/animator.h"
#include "ui/ui_mgr.h"

namespace {

// A screen that was leaving has left afterwards. Says whether it still shows.
bool stopAnimation(kv_CoreLayerUI& screen) {
  if (const kv_Ref animator = screen.animator()) animator->StopAnimation(true);
  return kv_UIMgr::INST->IsExistActivated(screen.GetID());
}

// Else one that was stopped while it came in would stay half faded.
void showLastFrame(const kv_CoreLayerUI& screen) {
  kv_Animator* const animator = screen.animator();
  if (animator && animator->BoundAnimation()) animator->GoToFrameStop(animator->BoundAnimation()->Duration);
}

}  // namespace

void OverlaySwitch::attach(kv_CoreLayerUI& screen) { m_screen = &screen; }

void OverlaySwitch::turn(bool on) {
  const auto screen = m_screen.lock();
  if (!screen) return;
  m_hold = on ? kv_InputHold() : kv_InputHold(*screen, kv_InputHold::WHOLE);
  if (std::exchange(m_isRefreshDue, true)) return;
  // The flag falls before the refresh runs, so a turn() made inside it queues another call.
  qd_EventHelper::DispatchEvent(0, {&m_owner, [this] { m_isRefreshDue = false, m_refresh(); }});
}

void OverlaySwitch::show() {
  const auto screen = m_screen.lock();
  if (!screen) return;
  if (stopAnimation(*screen)) showLastFrame(*screen);
  else kv_UIMgr::INST->Active(screen->GetID());
}

void OverlaySwitch::showOnTop() {
  const auto screen = m_screen.lock();
  if (!screen || !stopAnimation(*screen)) return show();
  // hide() and show() activate the screen anew; it was visible before, so its entry animation is
  // skipped.
  hide();
  show();
  stopAnimation(*screen);
  showLastFrame(*screen);
}

void OverlaySwitch::hide() {
  if (const auto screen = m_screen.lock(); screen && stopAnimation(*screen)) kv_UIMgr::INST->DeActive(screen->GetID());
}
