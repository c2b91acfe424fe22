#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <utility>

#include "ui/core/control.h"

class kv_CustomIdProvider;

// A control class as a value: makeControl<kv_Group>.
using kv_ControlClass = kv_Ref<kv_CoreControl> (*)(std::uint32_t id, int type);

// The one place where controls are made. It gives each an id, knows the living ones by it, knows the class and the null
// object of each type, and leads the custom ids of a document to the layer that is being read.
//   const auto icon = kv_ControlFactory::Create<kv_Icon>();
class kv_ControlFactory {
 public:
  // One of that class and its TYPE. The arguments are its constructor's.
  template <class T, class... Args>
  static kv_Ref<T> Create(Args&&... args) {
    return CreateAs<T>(AutoGenNextId(), T::TYPE, std::forward<Args>(args)...);
  }
  template <class T, class... Args>
  static kv_Ref<T> CreateAs(std::uint32_t id, int type, Args&&... args) {
    announce({id, type});
    kv_Ref<T> control = kv_Make<T>(std::forward<Args>(args)...);
    enter(*control, !keepsBaseMove<T>);
    return control;
  }
  // By type, as documents ask. Null for a type without a class, unless one is given.
  static kv_Ref<kv_CoreControl> CreateEmpty(int eControlType, kv_ControlClass customClass = nullptr, double px = NAN,
                                            double py = NAN, double dw = NAN, double dh = NAN,
                                            std::uint32_t dwVersion = 0);

  // Makes it the class of its TYPE, for the rest of the run.
  template <class T>
  static void Register();
  static void Register(int type, kv_ControlClass controlClass);

  // The null object, made on first request. Null for a type without a class.
  static kv_CoreControl* IDENTITY(int type);
  template <class T>
  static T& IDENTITY();

  // From 2 on, within 24 bits, never one that is in use.
  static std::uint32_t AutoGenNextId(int type = kv_EControlType::NONE);
  static void RegistControlInst(kv_CoreControl& control);  // the first keeps an id; making one has done it
  static kv_CoreControl* FindControlInst(std::uint32_t id);
  static void RemoveControlInst(std::uint32_t id);

  // While it lives, custom ids that are read go to that provider.
  class ProviderScope {
   public:
    explicit ProviderScope(kv_CustomIdProvider& provider) { BeginDataFormProvider(provider); }
    ~ProviderScope() { EndDataFormProvider(); }
    ProviderScope(const ProviderScope&) = delete;
    ProviderScope& operator=(const ProviderScope&) = delete;
  };
  static bool RegisterCustomID(kv_CoreControl* control);

  static void reset(std::uint32_t lastId = 1);  // as at the start of the program, but the classes stay

 private:
  friend class kv_CoreControl;
  struct Identity {
    std::uint32_t id;
    int type;
  };

  // Moves pass by whole subtrees, unless a class in them has an OnMouseMove of its own.
  template <class T>
  static constexpr bool keepsBaseMove = requires {
    { &T::OnMouseMove } -> std::same_as<int (kv_CoreControl::*)(kv_Point, kv_Mouse&)>;
  };

  // The constructor of the control base, which runs first, takes what was announced.
  static void announce(Identity identity);
  static Identity takeAnnounced();
  static void enter(kv_CoreControl& control, bool hearsMoves);
  static void forget(const kv_CoreControl& control);
  static kv_CoreControl& nullObject(kv_ControlClass controlClass, int type);
  static void BeginDataFormProvider(kv_CustomIdProvider& provider);
  static void EndDataFormProvider();
};

template <class T>
kv_Ref<kv_CoreControl> makeControl(std::uint32_t id, int type) {
  return kv_ControlFactory::CreateAs<T>(id, type);
}

template <class T>
void kv_ControlFactory::Register() {
  Register(T::TYPE, makeControl<T>);
}

template <class T>
T& kv_ControlFactory::IDENTITY() {
  return static_cast<T&>(nullObject(makeControl<T>, T::TYPE));
}
