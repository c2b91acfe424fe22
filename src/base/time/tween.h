#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "base/lists/walked_list.h"
#include "base/time/transitions.h"
#include "objects/call.h"

// What the juggler advances once a frame, by the seconds of the game clock and by real ones.
class kv_IAnimatable {
 public:
  virtual ~kv_IAnimatable() = default;
  virtual void Update(double elapsed, double realElapsed) = 0;
};

struct kv_EventType_Tween {
  // An animated object has finished, and the juggler lets go of it.
  static inline const kv_EventType<> REMOVED{"removed"};
};

// Moves values from what they are at its first step to what they shall be.
//   auto tween = kv_Tween::fromPool(0.5, kv_Transitions::EASE_OUT);
//   tween->animate<&Sprite::x, &Sprite::setX>(sprite, 100);
//   tween->onComplete = {this, [this] { Close(); }};
//   kv_Juggler::INST->add(tween);
class kv_Tween final : public kv_EventDispatcher, public kv_IAnimatable, public kv_Blocks::Pooled {
 public:
  explicit kv_Tween(double time = 1, std::string_view transition = kv_Transitions::LINEAR) { clear(time, transition); }

  static kv_Ref<kv_Tween> fromPool(double time, std::string_view transition = kv_Transitions::LINEAR);
  static void toPool(kv_Ref<kv_Tween> tween);

  // Everything as in a new one but onRepeat and nextTween. A tween that does this in its own onComplete goes on.
  void clear(double time, std::string_view transition = kv_Transitions::LINEAR);

  // Each gives the number of the property, for resetTargetValue. Once its object is gone nothing is read or written.
  template <auto Getter, auto Setter, class T>
  int animate(T* target, double endValue) {
    return animate({target, [target](double& value) { value = std::invoke(Getter, *target); }},
                   {target, [target](double value) { std::invoke(Setter, *target, value); }}, endValue);
  }
  template <auto Member, class T>
  int animate(T* target, double endValue) {
    return animate({target, [target](double& value) { value = target->*Member; }},
                   {target, [target](double value) { target->*Member = value; }}, endValue);
  }
  int animate(kv_Call<double&> read, kv_Call<double> write, double endValue);
  // From the present value to another one; the time counts from the start of the cycle.
  void resetTargetValue(int property, double endValue, double time);

  void Update(double elapsed, double realElapsed) override;
  void dispose() override;  // leaves the juggler, and calls nobody any more

  bool isComplete() const { return m_currentTime >= m_totalTime && repeatCount == 1; }
  double totalTime() const { return m_totalTime; }
  double currentTime() const { return m_currentTime; }  // in the present cycle; negative during a delay
  double delay() const { return m_delay; }
  void setDelay(double seconds);
  const std::string& transition() const { return m_transition; }
  void setTransition(std::string_view name);
  kv_Easing transitionFunc() const { return m_easing; }
  void setTransitionFunc(kv_Easing easing);

  kv_Call<> onStart, onUpdate, onRepeat, onComplete;
  int repeatCount = 1;  // cycles to play; 0: for ever
  double repeatDelay = 0;
  bool reverse = false;  // every second cycle runs backwards
  bool roundToInt = false;
  bool useRealTime = false;    // goes on while the game clock stands
  kv_Ref<kv_Tween> nextTween;  // added to the juggler when this one has finished

 private:
  struct Property {
    kv_Call<double&> read;
    kv_Call<double> write;
    double start, end;
  };
  double step(double elapsed);
  void writeValues();
  bool endCycle();  // whether another one follows

  std::vector<Property, kv_Blocks::Allocator<Property>> m_properties;
  std::string m_transition;
  kv_Easing m_easing = nullptr;
  double m_totalTime = 1, m_currentTime = 0, m_delay = 0;
  int m_cycle = -1;
};

// Advances everything that is animated.
class kv_Juggler final : public kv_IBase {
 public:
  static inline kv_Juggler* INST = nullptr;

  kv_Juggler();
  void dispose() override;

  void add(kv_Ref<kv_IAnimatable> object);  // ignored if it is there already
  void remove(kv_IAnimatable* object);
  bool contains(const kv_IAnimatable* object) const { return m_objects.contains(object); }
  void purse();  // lets go of everything
  void clear();  // and disposes it

  void Update(double elapsed);
  double elapsedTime() const { return m_elapsedTime; }

 private:
  void onRemoved(kv_Event& event);

  kv_WalkedList<kv_IAnimatable> m_objects;
  double m_elapsedTime = 0;
  std::int64_t m_previousTick;
};
