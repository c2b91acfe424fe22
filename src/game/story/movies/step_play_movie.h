#pragma once

#include <string>

#include "base/event_dispatcher.h"
#include "game/scenes/core_scene.h"

struct kv_EventType_MoviePlayer {
  static inline const kv_EventType<> STOP_MOVIE{"stopmovie"};  // late and once, however it ends
  static inline const kv_EventType<> PLAY_ERROR{"playerror"};
};

// A movie over everything else. Whoever enters it leaves it at STOP_MOVIE. So far it ends at once.
class Step_PlayMovie : public kv_CoreScene {
 public:
  explicit Step_PlayMovie(std::string path) : m_path(std::move(path)) {}

  void SetMovieLayout(bool /*fitsScreen*/) {}  // on black
  kv_EventDispatcher& EventDispatcher() { return *m_events; }

  void OnBeforeRunning() override { m_events->dispatchEventWith(kv_EventType_MoviePlayer::STOP_MOVIE); }

 private:
  const std::string m_path;
  const kv_Ref<kv_EventDispatcher> m_events = kv_Make<kv_EventDispatcher>();
};
