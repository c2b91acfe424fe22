/*
 * Runs a loading screen as a state machine that advances on each frame event of the stage. Start
 * locks the input and begins darkening; once black, the loading callbacks run and the bar waits
 * for the engine and the resources. A requested end then runs the leaving callbacks and clears the
 * screen, after which finish releases the devices and returns to IDLE. The music volume follows
 * the same course, measured against the volume found at the start.
 */
#include "game/scenes/loading/loading_bar.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "engine/core_engine.h"
#include "platform/clock.h"
#include "platform/system/memory.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "sound/sound_manager.h"
#include "ui/ui_mgr.h"

namespace {

constexpr int LONGEST_OVER_POPUP_MS = 15000, INPUT_LOCK_AFTER_MS = 500;

double GetCurBgmVol() {
  return kv_SoundManager::INST ? kv_SoundManager::INST->GetCategoryVolume(kv_SoundManager::BGM) : 1;
}

// Without a named player there is no stored setting to go by, so full volume is used.
double GetConfigVol() {
  const bool hasPlayer = kv_UserDB::exists() && !kv_UserDB::UserStatusModel().UserName().empty();
  return hasPlayer ? kv_SoundManager::StoredVolume(kv_SoundManager::BGM) : 1;
}

void pauseDevices(bool pause) {
  if (kv_InputDevice* const devices = kv_EngineINST->InputDevice()) devices->setPause(pause);
}

}  // namespace

// Callbacks still queued are dropped without being run.
void LoadingBar::dispose() {
  m_loadingEvents.clear(), m_leavingEvents.clear();
  removeFromParent();
  DisplayContainer::dispose();
}

void LoadingBar::reserveLoadingEvent(kv_Call<> callback) {
  if (callback) m_loadingEvents.push_back(std::move(callback));
}

void LoadingBar::reserveLeavingEvent(kv_Call<> callback) {
  if (callback) m_leavingEvents.push_back(std::move(callback));
}

// What is queued meanwhile waits for the next run.
void LoadingBar::run(Queue& queue) {
  for (const kv_Call<>& callback : std::exchange(queue, {})) qd_EventHelper::Run(callback);
}

void LoadingBar::Start(platform::Stage& targetStage, const Order& order) {
  ++m_startedCount;
  m_order = order;
  m_isTryingToEnd = false;
  kv_EngineINST->OnLock_Input();
  pauseDevices(true);

  m_black->fillRect(targetStage.fullScreenWidth(), targetStage.fullScreenHeight(), 0xFF000000);
  m_black->alpha = 0, alpha = 1;
  addChild(m_black);
  targetStage.addChild(this);
  targetStage.add<&LoadingBar::onFrame>(platform::Stage::ENTER_FRAME, this);
  m_beforeTick = platform::nowMs();
  // Must be read before the first darkening step lowers it, since both the fade and the later
  // return are based on it.
  m_startVolume = GetCurBgmVol();
  m_state = STARTING;
}

void LoadingBar::onFrame() {
  const std::int64_t now = platform::nowMs();
  const int elapsedMs = int(now - std::exchange(m_beforeTick, now));
  if (m_state == STARTING) darken(elapsedMs / 1000.0);
  else if (m_state == LOADING) wait(elapsedMs);
  else if (m_state == ENDING) clear(elapsedMs / 1000.0);
}

void LoadingBar::darken(double elapsed) {
  // The share of the whole fade that this frame covers: 0.1 s of 0.5 s is 0.2, so black is reached
  // after five such frames. Music that began at 0.8 loses 0.16 in each.
  const double share = elapsed / FADING_TIME;
  ChangeSoundVolTo(std::max(GetCurBgmVol() - share * m_startVolume, 0.0));
  m_black->alpha = std::min(m_black->alpha + share, 1.0);
  if (m_black->alpha < 1) return;
  // Rendering stops only now that black hides the scene.
  kv_EngineINST->OnLock_Render();
  // A plain fade skips loadingBarInit altogether and keeps the black.
  if (!m_order.isFade && loadingBarInit()) removeChild(m_black.get());
  m_state = LOADING;
}

void LoadingBar::wait(int elapsedMs) {
  // Runs on every waiting frame, so callbacks reserved during the wait get their turn on the next
  // one.
  run(m_loadingEvents);
  loopCall(elapsedMs / 1000.0);
  if (!kv_EngineINST->initialized() || !kv_ResourceFactory::IsEmpty()) {
    // Any new loading restarts the count, so the 15 s over a popup must pass without a break.
    m_idleMs = 0;
    return;
  }
  m_idleMs += elapsedMs;
  // An end requested early is held back until this point, when nothing is left to load.
  if (m_isTryingToEnd) beginEnding();
  else if (m_idleMs >= LONGEST_OVER_POPUP_MS && kv_UIMgr::INST && kv_UIMgr::INST->IsExistActivedPopupWindow())
    TryEnding();
}

void LoadingBar::beginEnding() {
  platform::useLargePages();  // what the new place has added would cost small pages while it is played
  run(m_leavingEvents);
  m_state = ENDING;
  ChangeSoundVolTo(m_startVolume);
  // What plays on is as low as the duckings have left it that were called off as this began.
  if (auto* const sounds = kv_SoundManager::INST)
    sounds->ChangeCategoryVolume(kv_SoundManager::SE, sounds->GetCategoryVolume(kv_SoundManager::SE));
  kv_EngineINST->OnUnLock_Render();
}

void LoadingBar::clear(double elapsed) {
  alpha = std::max(alpha - elapsed / FADING_TIME, 0.0);
  if (alpha > 0) return;
  m_state = EXIT;
  ChangeSoundVolTo(GetConfigVol());
  finish();
}

void LoadingBar::finish() {
  loadingBarExit();
  stage()->remove<&LoadingBar::onFrame>(platform::Stage::ENTER_FRAME, this);
  // Callbacks reserved while the screen was clearing have missed their usual turn and run here.
  run(m_loadingEvents);
  run(m_leavingEvents);
  kv_EngineINST->OnUnLock_Render();
  kv_EngineINST->OnLock_Input(INPUT_LOCK_AFTER_MS);
  pauseDevices(false);
  m_state = IDLE;
  removeFromParent();
}

// Music that was silent at the start is left alone.
void LoadingBar::ChangeSoundVolTo(double volume) const {
  if (m_startVolume != 0 && kv_SoundManager::INST)
    kv_SoundManager::INST->ChangeCategoryVolume(kv_SoundManager::BGM, volume);
}
