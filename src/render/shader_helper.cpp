/*
 * Builds camera and projection matrices, and works out texture sizes, picture scales and clip
 * areas. The functions keep no state. Matrices hold their translation in the last four numbers.
 */
#include "render/shader_helper.h"

#include <algorithm>
#include <bit>

namespace qd_ShaderHelper {
namespace {

// The usual product; that of qd_Vector3DHelper is its negative.
kv_Vector3D cross(const kv_Vector3D& a, const kv_Vector3D& b) { return qd_Vector3DHelper::Cross(b, a); }
kv_Vector3D normalise(const kv_Vector3D& v) { return v * (1 / v.length()); }

int nextPower(int size) { return int(std::bit_ceil(unsigned(size))); }
// A tie goes up: 90 becomes 64, but 96, halfway between 64 and 128, becomes 128.
int nearestPower(int size) {
  const int below = int(std::bit_floor(unsigned(size)));
  return size - below < 2 * below - size ? below : 2 * below;
}

}  // namespace

kv_Matrix3D Matrix3DLookAtLH(const kv_Vector3D& eye, const kv_Vector3D& at, const kv_Vector3D& up) {
  // The eye and its aim must differ, and up must not be parallel to the line between them, or a
  // vector of length 0 would be normalised.
  const kv_Vector3D f = normalise(at - eye), r = normalise(cross(up, f)), u = cross(f, r);
  const auto away = [&eye](const kv_Vector3D& axis) { return -qd_Vector3DHelper::Dot(axis, eye); };
  return kv_Matrix3D({r.x, u.x, f.x, 0, r.y, u.y, f.y, 0, r.z, u.z, f.z, 0, away(r), away(u), away(f), 1});
}

kv_Matrix3D Matrix3DOrthoLH(double width, double height, double near, double far) {
  return Matrix3DOrthoOffCenterLH(-width / 2, width / 2, -height / 2, height / 2, near, far);
}

// Maps l to -1 and r to 1, and likewise b and t. With l = 0 and r = 800, x is scaled by 0.0025 and
// moved by -1, so 800 lands on 1. No two opposite sides may be equal.
kv_Matrix3D Matrix3DOrthoOffCenterLH(double l, double r, double b, double t, double near, double far) {
  return kv_Matrix3D({2 / (r - l), 0, 0, 0, 0, 2 / (t - b), 0, 0, 0, 0, 1 / (far - near), 0, (l + r) / (l - r),
                      (t + b) / (b - t), near / (near - far), 1});
}

int ConvTextureSize(int size, std::uint32_t options, int max) {
  if (size <= 0) return 0;
  size = std::min(size, MAX_TEXTURE_SIDE);
  // BEST_QUALITY wins over BEST_FIT. DEFAULT holds neither bit, so 40 goes up to 64, while 80 goes
  // down to 64.
  const bool up = options & BEST_QUALITY || (!(options & BEST_FIT) && size < 64);
  return std::min(up ? nextPower(size) : nearestPower(size), max);
}

kv_Point GetTextureScale(int imgWidth, int imgHeight, int texWidth, int texHeight, std::uint32_t options) {
  const bool differs = imgWidth != texWidth || imgHeight != texHeight;
  const bool larger = imgWidth > texWidth || imgHeight > texHeight;
  // NO_SCALE beats the rest, and SCALE_DOWN hides SCALE. By default a picture 80 wide and high in
  // a texture of 64 gets 0.8, and one of 40 stays at 1.
  if (options & NO_SCALE || !(options & SCALE_DOWN ? larger : options & SCALE && differs)) return {1, 1};
  return {double(texWidth) / imgWidth, double(texHeight) / imgHeight};
}

std::optional<kv_Rectangle> ConvScissorRectangle(const kv_Rectangle& clip, const kv_Matrix3D& matrix,
                                                 const kv_Rectangle& screen) {
  const kv_Rectangle visible = qd_RectangleHelper::Transform3D(matrix, clip).intersection(screen);
  if (visible.isEmpty()) return std::nullopt;
  return visible;
}

}  // namespace qd_ShaderHelper
