/*
 * Three commands that change the surroundings while they last: one stops the game's tick, one
 * scrolls the map to a point, one dims up to three screens and holds their input. Each takes
 * effect between Begin and End, and Update renews or corrects it every frame, since scenes, pauses
 * and screens come and go meanwhile. Pause and Disabled report SHOWN at once, Scroll only on
 * arrival.
 */
#include "game/story/guides/commands/switches.h"

#include "base/maths/numbers.h"
#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/places/running/scroll_mover.h"
#include "game/places/step_core_running.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/portrait_manager.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"
#include "world/maps/map.h"

using Disabled = kv_InformationCmd_DisabledUI;
using Pause = kv_InformationCmd_PauseSwitch;
using Scroll = kv_InformationCmd_ScrollMove;
using State = kv_EInformationCmdState;

// --- A pause ---

bool Pause::Begin() {
  kv_InformationCmdOf::Begin();
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);
  SetCmdState(State::SHOWN);
  return true;
}

// A scene of the story goes by the game's clock.
int Pause::Update(double) {
  if (PortraitMgr::isPlaying()) qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
  else qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);
  return GetCmdState();
}

void Pause::End() {
  // End also follows a Begin that failed, and may come to a command that is idle; the tick is
  // given back only by one that has begun.
  if (GetCmdState() != State::IDLE) qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
  kv_InformationCmdOf::End();
}

// --- Another view ---

bool Scroll::Begin() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // Refused before anything is changed: the invoker then calls End, which finds no mover to stop,
  // and counts the command as processed.
  if (!m_settings || !place || !place->World()) return false;
  kv_InformationCmdOf::Begin();
  m_mover = place->ScrollMover();
  m_target = {double(kv_LeadingInt(m_settings->m_Value01)), double(kv_LeadingInt(m_settings->m_Value02)), 0};
  const kv_Rectangle view = place->GetSceneViewPort();
  const kv_Vector3D from = place->World()->ConvScreenToLogic({view.width / 2, view.height / 2});
  // The straight way from the middle of the view to the target, with z left out on both sides;
  // Update compares the distance covered with it.
  m_length = (m_target - kv_Vector3D{from.x, from.y, 0}).length();
  m_lookedAt = qd_TimeHelper::GetRealTickCount();
  place->ScrollMover()->BeginScrollAni(from.x, from.y, m_target.x, m_target.y,
                                       {this, [this] { SetCmdState(State::SHOWN); }});
  return true;
}

void Scroll::End() {
  if (const auto mover = std::exchange(m_mover, {}).lock()) mover->StopScroll();
  kv_InformationCmdOf::End();
}

// The scroll takes game time, and is led here while that stands. In another place there is nowhere to go.
int Scroll::Update(double) {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  // Read in every frame, also while the mover runs by itself. When a pause sets in, only the time
  // since the last frame is added and the view does not jump.
  const double seconds = double(now - std::exchange(m_lookedAt, now)) / 1000;
  if (GetCmdState() != State::BEGUN) return GetCmdState();
  const auto mover = m_mover.lock();
  if (mover && !mover->IsGone() && !qd_TimeHelper::IsPaused()) return GetCmdState();
  // Without a mover the way equals m_length, so the command is done at once. Otherwise, if the
  // speed were 600, a frame of 50 ms would add 30 to the distance.
  const double way = mover ? mover->distance() + seconds * kv_ConstVars::SCENE_SCROLLMOVER_VEL : m_length;
  if (way < m_length) {
    mover->setDistance(way);
  } else {
    if (mover) mover->BeginScroll(m_target.x, m_target.y);
    SetCmdState(State::SHOWN);
  }
  return GetCmdState();
}

// --- Screens out of use ---

bool Disabled::Begin() {
  if (!m_settings) return false;
  // Leftovers of an earlier run go first. The screens themselves are taken out of use by Update.
  restore();
  kv_InformationCmdOf::Begin();
  SetCmdState(State::SHOWN);
  return true;
}

void Disabled::End() {
  restore();
  kv_InformationCmdOf::End();
}

// A screen may open, or be made anew, while it lasts.
int Disabled::Update(double) {
  const std::string* const names[] = {&m_settings->m_Value01, &m_settings->m_Value02, &m_settings->m_Value03};
  for (std::size_t i = 0; i < std::size(names); ++i) disable(UIFileCID::names().value(*names[i]), m_disabled[i]);
  return GetCmdState();
}

void Disabled::disable(int id, Disable& disabled) {
  kv_CoreLayerUI* const screen = id == UIFileCID::None ? nullptr : kv_AwakeScreen<kv_CoreLayerUI>(id);
  if (!screen) return;
  // Another screen under the same id gets a fresh record: the hold on the former one goes with the
  // old value, and dimming is 0 again, so the effect below is started anew.
  if (!disabled.screen.refersTo(screen)) disabled = {screen, kv_InputHold(*screen, kv_InputHold::WHOLE)};
  if (kv_EffectMgr::INST->IsExist(disabled.dimming)) return;  // a change of place ends all effects
  const auto dim = [](kv_IRenderer&, kv_EffectArgs&) {
    kv_ColorStack::Current().concatBrightness(kv_ConstVars::INFORMATION_CMD_DISABLEDUI_BRT);
  };
  disabled.dimming = kv_EffectMgr::INST->PlayProgramable(screen, DepthType::back, true, nullptr, {screen, dim},
                                                         kv_InformationCmd_ScreenBlackSwitch::EFFECT_MS);
}

void Disabled::restore() {
  for (Disable& disabled : m_disabled) {
    // The effect is stopped only while its screen and the manager still exist. The record is
    // emptied in either case, and the input hold goes with it.
    if (disabled.screen.lock() && kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(disabled.dimming);
    disabled = {};
  }
}
