/*
 * Plays the one bound animation of a control in steps. Update turns elapsed time into
 * milliseconds, runs down the delay, shows the current time through the bound animation, then
 * raises triggers and ends or repeats the pass. The progress of a play lies in m_play, which
 * StopAnimation clears and start fills, so the methods that adjust it do so after those calls. A
 * state other than STOPPED implies a bound animation, because that is let go only after a stop.
 */
#include "ui/animation/animator.h"

#include <algorithm>
#include <cmath>

#include "base/time/time_helper.h"
#include "ui/core/control.h"

using Event = kv_AnimationEvent;

kv_Animator::kv_Animator(kv_CoreControl* owner) : m_OwnerObject(owner) {}

void kv_Animator::dispose() {
  // Keeps the animator alive while an OVER listener may let go of the last reference to it.
  const kv_Ref held(this);
  StopAnimation(true);
  StopAnimation();  // what a listener has started
  disposeAll();
  m_BindAnimation = nullptr;
  m_AnimationTriggerCache.clear();
  kv_EventDispatcher::dispose();
}

kv_CoreControl* kv_Animator::Owner() const { return m_OwnerObject.lock().get(); }

void kv_Animator::setOwner(kv_CoreControl* owner) { m_OwnerObject = owner; }

// --- The animations ---

void kv_Animator::InsertAnimation(const kv_Ref<kv_Animation>& animation) {
  if (append(animation) && !m_BindAnimation) BindAnimation(animation);
}

void kv_Animator::RemoveAnimation(kv_Animation* animation, bool isDestroy) {
  if (animation == m_BindAnimation.get()) {
    StopAnimation();
    m_BindAnimation = nullptr;
    m_AnimationTriggerCache.clear();
  }
  remove(animation, isDestroy);
}

bool kv_Animator::BindAnimation(const kv_Ref<kv_Animation>& animation) {
  if (!animation) return false;
  append(animation);
  m_BindAnimation = animation;
  // Triggers are copied as unsent, so when a play at 400 goes on with another animation, the new
  // one's triggers up to there are raised on the next step.
  m_AnimationTriggerCache.clear();
  for (const kv_AnimationTrigger& trigger : animation->TriggerEventContainer)
    m_AnimationTriggerCache.push_back({trigger});
  return true;
}

// --- Starting and stopping ---

bool kv_Animator::start(Play play) {
  if (!m_BindAnimation) return false;
  StopAnimation();
  m_play = play;
  // The delay counts up to zero: 200 starts at -200. Beginning as PAUSED leaves it to
  // ResumeAnimation to set the play going and to restart the real clock.
  m_play.sinceDelay = -play.delay;
  m_state = PAUSED;
  return ResumeAnimation();
}

bool kv_Animator::PlayAnimation(double delay, int loop, bool isIncludeLoopDelay) {
  return start({.delay = delay, .loop = loop, .delaysEachPass = isIncludeLoopDelay});
}

bool kv_Animator::PlayAnimationByID(int id, double delay, int loop, bool isIncludeLoopDelay) {
  return BindAnimationByID(id) && PlayAnimation(delay, loop, isIncludeLoopDelay);
}

bool kv_Animator::PlayAnimationByName(std::string_view name, double delay, int loop, bool isIncludeLoopDelay) {
  return BindAnimationByName(name) && PlayAnimation(delay, loop, isIncludeLoopDelay);
}

bool kv_Animator::PlayReverseAnimation(double delay, int loop, bool isIncludeLoopDelay) {
  if (!PlayAnimation(delay, loop, isIncludeLoopDelay)) return false;
  // Set after the start, which replaces m_play as a whole. No step lies between, so nothing is
  // shown forwards.
  m_play.isReverse = true;
  m_play.time = m_BindAnimation->Duration;
  return true;
}

bool kv_Animator::PlayReverseAnimationByID(int id, double delay, int loop, bool isIncludeLoopDelay) {
  return BindAnimationByID(id) && PlayReverseAnimation(delay, loop, isIncludeLoopDelay);
}

bool kv_Animator::PlayReverseAnimationByName(std::string_view name, double delay, int loop, bool isIncludeLoopDelay) {
  return BindAnimationByName(name) && PlayReverseAnimation(delay, loop, isIncludeLoopDelay);
}

bool kv_Animator::GoToFrameStop(double frame) {
  if (!m_BindAnimation) return false;
  const kv_Ref held(this);
  StopAnimation();
  m_play = {.time = frame};
  show(frame, nullptr);
  return true;
}

bool kv_Animator::GoToFramePlay(double frame, double delay, int loop, bool isIncludeLoopDelay) {
  const kv_Ref held(this);
  return GoToFrameStop(frame) &&
         start({.delay = delay, .loop = loop, .delaysEachPass = isIncludeLoopDelay, .time = frame});
}

bool kv_Animator::GoToFramePlayReverse(double frame, double delay, int loop, bool isIncludeLoopDelay) {
  if (!GoToFramePlay(frame, delay, loop, isIncludeLoopDelay)) return false;
  m_play.isReverse = true;
  return true;
}

void kv_Animator::StopAnimation(bool needSendEvent) {
  if (m_state == STOPPED) return;
  const kv_Ref held(this);
  rearmTriggers();
  // The state is settled before OVER goes out, so that a play which a listener starts is not wiped
  // afterwards. The counter tells a show that is under way that its play is gone.
  m_state = STOPPED;
  m_play = {};
  ++m_interruptions;
  if (needSendEvent) dispatchEventNow(Event::OVER);
}

bool kv_Animator::PauseAnimation() {
  if (m_state != PLAYING) return false;
  m_state = PAUSED;
  return true;
}

bool kv_Animator::ResumeAnimation() {
  if (m_state != PAUSED) return false;
  m_state = PLAYING;
  // Leaves the time spent paused out of the next step.
  if (m_IsRealTick) m_lastRealTick = qd_TimeHelper::GetRealTickCount();
  return true;
}

void kv_Animator::setIsRealTick(bool isRealTick) {
  if (isRealTick && !m_IsRealTick) m_lastRealTick = qd_TimeHelper::GetRealTickCount();
  m_IsRealTick = isRealTick;
}

double kv_Animator::CurrentFrame() const {
  // The time in m_play may run past either end, as endPass needs the excess, so it is clamped
  // here: 310 of 300 answers 300.
  return m_BindAnimation ? std::min(m_BindAnimation->Duration, std::max(0.0, m_play.time)) : 0;
}

double kv_Animator::CurrentPlayHead() const {
  return m_BindAnimation && m_BindAnimation->Duration > 0 ? CurrentFrame() / m_BindAnimation->Duration : 0;
}

// --- The step ---

void kv_Animator::Update(double elapsed) {
  if (m_state != PLAYING) return;
  const kv_Ref held(this);
  const double step = takeStep(elapsed);
  // A step that ends the delay does not move the time. With -4 left and a step of 16, sinceDelay
  // becomes 12, and the play's first step shows its starting point.
  if (m_play.sinceDelay < 0) m_play.sinceDelay += step;
  else advance(step);
  if (m_play.sinceDelay < 0) return;

  const double time = m_play.time;
  if (!std::exchange(m_play.hasStarted, true)) {
    advance(m_play.sinceDelay);  // what the delay overran shows from the next step on
    dispatchEventWith(Event::START);
  }
  if (!show(time, Owner())) return;
  raiseTriggers(time);
  dispatchEventWith(Event::UPDATE);
  // Landing exactly on the end does not finish the pass: with steps of 100 and a duration of 300,
  // 300 is shown and 400 ends it.
  if (time > m_BindAnimation->Duration || time < 0) endPass(time);
}

double kv_Animator::takeStep(double elapsed) {
  if (!m_IsRealTick) return elapsed * 1000 * AnimationSpeed;
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  return double(now - std::exchange(m_lastRealTick, now)) * AnimationSpeed;
}

// False when what it has set has ended the play. A keyframe that sets `visible` may also start the very animation that
// it belongs to: that shows nothing, or it would never end.
bool kv_Animator::show(double time, kv_CoreControl* owner) {
  if (std::exchange(m_isShowing, true)) return false;
  struct Showing {
    ~Showing() { flag = false; }
    bool& flag;
  } const showing{m_isShowing};
  // Compared by count and not by state: a property that stops this play and starts another leaves
  // the state at PLAYING, yet the count differs.
  const unsigned interruptions = m_interruptions;
  m_BindAnimation->ApplyAnimation(time, owner);
  return interruptions == m_interruptions;
}

void kv_Animator::raiseTriggers(double time) {
  // A step from 90 to 130 raises a trigger at 100, though no step lands on it.
  for (auto& [trigger, isSent] : m_AnimationTriggerCache)
    if (trigger.Frame <= time && !std::exchange(isSent, true)) dispatchEventWith(Event::TRIGGER, trigger);
}

void kv_Animator::rearmTriggers() {
  for (CachedTrigger& cached : m_AnimationTriggerCache) cached.isSent = false;
}

void kv_Animator::endPass(double time) {
  rearmTriggers();
  dispatchEventWith(Event::END);
  const bool isEndless = m_play.loop == -1;
  if (!isEndless && m_play.furtherPasses >= m_play.loop) {
    m_state = STOPPED;
    return dispatchEventWith(Event::OVER);
  }

  const double duration = m_BindAnimation->Duration, overshoot = m_play.isReverse ? -time : time - duration;
  m_play.time = m_play.isReverse ? duration : 0;
  if (!isEndless) ++m_play.furtherPasses;
  // An overshoot of 10 shortens a delay of 100 to -90. Without such delays a counted loop keeps
  // the whole overshoot, so after a stall its passes end one per step until it has caught up. An
  // endless one keeps the remainder, 150 of 1050 at a duration of 300; a duration of 0 is left out
  // because fmod would give not-a-number.
  if (m_play.delaysEachPass) m_play.sinceDelay = overshoot - m_play.delay;
  else if (!isEndless) advance(overshoot);
  else if (duration > 0) advance(std::fmod(overshoot, duration));  // the passes that a stall has cost are not made up
  dispatchEventWith(Event::LOOP);
}
