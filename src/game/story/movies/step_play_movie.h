#pragma once

#include <string>

#include "base/events/event_dispatcher.h"
#include "game/scenes/core_scene.h"

class MoviePlayer;

struct kv_EventType_MoviePlayer {
  static inline const kv_EventType<> STOP_MOVIE{"stopmovie"};  // late and once, however it ends
  static inline const kv_EventType<> PLAY_ERROR{"playerror"};  // before that, for a missing or broken file
};

// A movie over everything else, which takes all input: a tap or the back key skips it. Whoever enters it leaves it at
// STOP_MOVIE.
class Step_PlayMovie final : public kv_CoreScene {
 public:
  explicit Step_PlayMovie(std::string path);
  void dispose() override;

  void SetMovieLayout(bool fitsScreen) { m_fitsScreen = fitsScreen; }  // on black; else it has its own size
  kv_EventDispatcher& EventDispatcher() { return *m_events; }

  int EPriority() const override { return kv_EScenePriority::HIGH + 1000; }  // above the story and all screens
  bool IsSkipNextRendering() const override;
  void OnBeforeRunning() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 private:
  ~Step_PlayMovie() override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void stop();

  const std::string m_path;
  const kv_Ref<kv_EventDispatcher> m_events = kv_Make<kv_EventDispatcher>();
  kv_Ref<MoviePlayer> m_player;  // while it plays
  bool m_fitsScreen = false;
};
