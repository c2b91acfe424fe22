#pragma once

#include "platform/pictures/bitmap.h"

class SmallGame;

// Effects of the common table over their time, a row for each: on grass, and beside that on dark ground. One that
// changes its owner has a figure to play on. The table takes several pages, counted from 0; after the last comes null.
// It draws through that game, whose scene it hides meanwhile.
kv_Ref<platform::Bitmap> effectSheet(SmallGame& game, int page);
