#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "base/maths/numbers.h"
#include "ui/core/ui_events.h"

// What is handed to a property by its name: none, a flag, a number, a text or a handler. Each can be asked for as any
// other; what makes no sense as that is false, 0, "" or no handler.
//   forms.setDataFormSource({"Potion", 3, true, {}});
class kv_UIValue {
 public:
  enum Kind { NONE, FLAG, NUMBER, TEXT, HANDLER };

  kv_UIValue() = default;
  kv_UIValue(std::nullptr_t) {}
  template <std::same_as<bool> T>
  kv_UIValue(T flag) : m_value(flag) {}
  template <class T>
  requires(!std::is_same_v<T, bool> && std::is_convertible_v<T, double>) kv_UIValue(T number)
      : m_value(double(number)) {}
  kv_UIValue(std::string text) : m_value(std::move(text)) {}
  kv_UIValue(std::string_view text) : m_value(std::string(text)) {}
  kv_UIValue(const char* text) : m_value(std::string(text)) {}
  kv_UIValue(kv_UIHandler handler) : m_value(std::move(handler)) {}

  Kind kind() const { return Kind(m_value.index()); }
  bool isNone() const { return kind() == NONE; }

  bool flag() const;         // of a text: whether it is "true"
  double number() const;     // not-a-number for a text that is none
  std::string text() const;  // of a flag: "true" or "false"
  kv_UIHandler handler() const;

  // The kind that stands for a type of C++, and the value as that type.
  template <class T>
  static constexpr Kind kindOf() {
    if constexpr (std::is_same_v<T, bool>) return FLAG;
    else if constexpr (std::is_same_v<T, kv_UIHandler>) return HANDLER;
    else if constexpr (std::is_same_v<T, kv_UIValue>) return NONE;
    else return std::is_convertible_v<T, double> ? NUMBER : TEXT;
  }
  template <class T>
  auto as() const {
    if constexpr (kindOf<T>() == NONE) return *this;
    else if constexpr (kindOf<T>() == FLAG) return flag();
    else if constexpr (kindOf<T>() == TEXT) return text();
    else if constexpr (kindOf<T>() == HANDLER) return handler();
    else if constexpr (std::is_floating_point_v<T>) return T(number());
    else return T(kv_ToInt(number()));
  }

 private:
  std::variant<std::monostate, bool, double, std::string, kv_UIHandler> m_value;
};
