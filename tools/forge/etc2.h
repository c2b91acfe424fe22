#pragma once

#include <string>

#include "platform/bitmap.h"

// The picture as ETC2 blocks of 4 x 4 texels, in straight colours: 8 bytes each, or 16 with alpha. Its sides are
// multiples of 4.
std::string encodeEtc2(const platform::Bitmap& picture, bool alpha);
