#pragma once

#include <type_traits>
#include <utility>

#include "objects/call.h"
#include "objects/listeners.h"

class kv_CoreControl;

// What controls raise, by a late call: a listener never runs inside the input pass. The event's target is the control.
struct kv_EventType_UIEvent {
  static inline const kv_EventType<> INITIALIZE{"initialize"};
  static inline const kv_EventType<> ACTIVE{"active"}, DEACTIVE{"deactive"}, RENDERING{"rendering"};  // never raised
  static inline const kv_EventType<> FOCUS_IN{"focusIn"}, FOCUS_OUT{"focusOut"}, CLICK{"click"};
  static inline const kv_EventType<> SCROLL_START{"scrollstart"}, SCROLL_COMPLETE{"scrollcomplete"};
  static inline const kv_EventType<> CHANGE_SELECTION{"changesel"};
  static inline const kv_EventType<> SCROLL_ON_BEGIN{"scrollOnBegin"}, SCROLL_ON_END{"scrollOnEnd"};
  static inline const kv_EventType<> INPUT_CHANGE{"change"};
};

template <class F>
concept kv_UIFunction = std::is_invocable_v<F&> || std::is_invocable_v<F&, kv_CoreControl&>;

// What a control does on one of its events. The function takes that control, or nothing. Like a kv_Call it does
// nothing once its owner is gone.
//   button->setEvt_click({this, [this] { buy(); }});
class kv_UIHandler {
  using Call = kv_Call<kv_CoreControl&>;

  template <class F>
  static auto withSender(F function) {
    if constexpr (std::is_invocable_v<F&, kv_CoreControl&>) return function;
    else return [function = std::move(function)](kv_CoreControl&) mutable { function(); };
  }

 public:
  kv_UIHandler() = default;
  kv_UIHandler(std::nullptr_t) {}
  kv_UIHandler(const kv_Call<>& call) : m_call(call ? Call(withSender(call)) : Call()) {}
  template <class F>
  requires(!std::is_same_v<F, kv_UIHandler> && kv_UIFunction<F>) kv_UIHandler(F function)
      : m_call(withSender(std::move(function))) {}
  template <class T, kv_UIFunction F>
  kv_UIHandler(T* owner, F function) : m_call(owner, withSender(std::move(function))) {}

  explicit operator bool() const { return bool(m_call); }
  void operator()(kv_CoreControl& sender) const { m_call(sender); }

 private:
  Call m_call;
};
