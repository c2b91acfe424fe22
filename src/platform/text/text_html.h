#pragma once

#include <string_view>

#include "platform/text/text_format.h"

namespace platform {

// Knows b, i, u, br, p, and font with color, size and face. Other tags fall away, and those left open end with the
// text. A "&" or "<" that begins nothing stands for itself.
StyledText readHtml(std::string_view html, const TextFormat& around);

}  // namespace platform
