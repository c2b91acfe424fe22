#pragma once

#include <span>

#include "platform/bitmap.h"

class SmallGame;

// Effects of the common table over their time, a row for each: on grass, and beside that on dark ground. One that
// changes its owner has a figure to play on. Without keys it shows all. It draws through that game, whose scene it
// hides meanwhile.
kv_Ref<platform::Bitmap> effectSheet(SmallGame& game, std::span<const int> keys = {});
