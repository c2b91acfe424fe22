#pragma once

#include <cstdint>

#include "base/events/event_dispatcher.h"
#include "ui/animation/animation.h"

// What a step raises comes after it, by a late call: the animator may have stopped by then, or be in its next pass. A
// listener stays until it is removed, and hears later plays too.
struct kv_AnimationEvent {
  static inline const kv_EventType<> START{"animation_start"};    // once a play, when its delay is over
  static inline const kv_EventType<> UPDATE{"animation_update"};  // each step that sets values
  static inline const kv_EventType<> END{"animation_end"};        // of a pass; one of the next two follows
  static inline const kv_EventType<> LOOP{"animation_loop"};
  static inline const kv_EventType<> OVER{"animation_over"};  // at once from StopAnimation(true) and dispose()
  static inline const kv_EventType<kv_AnimationTrigger> TRIGGER{"animation_trigger"};  // each once a pass
};

// Holds the animations of one control and plays the one that is bound. Times and "frames" are milliseconds. `loop`
// counts further passes, and -1 never ends. What needs an animation answers false without one, and changes nothing.
//
// A play shows nothing before its first step, and ends with the first step beyond its end, which shows that end. One
// that another interrupts raises no OVER.
class kv_Animator final : public kv_EventDispatcher, public kv_AnimationList {
 public:
  explicit kv_Animator(kv_CoreControl* owner = nullptr);
  void dispose() override;

  kv_CoreControl* Owner() const;  // what finders are given
  void setOwner(kv_CoreControl* owner);

  void InsertAnimation(const kv_Ref<kv_Animation>& animation);           // binds it when nothing is bound
  void RemoveAnimation(kv_Animation* animation, bool isDestroy = true);  // the bound one: its play stops silently

  // A play that is under way goes on with the new one, at the same time.
  bool BindAnimation(const kv_Ref<kv_Animation>& animation);  // inserts it if need be
  bool BindAnimationByID(int id) { return BindAnimation(GetAnimationByID(id)); }
  bool BindAnimationByName(std::string_view name) { return BindAnimation(GetAnimationByName(name)); }
  kv_Animation* BoundAnimation() const { return m_BindAnimation.get(); }

  // With isIncludeLoopDelay the delay comes before every pass.
  bool PlayAnimation(double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool PlayAnimationByID(int id, double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool PlayAnimationByName(std::string_view name, double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool PlayReverseAnimation(double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool PlayReverseAnimationByID(int id, double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool PlayReverseAnimationByName(std::string_view name, double delay = 0, int loop = 0,
                                  bool isIncludeLoopDelay = false);
  // These show the frame at once.
  bool GoToFrameStop(double frame);
  bool GoToFramePlay(double frame, double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);
  bool GoToFramePlayReverse(double frame, double delay = 0, int loop = 0, bool isIncludeLoopDelay = false);

  void StopAnimation(bool needSendEvent = false);  // the values stay as they are
  bool PauseAnimation();                           // false unless it is playing
  bool ResumeAnimation();                          // false unless it is paused

  bool IsPlayedAnimation() const { return m_state != STOPPED; }
  bool IsPlayingAnimation() const { return m_state == PLAYING; }
  bool IsPlayReverse() const { return m_play.isReverse; }
  double CurrentFrame() const;     // within the animation
  double CurrentPlayHead() const;  // from 0 to 1

  double AnimationSpeed = 1;                        // of the delay too
  bool IsRealTick() const { return m_IsRealTick; }  // it goes by the real clock, also while the game's stands
  void setIsRealTick(bool isRealTick);

  void Update(double elapsed);  // seconds of the game clock

 private:
  enum State { STOPPED, PLAYING, PAUSED };
  struct Play {
    double delay = 0;
    int loop = 0;
    bool delaysEachPass = false, isReverse = false;
    double time = 0;
    double sinceDelay = 0;  // negative while the delay runs
    int furtherPasses = 0;  // that have begun
    bool hasStarted = false;
  };
  struct CachedTrigger {
    kv_AnimationTrigger trigger;
    bool isSent = false;
  };

  bool start(Play play);
  double takeStep(double elapsed);
  void advance(double step) { m_play.time += m_play.isReverse ? -step : step; }
  bool show(double time, kv_CoreControl* owner);
  void raiseTriggers(double time);
  void rearmTriggers();
  void endPass(double time);

  State m_state = STOPPED;
  Play m_play;
  unsigned m_interruptions = 0;
  bool m_IsRealTick = false, m_isShowing = false;
  std::int64_t m_lastRealTick = 0;
  kv_Ref<kv_Animation> m_BindAnimation;
  std::vector<CachedTrigger> m_AnimationTriggerCache;
  kv_Weak<kv_CoreControl> m_OwnerObject;
};
