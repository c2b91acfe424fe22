#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/matrix3d.h"

namespace qd_ShaderHelper {

// How a camera at `eye` sees the world; z grows away from it.
kv_Matrix3D Matrix3DLookAtLH(const kv_Vector3D& eye, const kv_Vector3D& at, const kv_Vector3D& up);
// From a box of this size around the origin to clip space, z from 0 (near) to 1 (far).
kv_Matrix3D Matrix3DOrthoLH(double width, double height, double near, double far);
kv_Matrix3D Matrix3DOrthoOffCenterLH(double l, double r, double b, double t, double near, double far);

// How pictures become textures, whose sides are powers of two.
enum TextureSizeOption : std::uint32_t {
  BEST_FIT = 0x02,      // the nearest power of two
  BEST_QUALITY = 0x04,  // the next one up
  NO_SCALE = 0x10,
  SCALE_DOWN = 0x20,  // when the picture is larger than its texture
  SCALE = 0x40,       // whenever the sizes differ
  DEFAULT = 0x21,     // up below 64 and nearest from there on, so that large pictures may shrink
};
inline constexpr int MAX_TEXTURE_SIDE = 2048;  // whatever larger maximum is asked for
int ConvTextureSize(int inputSize, std::uint32_t options = DEFAULT, int max = MAX_TEXTURE_SIDE);
kv_Point GetTextureScale(int imgWidth, int imgHeight, int texWidth, int texHeight, std::uint32_t options = DEFAULT);

// Where on the screen a rectangle of a drawable is to be clipped; nothing when it lies outside.
std::optional<kv_Rectangle> ConvScissorRectangle(const kv_Rectangle& clip, const kv_Matrix3D& matrix,
                                                 const kv_Rectangle& screen);

}  // namespace qd_ShaderHelper
