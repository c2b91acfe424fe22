#pragma once

#include <cstdint>

#include "objects/call.h"

class kv_ActionEvent;

// A report reaches the events of its priority and above. The end of an action reaches those from DISPLAY on.
struct kv_ActionPriority {
  enum : int { DISPLAY = 80, RESULT = 100 };  // numbers and sparks; hit points and deaths
};

enum class kv_ActionEventReturn {
  NONE,        // of a handler that answers nothing: the share is taken, but the event does not count as played
  PROGRESSED,  // it has done its work
  STAYED,      // it cannot yet: the share comes again with the next one
};

// What an event runs: a function that takes the event or nothing, and answers a kv_ActionEventReturn or nothing. It
// captures its data. With an owner it does nothing once that is gone.
class kv_ActionHandler {
 public:
  template <class F>
  requires(std::is_invocable_v<F&> || std::is_invocable_v<F&, const kv_ActionEvent&>) kv_ActionHandler(F function)
      : m_call(adapt(std::move(function))) {}
  template <class T, class F>
  kv_ActionHandler(T* owner, F function) : m_call(owner, adapt(std::move(function))) {}

  kv_ActionEventReturn operator()(const kv_ActionEvent& event) const {
    auto answer = kv_ActionEventReturn::NONE;
    m_call(event, answer);
    return answer;
  }

 private:
  template <class F>
  static auto adapt(F function) {
    return [function = std::move(function)](const kv_ActionEvent& event, kv_ActionEventReturn& answer) mutable {
      const auto run = [&] {
        if constexpr (std::is_invocable_v<F&>) return function();
        else return function(event);
      };
      if constexpr (std::is_void_v<decltype(run())>) run();
      else answer = run();
    };
  }

  kv_Call<const kv_ActionEvent&, kv_ActionEventReturn&> m_call;
};

// One outcome of an action, which is shown share by share as the blows land.
class kv_ActionEvent {
 public:
  kv_ActionEvent(std::uint32_t receiver, int priority, bool playOnce, kv_ActionHandler handler)
      : unReceiverUID(receiver), nPriority(priority), bIsPlayOnce(playOnce), m_handler(std::move(handler)) {}

  const std::uint32_t unReceiverUID;  // whom it is about
  const int nPriority;
  const bool bIsPlayOnce;
  bool bIsPlayed = false;
  double fProgressrate = 0;  // all shares so far, with this one; exactly 1 in the end
  double fDamageRatio = 0;   // this share

  bool IsFirstInvoke() const;
  bool IsLastInvoke() const;
  bool isDone() const { return fProgressrate == 1 || (bIsPlayOnce && bIsPlayed); }

  // Brings it up to that progress, unless the filter names another receiver. True when it took a share. A handler is
  // never entered twice: what it causes for its own event comes when it has returned. Its errors are logged.
  bool invoke(double progress, std::uint32_t filterId = 0);

 private:
  bool deliver(double progress);

  kv_ActionHandler m_handler;
  bool m_isRunning = false;
  double m_due = 0;  // while it runs
};
