#pragma once

#include <array>
#include <string>
#include <string_view>

#include "base/maths/geometry.h"

// Two numbers that the processor handles as one. Written and read as a whole, always: mixing that with single numbers
// in one place of memory makes it wait.
using kv_Pair [[gnu::vector_size(16)]] = double;

// A 4×4 matrix in columns: element 4c + r is column c, row r, and 12 to 14 are the translation. Appending applies the
// other one after this, prepending before.
// Nearly all are flat: they turn, scale and move in the plane only. Those keep and combine six numbers instead of
// sixteen, which is most of what makes drawing fast.
class kv_Matrix3D {
 public:
  using Raw = std::array<double, 16>;

  kv_Matrix3D() {}
  explicit kv_Matrix3D(const Raw& raw);
  // A flat one: where (1, 0) and (0, 1) go as directions, and (0, 0) as a point.
  kv_Matrix3D(kv_Pair xAxis, kv_Pair yAxis, kv_Pair origin) : m_xAxis(xAxis), m_yAxis(yAxis), m_origin(origin) {}
  kv_Matrix3D(const kv_Matrix3D& other) { *this = other; }
  kv_Matrix3D& operator=(const kv_Matrix3D& other) {
    m_xAxis = other.m_xAxis, m_yAxis = other.m_yAxis, m_origin = other.m_origin;
    m_flat = other.m_flat;
    if (!m_flat) m_rest = other.m_rest;
    return *this;
  }

  Raw raw() const;
  double operator[](int i) const { return raw()[std::size_t(i)]; }
  void set(int i, double value);
  bool operator==(const kv_Matrix3D& other) const { return raw() == other.raw(); }

  // Where the plane's (1, 0), (0, 1) and (0, 0) go, the first two as directions.
  kv_Pair xAxis() const { return m_xAxis; }
  kv_Pair yAxis() const { return m_yAxis; }
  kv_Pair origin() const { return m_origin; }
  bool flat() const { return m_flat; }

  void identity() { *this = kv_Matrix3D(); }
  void prepend(const kv_Matrix3D& m) { combine(m, *this); }
  void append(const kv_Matrix3D& m) { combine(*this, m); }
  // Becomes the matrix that applies the one and then the other.
  void combine(const kv_Matrix3D& first, const kv_Matrix3D& then) {
    if (!(first.m_flat & then.m_flat)) return combineAny(kv_Matrix3D(first), kv_Matrix3D(then));
    const kv_Pair x = then.m_xAxis, y = then.m_yAxis, origin = then.m_origin;
    const kv_Pair toX = first.m_xAxis, toY = first.m_yAxis, toOrigin = first.m_origin;
    m_xAxis = x * toX[0] + y * toX[1];
    m_yAxis = x * toY[0] + y * toY[1];
    m_origin = x * toOrigin[0] + y * toOrigin[1] + origin;
    m_flat = true;
  }
  void prependTranslation(double x, double y, double z = 0) {
    if (!m_flat || z != 0) return prepend(translation(x, y, z));
    m_origin += m_xAxis * x + m_yAxis * y;
  }
  void prependScale(double x, double y, double z = 1) {
    if (!m_flat || z != 1) return prepend(scale(x, y, z));
    m_xAxis *= x, m_yAxis *= y;
  }
  void prependRotation(double degrees, const kv_Vector3D& axis) { prepend(rotation(degrees, axis)); }
  void appendTranslation(double x, double y, double z = 0) { append(translation(x, y, z)); }
  void appendScale(double x, double y, double z = 1) { append(scale(x, y, z)); }
  void appendRotation(double degrees, const kv_Vector3D& axis) { append(rotation(degrees, axis)); }

  // False, and nothing changes, when there is no inverse.
  bool invert();
  // The point's w counts as 1.
  kv_Vector3D transformVector(const kv_Vector3D& point) const;

  static kv_Matrix3D translation(double x, double y, double z = 0);
  static kv_Matrix3D scale(double x, double y, double z = 1);
  static kv_Matrix3D rotation(double degrees, const kv_Vector3D& axis);

 private:
  [[gnu::cold]] void combineAny(kv_Matrix3D first, kv_Matrix3D then);

  kv_Pair m_xAxis{1, 0}, m_yAxis{0, 1}, m_origin{0, 0};
  bool m_flat = true;
  std::array<double, 10> m_rest;  // elements 2, 3, 6 to 11, 14 and 15; set only when not flat
};

namespace qd_Matrix3DHelper {
inline const kv_Matrix3D IDENTITY, FLIP_X = kv_Matrix3D::scale(-1, 1), FLIP_Y = kv_Matrix3D::scale(1, -1);

// The 16 elements joined by ", ".
std::string toString(const kv_Matrix3D& m);
// An empty text changes nothing; a part that is missing or no number reads as not-a-number, a blank one as 0.
void toValue(std::string_view text, kv_Matrix3D& out);

double GetTheta(const kv_Matrix3D& m);
// Replaces the x and y scale terms, whatever they were.
void ApplyScale(kv_Matrix3D& m, double s);
// Takes a rotation followed by an x and y scale apart; composing gives it back without its x and y translation.
void DecomposeToScaleRot(const kv_Matrix3D& m, kv_Matrix3D& scale, kv_Matrix3D& rotation);
void ComposeToMatrix(kv_Matrix3D& out, const kv_Matrix3D& scale, const kv_Matrix3D& rotation);

// Sixteen 64-bit reals.
void SerializeBinary(const kv_Matrix3D& m, kv_ByteWriter& out);
bool DeserializeBinary(kv_Matrix3D& m, kv_ByteReader& in);
}  // namespace qd_Matrix3DHelper
