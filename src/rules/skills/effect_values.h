#pragma once

#include <optional>
#include <string_view>

#include "base/maths/numbers.h"
#include "data/enums/enumeration.h"

// Effects and conditions keep their values as texts, since another cell says what they mean.

// The number that the text begins with, else 0.
inline double kv_EffectNumber(std::string_view text) { return kv_FiniteOrZero(kv_LeadingNumber(text)); }

// One of the names, or its number. An empty text is 0; any other gives none.
inline std::optional<int> kv_EffectName(std::string_view text, const kv_Names& names) {
  if (const int value = names.value(text, -1); value != -1) return value;
  const double number = kv_TextNumber(text);
  return std::isfinite(number) ? std::optional(kv_ToInt(number)) : std::nullopt;
}
