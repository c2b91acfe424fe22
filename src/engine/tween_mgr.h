#pragma once

#include <cmath>
#include <functional>
#include <vector>

#include "base/time/transitions.h"
#include "objects/call.h"
#include "render/color_matrix.h"

class kv_Tween;

// Tweens of one property, a number or a colour matrix, known by a handle. They run in kv_Juggler on the game clock, and
// set nothing once their target is gone. A setter is a method or a member. Without an easing they are linear.
//   kv_TweenMgr::INST().To<&Gauge::value, &Gauge::setValue>(gauge, 0.3, 100.0);
// A change of place clears the juggler and tells no listener: ask IsRunning(), whatever handle you hold.
class kv_TweenMgr {
 public:
  static constexpr int NONE = -1;  // no handle; also what a start gives while there is no juggler
  static kv_TweenMgr& INST();

  template <auto Setter, class T, class Value>
  int FromTo(T* target, double seconds, const Value& from, const Value& to, kv_Easing easing = nullptr,
             kv_Call<> finished = nullptr) {
    const auto step = [=](double share) {
      if constexpr (std::is_member_object_pointer_v<decltype(Setter)>) target->*Setter = between(from, to, share);
      else std::invoke(Setter, *target, between(from, to, share));
    };
    return start({kv_BaseOf(target), &s_name<Setter>}, seconds, easing, {kv_BaseOf(target), step}, std::move(finished));
  }

  // From the present value. It kills what is running on that property.
  template <auto Getter, auto Setter = Getter, class T, class Value>
  int To(T* target, double seconds, const Value& to, kv_Easing easing = nullptr, kv_Call<> finished = nullptr) {
    kill({kv_BaseOf(target), &s_name<Setter>});
    using Held = std::decay_t<decltype(std::invoke(Getter, *target))>;
    return FromTo<Setter, T, Held>(target, seconds, std::invoke(Getter, *target), to, easing, std::move(finished));
  }

  // Any handle will do. Both leave the property where it is; only Stop() tells the listener.
  void Kill(int handle);
  void Stop(int handle);
  bool IsRunning(int handle) const { return bool(running(handle)); }  // no longer when its listener is told

 private:
  struct Property {
    kv_IBase* target;
    const char* name;
  };
  struct Entry {
    int handle;
    kv_Weak<kv_Tween> tween;
    kv_Weak<kv_IBase> target;
    const char* name;
  };
  template <auto Setter>
  static inline char s_name;  // its address stands for the property

  static double between(double from, double to, double share) { return std::lerp(from, to, share); }
  static kv_ColorMatrix between(const kv_ColorMatrix& from, const kv_ColorMatrix& to, double share) {
    return share == 1 ? to : kv_ColorMatrix::merge(from, to, share);
  }

  int start(Property property, double seconds, kv_Easing easing, kv_Call<double> step, kv_Call<> finished);
  void kill(Property property);
  kv_Ref<kv_Tween> running(int handle) const;

  std::vector<Entry> m_entries;
  int m_lastHandle = 0;
};
