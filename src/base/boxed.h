#pragma once

#include <cstdint>
#include <string>

#include "objects/ref.h"

// Values in a box that a caller hands in and finds filled. A return value or a reference says it better wherever the
// box itself is not kept or passed on.
template <class T>
struct kv_Boxed {
  T value{};
};
using kv_rBoolean = kv_Boxed<bool>;
using kv_rint = kv_Boxed<std::int32_t>;
using kv_ruint = kv_Boxed<std::uint32_t>;
using kv_rNumber = kv_Boxed<double>;
using kv_rString = kv_Boxed<std::string>;
using kv_rObject = kv_Boxed<kv_Ref<kv_IBase>>;
