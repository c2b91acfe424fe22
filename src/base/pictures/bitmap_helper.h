#pragma once

#include <string>

#include "platform/pictures/bitmap.h"
#include "platform/pictures/shape.h"

namespace platform {
class BitmapView;
}

namespace qd_BitmapHelper {

using Image = kv_Ref<platform::Bitmap>;

// Transparent ones to stand in for a picture. Shared: not to be changed or disposed of.
const Image& EMPTY_2x2();
const Image& EMPTY_4x4();
const Image& EMPTY_8x8();

// False for none, a disposed one and one with a side of a single pixel.
bool IsValid(const platform::Bitmap* source);

// As PNG. False on any error; an older file is then still whole.
bool SaveToFile(const platform::Bitmap& source, const std::string& target, bool bConvertPremultipliedAlpha = false);
// The hit mask of a picture: width and height, then a bit a pixel, set where it is not fully transparent.
bool SaveToRawFile(const platform::Bitmap& source, const std::string& target);

// With its colours multiplied by alpha, as if they were straight ones.
Image Convert_PremultipliedAlpha(const platform::Bitmap& source);
// Equal but for a few pixels; a difference of 1 in a channel never counts.
bool CompareBitmapDataDirty(const platform::Bitmap* lhs, const platform::Bitmap* rhs);

Image CreateEmpty(int w, int h);  // white, crossed out in red
// The picture centred and as large as fits, over red or over a checker pattern.
Image CreateThumnail(const platform::Bitmap& bmd, int w, int h);
Image CreateThumnailBlankLayer(const platform::Bitmap& bmd, int w, int h);
kv_Ref<platform::Shape> BlankLayerPattern(int w, int h);

// Clears what lies outside the circle that fits into the square of the picture's width.
void MaskingCircle(platform::Bitmap* source);

// Changes the picture that is shown. False without one, and for what is no kv_BitmapFilterType.
bool ProcessingFilter(platform::BitmapView& bitmap, int eBitmapFilterType);

}  // namespace qd_BitmapHelper
