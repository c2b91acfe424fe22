/*
 * Shows the explanation panel of a guide step and guides its cursor through hidden, ready and
 * pushed. Begin fills and places the panel before activating it; Update then keeps it lit and asks
 * for a tap once the step is completed. When a tap was asked for, closing waits for the push
 * animation, with a time limit in Update as the second way out.
 */
#include "game/story/guides/commands/layout.h"

#include "base/time/time_helper.h"
#include "effect/effect_mgr.h"
#include "game/story/guides/commands/placement.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/information_layout_screen.h"
#include "game/story/information_manager.h"
#include "ui/ui_mgr.h"

using Layout = kv_InformationCmd_InfoLayout;
using Panel = InformationLayout_UI;
using State = kv_EInformationCmdState;

Panel* Layout::panel() { return kv_OpenScreen<Panel>(UIFileCID::InformationLayout); }

bool Layout::Begin() {
  Panel* const screen = m_settings ? kv_WakeScreen<Panel>(UIFileCID::InformationLayout) : nullptr;
  if (!screen) return false;
  kv_InformationCmdOf::Begin();
  screen->SetLayout(*m_settings);
  screen->SetCursorState(Panel::E_CURSOR_HIDE);
  // The command can begin again, so the request of an earlier run is cleared; otherwise askForTap
  // would return early and leave the cursor hidden.
  m_asksForTap = false;
  placeInView(*screen, *m_settings);
  kv_UIMgr::INST->ckey_active(UIFileCID::InformationLayout);
  lightUp();
  SetCmdState(State::SHOWN);
  return true;
}

void Layout::End() {
  // The id is reset as it is handed over, so a later End does not stop the same effect again.
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(std::exchange(m_light, 0));
  if (panel()) kv_UIMgr::INST->ckey_deActive(UIFileCID::InformationLayout);
  kv_InformationCmdOf::End();
}

// A change of place ends all effects, but not the panel.
void Layout::lightUp() {
  Panel* const screen = panel();
  // Update calls this each time, so an effect that has gone is replaced while a living one is not
  // doubled.
  if (screen && !kv_EffectMgr::INST->IsExist(m_light)) m_light = kv_InformationCmd_ScreenBlackSwitch::lightUp(*screen);
}

void Layout::askForTap() {
  Panel* const screen = panel();
  if (m_asksForTap || !screen || !kv_InformationManager::isWaitingForTouch()) return;
  m_asksForTap = true;
  screen->SetCursorState(Panel::E_CURSOR_READY);
}

void Layout::OnReadyToClose() {
  // Without a request there is no push to wait for, and the base class closes the step.
  if (!m_asksForTap) return kv_InformationCmdOf::OnReadyToClose();
  m_pushedAt = qd_TimeHelper::GetRealTickCount();
  if (Panel* const screen = panel())
    screen->SetCursorState(Panel::E_CURSOR_PUSH, {this, [this] {
                                                    // The time limit may have moved the state on before
                                                    // the animation reports, so only a step still
                                                    // closing is advanced.
                                                    if (GetCmdState() == State::CLOSING)
                                                      SetCmdState(State::READY_TO_CLOSE);
                                                  }});
}

// The push stands still with the game's clock, and does not end when the panel has been closed.
int Layout::Update(double) {
  lightUp();
  if (GetCmdState() == State::COMPLETED) askForTap();
  constexpr std::int64_t LONGEST_PUSH_MS = 500;
  // Pushed at 10000, the wait is over from 10500 on. The result counts only while closing, so an
  // older m_pushedAt does no harm in other states.
  const bool isOver = qd_TimeHelper::GetRealTickCount() - m_pushedAt >= LONGEST_PUSH_MS;
  if (GetCmdState() == State::CLOSING && (isOver || !panel())) SetCmdState(State::READY_TO_CLOSE);
  return GetCmdState();
}
