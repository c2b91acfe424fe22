#pragma once

#include "objects/call.h"

// The loading screen that covers every change of place, and the small indicator for short waits. Both lie on top of the
// stage and move by real time, so they need no engine frames. Before init() nothing here does anything.
//   qd_LoadingBarHelper::StartLoading({this, [this] { readTheStory(); }});
//   …
//   qd_LoadingBarHelper::EndLoading();
// To another place leads changePlace (game/town/place_change.h), which takes no step without a connection.
namespace qd_LoadingBarHelper {

void init();   // reads the pictures, once
void reset();  // as before init()

// Locks the input and fades picture and music to black. The first callback runs when it is black, the second when it
// begins to clear. While one is up this only queues the two on it; if that is clearing already, both run at its end.
// A callback that throws is reported, and the next one runs.
void StartLoading(kv_Call<> loaded_event = nullptr, kv_Call<> leaving_event = nullptr, int targetMissionCID = 0,
                  bool tooltip = true);
// It clears once the engine is initialised and all resources have arrived. One that nobody ends stays, unless it hides
// a popup for 15 s.
void EndLoading();
bool NowLoading();

// The same through plain black.
void FadeIn(kv_Call<> loaded_event, kv_Call<> leaving_event = nullptr);
inline void StartFadeIn(kv_Call<> loaded_event) { FadeIn(std::move(loaded_event)); }
inline void FadeOut() { EndLoading(); }

// The indicator locks the input, and its end lifts every such lock. Starts are not counted.
void StartSemiLoading();
void AwaitAnswer();  // the same for a request to the game server: it also ends when the answer will not come
void EndSemiLoading();
bool NowSemiLoading();
void ShowRestoring(bool on);  // shows it as well, while a lost context comes back

}  // namespace qd_LoadingBarHelper
