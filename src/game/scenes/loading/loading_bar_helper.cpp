/*
 * Owns the loading bar and the small waiting indicator and decides which of them is up. Starting
 * the bar ends the indicator's wait first, then queues the callbacks and starts a run only if none
 * is under way. The indicator is shown while either of two flags is set, but only the waiting one
 * locks the input.
 */
#include "game/scenes/loading/loading_bar_helper.h"

#include "base/events/pending_request.h"
#include "base/stage_helper.h"
#include "engine/core_engine.h"
#include "game/scenes/loading/loading_simple.h"
#include "game/scenes/loading/semi_loading.h"
#include "sound/ducking.h"

namespace qd_LoadingBarHelper {
namespace {

struct State {
  kv_Ref<LoadingBar> bar;
  kv_Ref<SemiLoading> semi;
  bool isWaiting = false, isRestoring = false;  // either shows it
};
State& state = *new State;
kv_PendingRequest& request = *new kv_PendingRequest(EndSemiLoading);

void showIndicator() {
  if (!state.semi) return;
  if (state.isWaiting || state.isRestoring) state.semi->Start(*qd_Helper::stage());
  else state.semi->Finish();
}

void start(kv_Call<> loaded, kv_Call<> leaving, const LoadingBar::Order& order) {
  if (!state.bar) return;
  // Comes before the bar's Start because it may unlock the input, which would undo the lock taken
  // there.
  EndSemiLoading();
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  state.bar->reserveLoadingEvent(std::move(loaded));
  state.bar->reserveLeavingEvent(std::move(leaving));
  // During a running loading the new order is ignored and only its callbacks count.
  if (!state.bar->isLoading()) state.bar->Start(*qd_Helper::stage(), order);
}

}  // namespace

void init() {
  if (!state.bar) state = {kv_Make<LoadingSimple>(), kv_Make<SemiLoading>()};
}

void reset() {
  // The state is emptied first, so anything called during disposal already finds no bar.
  const State old = std::exchange(state, {});
  if (old.bar) old.bar->dispose(), old.semi->dispose();
}

void StartLoading(kv_Call<> loaded_event, kv_Call<> leaving_event, int targetMissionCID, bool tooltip) {
  start(std::move(loaded_event), std::move(leaving_event),
        {.tipEnabled = tooltip, .targetMissionCID = targetMissionCID});
}

void FadeIn(kv_Call<> loaded_event, kv_Call<> leaving_event) {
  start(std::move(loaded_event), std::move(leaving_event), {.isFade = true});
}

void EndLoading() {
  if (NowLoading()) state.bar->TryEnding();
}

bool NowLoading() { return state.bar && state.bar->isLoading(); }

void StartSemiLoading() {
  // A repeated start stops here, so the input is locked once for one wait.
  if (!state.semi || std::exchange(state.isWaiting, true)) return;
  kv_EngineINST->OnLock_Input();
  showIndicator();
}

void AwaitAnswer() {
  StartSemiLoading();
  request.begin();
}

void EndSemiLoading() {
  // Cleared even if no wait is on, so an old request cannot end a later wait.
  request.clear();
  if (!std::exchange(state.isWaiting, false)) return;
  kv_EngineINST->OnUnLock_Input();
  // The indicator stays visible if a restoring is still going on.
  showIndicator();
}

bool NowSemiLoading() { return state.isWaiting; }

void ShowRestoring(bool on) {
  state.isRestoring = on;
  showIndicator();
}

}  // namespace qd_LoadingBarHelper
