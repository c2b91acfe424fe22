/*
 * Saves a bitmap and turns a failed save into an exception naming the path.
 */
#pragma once

#include <stdexcept>
#include <string>

#include "base/pictures/bitmap_helper.h"

inline void writePictureOrThrow(const platform::Bitmap& picture, const std::string& path) {
  if (!qd_BitmapHelper::SaveToFile(picture, path)) throw std::runtime_error("cannot write " + path);
}
