#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/pictures/bitmap.h"

// Pictures of 1 to 32 bits a pixel, also run-length encoded, always opaque. Nothing and a message for a damaged one.
// On any thread.
std::optional<platform::Pixels> kv_DecodeBmp(std::string_view file, std::string& message);
