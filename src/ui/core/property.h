#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>
#include <type_traits>
#include <vector>

#include "ui/core/ui_value.h"

// What documents may name on a control: forms set properties, keyframes drive them and call finders, and the server
// calls methods of screens. Code calls the members themselves. A class lists what it adds in one table:
//   const kv_PropertyTable& kv_Icon::properties() const {
//     static const kv_PropertyTable table(kv_CoreControl::properties(), {
//         kv_Property::of<&kv_Icon::category, &kv_Icon::setCategory>("category"),
//         kv_Property::of<&kv_Icon::index>("index"),  // a public member
//     });
//     return table;
//   }
// A property stays valid for the whole run, for controls of the class in whose table it was found: look it up once.
struct kv_Property {
  std::string_view name;                     // a path such as "LocalColor.MA" is one name
  kv_UIValue::Kind kind = kv_UIValue::NONE;  // that it takes; NONE: any
  // Each is null where it cannot be done. Setting gives what a method answers.
  kv_UIValue (*get)(kv_CoreControl& control) = nullptr;
  kv_UIValue (*set)(kv_CoreControl& control, const kv_UIValue& value) = nullptr;
  kv_CoreControl* (*find)(kv_CoreControl& control) = nullptr;

  // A data member, or a getter by itself, which makes it read-only.
  template <auto Get>
  static kv_Property of(std::string_view name) {
    using T = std::remove_cvref_t<decltype(std::invoke(Get, std::declval<ClassOf<Get>&>()))>;
    kv_Property property{name, kv_UIValue::kindOf<T>(),
                         [](kv_CoreControl& control) { return kv_UIValue(std::invoke(Get, as<Get>(control))); }};
    if constexpr (std::is_member_object_pointer_v<decltype(Get)>)
      property.set = [](kv_CoreControl& control, const kv_UIValue& value) {
        return as<Get>(control).*Get = value.as<T>(), kv_UIValue();
      };
    return property;
  }

  template <auto Get, auto Set>
  static kv_Property of(std::string_view name) {
    kv_Property property = method<Set>(name);
    property.get = of<Get>(name).get;
    return property;
  }

  // A member function that takes one value.
  template <auto Method>
  static kv_Property method(std::string_view name) {
    using T = std::remove_cvref_t<decltype(parameterOf(Method))>;
    return {name, kv_UIValue::kindOf<T>(), nullptr, [](kv_CoreControl& control, const kv_UIValue& value) {
              const auto call = [&] { return (as<Method>(control).*Method)(value.as<T>()); };
              if constexpr (std::is_void_v<decltype(call())>) return call(), kv_UIValue();
              else return kv_UIValue(call());
            }};
  }

  // A member function that gives a pointer to a control.
  template <auto Method>
  static kv_Property finder(std::string_view name) {
    return {.name = name,
            .find = [](kv_CoreControl& control) -> kv_CoreControl* { return (as<Method>(control).*Method)(); }};
  }

 private:
  template <class C, class M>
  static C* classOf(M C::*);
  template <class C, class R, class P>
  static P parameterOf(R (C::*)(P));
  template <auto Member>
  using ClassOf = std::remove_pointer_t<decltype(classOf(Member))>;
  template <auto Member>
  static ClassOf<Member>& as(kv_CoreControl& control) {
    return static_cast<ClassOf<Member>&>(control);
  }
};

// The properties of one class, and through its base's table all that it inherits.
class kv_PropertyTable {
 public:
  kv_PropertyTable(std::initializer_list<kv_Property> own);
  kv_PropertyTable(const kv_PropertyTable& base, std::initializer_list<kv_Property> own);

  const kv_Property* find(std::string_view name) const;  // null when there is none; a class's own hides its base's

 private:
  const kv_PropertyTable* m_base = nullptr;
  std::vector<kv_Property> m_own;  // by name
};
