/*
 * Does the matrix work that needs all sixteen elements, and the helpers built on it. Such work is
 * unpacked by raw(), done on the full array and packed again by the constructor, which decides
 * anew whether the result is flat. A flat matrix leaves m_rest unset, so elements have to be read
 * through raw().
 */
#include "base/maths/matrix3d.h"

#include <numbers>

#include "base/bytes.h"
#include "base/maths/numbers.h"

namespace {
// In the order of m_rest: the two ones are elements 10 and 15.
constexpr std::array<double, 10> flatRest{0, 0, 0, 0, 0, 0, 1, 0, 0, 1};
}

kv_Matrix3D::kv_Matrix3D(const Raw& m)
    : m_xAxis{m[0], m[1]}, m_yAxis{m[4], m[5]}, m_origin{m[12], m[13]}, m_rest{m[2], m[3],  m[6],  m[7],  m[8],
                                                                               m[9], m[10], m[11], m[14], m[15]} {
  // The comparison is exact: translation(3, 4, 0) is flat, but with a z of 1e-12 it isn't.
  m_flat = m_rest == flatRest;
}

kv_Matrix3D::Raw kv_Matrix3D::raw() const {
  const auto& r = m_flat ? flatRest : m_rest;
  return {m_xAxis[0], m_xAxis[1], r[0], r[1], m_yAxis[0],  m_yAxis[1],  r[2], r[3],
          r[4],       r[5],       r[6], r[7], m_origin[0], m_origin[1], r[8], r[9]};
}

void kv_Matrix3D::set(int i, double value) {
  Raw changed = raw();
  changed[std::size_t(i)] = value;
  *this = kv_Matrix3D(changed);
}

void kv_Matrix3D::combineAny(kv_Matrix3D first, kv_Matrix3D then) {
  const Raw a = then.raw(), b = first.raw();
  Raw product{};
  // Element i is row i % 4 of `then` times column i / 4 of `first`, so that `first` acts on a
  // point before `then` does.
  for (std::size_t i = 0; i < 16; ++i)
    for (std::size_t k = 0; k < 4; ++k) product[i] += a[4 * k + i % 4] * b[i / 4 * 4 + k];
  *this = kv_Matrix3D(product);
}

bool kv_Matrix3D::invert() {
  // Gauss and Jordan, with the largest number of the column as pivot.
  Raw from = raw(), to = kv_Matrix3D().raw();
  const auto at = [](Raw& m, std::size_t row, std::size_t column) -> double& { return m[4 * column + row]; };
  for (std::size_t step = 0; step < 4; ++step) {
    std::size_t pivot = step;
    for (std::size_t row = step + 1; row < 4; ++row)
      if (std::abs(at(from, row, step)) > std::abs(at(from, pivot, step))) pivot = row;
    const double divisor = at(from, pivot, step);
    // The pivot is the largest left in its column, so a zero means that there is no inverse. Only
    // local copies have changed by now.
    if (divisor == 0 || !std::isfinite(divisor)) return false;
    for (std::size_t column = 0; column < 4; ++column) {
      std::swap(at(from, pivot, column), at(from, step, column));
      // `to` goes through each row step that `from` does; once `from` is the identity, `to` is the
      // inverse.
      std::swap(at(to, pivot, column), at(to, step, column));
      at(from, step, column) /= divisor;
      at(to, step, column) /= divisor;
    }
    for (std::size_t row = 0; row < 4; ++row) {
      // A copy, since the loop below clears this very element at column = step, and the later
      // columns still need it.
      const double factor = at(from, row, step);
      if (row == step || factor == 0) continue;
      for (std::size_t column = 0; column < 4; ++column) {
        at(from, row, column) -= factor * at(from, step, column);
        at(to, row, column) -= factor * at(to, step, column);
      }
    }
  }
  *this = kv_Matrix3D(to);
  return true;
}

kv_Vector3D kv_Matrix3D::transformVector(const kv_Vector3D& p) const {
  if (m_flat) {
    const kv_Pair q = m_xAxis * p.x + m_yAxis * p.y + m_origin;
    return {q[0], q[1], p.z, 1};
  }
  const Raw m = raw();
  // Row r times (x, y, z, 1). The resulting w is handed back, not divided by.
  const auto row = [&](std::size_t r) { return m[r] * p.x + m[4 + r] * p.y + m[8 + r] * p.z + m[12 + r]; };
  return {row(0), row(1), row(2), row(3)};
}

kv_Matrix3D kv_Matrix3D::translation(double x, double y, double z) {
  return kv_Matrix3D(Raw{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, 1});
}

kv_Matrix3D kv_Matrix3D::scale(double x, double y, double z) {
  return kv_Matrix3D(Raw{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1});
}

kv_Matrix3D kv_Matrix3D::rotation(double degrees, const kv_Vector3D& axis) {
  const double length = axis.length(), radians = degrees * std::numbers::pi / 180;
  if (length == 0) return {};
  const double x = axis.x / length, y = axis.y / length, z = axis.z / length;
  const double c = std::cos(radians), s = std::sin(radians), t = 1 - c;
  // Each line of four is a column. 90 degrees about Z_AXIS takes (1, 0) to (0, 1).
  return kv_Matrix3D(Raw{t * x * x + c, t * x * y + s * z, t * x * z - s * y, 0,  //
                         t * x * y - s * z, t * y * y + c, t * y * z + s * x, 0,  //
                         t * x * z + s * y, t * y * z - s * x, t * z * z + c, 0,  //
                         0, 0, 0, 1});
}

namespace qd_Matrix3DHelper {

std::string toString(const kv_Matrix3D& m) {
  std::string text;
  for (double element : m.raw()) text += (text.empty() ? "" : ", ") + kv_NumberText(element);
  return text;
}

void toValue(std::string_view text, kv_Matrix3D& out) {
  if (text.empty()) return;
  kv_Matrix3D::Raw raw;
  kv_TextNumbers(text, raw);
  out = kv_Matrix3D(raw);
}

// This is minus the angle given to rotation(): 90 degrees about Z_AXIS has m[4] = -1 and m[0] = 0,
// which gives -π/2.
double GetTheta(const kv_Matrix3D& m) { return std::atan2(m[4], m[0]); }

void ApplyScale(kv_Matrix3D& m, double s) {
  m.set(0, s);
  m.set(5, s);
}

void DecomposeToScaleRot(const kv_Matrix3D& m, kv_Matrix3D& scale, kv_Matrix3D& rotation) {
  const double theta = -GetTheta(m), s = std::sin(theta), c = std::cos(theta);
  const kv_Matrix3D whole = m;  // m may be one of the results
  // With a rotation followed by a scale, m[0] is sx cos and m[4] is -sx sin, so the first sum
  // gives sx; the second gives sy likewise. The x scale never comes out negative: scale(-1, 1)
  // splits into scale(1, -1) and a half turn.
  scale = kv_Matrix3D::scale(whole[0] * c - whole[4] * s, whole[1] * s + whole[5] * c);
  rotation = whole;
  rotation.set(12, 0);
  rotation.set(13, 0);
  kv_Matrix3D back = scale;
  // Undoing the scale leaves the rotation. When a scale is 0 it can't be undone, and the matrix
  // stays whole but for its x and y translation.
  if (back.invert()) rotation.append(back);
}

void ComposeToMatrix(kv_Matrix3D& out, const kv_Matrix3D& scale, const kv_Matrix3D& rotation) {
  // Built aside, so that `out` may be `scale` or `rotation` itself.
  kv_Matrix3D composed = scale;
  composed.prepend(rotation);
  out = composed;
}

void SerializeBinary(const kv_Matrix3D& m, kv_ByteWriter& out) {
  for (double element : m.raw()) out.f64(element);
}

bool DeserializeBinary(kv_Matrix3D& m, kv_ByteReader& in) {
  kv_Matrix3D::Raw raw;
  for (double& element : raw) element = in.f64();
  if (in.ok()) m = kv_Matrix3D(raw);
  return in.ok();
}

}  // namespace qd_Matrix3DHelper
