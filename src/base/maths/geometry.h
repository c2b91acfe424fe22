#pragma once

#include <cmath>
#include <string>
#include <string_view>

class kv_ByteReader;
class kv_ByteWriter;
class kv_Matrix3D;

// Points, rectangles, vectors and 2D matrices: plain values, copied, compared and assigned as such. The helpers hold
// what is more than that, above all the forms in which files keep them.

struct kv_Point {
  double x = 0, y = 0;
  bool operator==(const kv_Point&) const = default;
};

struct kv_Rectangle {
  double x = 0, y = 0, width = 0, height = 0;
  bool operator==(const kv_Rectangle&) const = default;

  double left() const { return x; }
  double top() const { return y; }
  double right() const { return x + width; }
  double bottom() const { return y + height; }
  // Each moves one edge; the opposite one stays.
  void setLeft(double value) { width += x - value, x = value; }
  void setTop(double value) { height += y - value, y = value; }
  void setRight(double value) { width = value - x; }
  void setBottom(double value) { height = value - y; }

  bool isEmpty() const { return width <= 0 || height <= 0; }
  // Empty when the two don't overlap.
  kv_Rectangle intersection(const kv_Rectangle& other) const;
};

// Sums, products and comparisons leave w out.
struct kv_Vector3D {
  double x = 0, y = 0, z = 0, w = 0;

  kv_Vector3D operator+(const kv_Vector3D& b) const { return {x + b.x, y + b.y, z + b.z}; }
  kv_Vector3D operator-(const kv_Vector3D& b) const { return {x - b.x, y - b.y, z - b.z}; }
  kv_Vector3D operator*(double scale) const { return {x * scale, y * scale, z * scale}; }
  bool operator==(const kv_Vector3D& b) const { return x == b.x && y == b.y && z == b.z; }
  double length() const { return std::sqrt(x * x + y * y + z * z); }
  kv_Vector3D normalized() const {  // of length 1; the zero vector stays as it is
    const double size = length();
    return size > 0 ? kv_Vector3D{x / size, y / size, z / size} : kv_Vector3D{};
  }
  bool isFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }
};

// Maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct kv_Matrix {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  bool operator==(const kv_Matrix&) const = default;
  kv_Point transform(kv_Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
};

namespace qd_PointHelper {
inline constexpr kv_Point ZERO{0, 0}, IX{1, 0}, IY{0, 1}, UNIT{1, 1};

inline kv_Point Floor(kv_Point p) { return {std::floor(p.x), std::floor(p.y)}; }
inline double DistSQ(kv_Point a, kv_Point b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }
inline double Dist(kv_Point a, kv_Point b) { return std::sqrt(DistSQ(a, b)); }
inline kv_Point ScaleTo(kv_Point p, double sx, double sy) { return {p.x * sx, p.y * sy}; }

// Two 32-bit reals.
void SerializeBinary(const kv_Point& p, kv_ByteWriter& out);
bool DeserializeBinary(kv_Point& p, kv_ByteReader& in);
}  // namespace qd_PointHelper

namespace qd_RectangleHelper {
inline constexpr kv_Rectangle ZERO{};

void Scale(kv_Rectangle& r, double sx, double sy);
// All edges are inside. No rectangle holds nothing.
bool IsIn(const kv_Rectangle* r, double px, double py);
bool Index(const kv_Rectangle& r, double px, double py);
// The right and the bottom edge are outside.
bool IsInPoint(const kv_Rectangle& r, kv_Point p);
bool IsInVector3D(const kv_Rectangle& r, const kv_Vector3D& v);
bool IsInRect(const kv_Rectangle& outer, const kv_Rectangle& inner);
// Overlapping or touching.
bool IsInRectPart(const kv_Rectangle& a, const kv_Rectangle& b);
// The point is relative to the centre; the circle's line is outside.
bool IsInCircle(double radius, double px, double py);
// Turns a negative width or height round.
kv_Rectangle ConvCorrect(const kv_Rectangle& r);
// The bounds of the four corners after the matrix; Transform3D takes them at z = 0.
kv_Rectangle Transform(const kv_Matrix& matrix, const kv_Rectangle& r);
kv_Rectangle Transform3D(const kv_Matrix3D& matrix, const kv_Rectangle& r);
kv_Rectangle Union(const kv_Rectangle& a, const kv_Rectangle& b);
bool FitIn_Size(const kv_Rectangle& a, const kv_Rectangle& b);
bool Equal_Size(const kv_Rectangle& a, const kv_Rectangle& b);

// Four 32-bit reals: x, y, width, height, or the four edges.
void SerializeBinaryXYWH(const kv_Rectangle& r, kv_ByteWriter& out);
bool DeserializeBinaryXYWH(kv_Rectangle& r, kv_ByteReader& in);
void SerializeBinaryLTRB(const kv_Rectangle& r, kv_ByteWriter& out);
bool DeserializeBinaryLTRB(kv_Rectangle& r, kv_ByteReader& in);
}  // namespace qd_RectangleHelper

namespace qd_Vector3DHelper {
inline constexpr kv_Vector3D ZERO{}, X_AXIS{1, 0, 0}, Y_AXIS{0, 1, 0}, Z_AXIS{0, 0, 1};
inline constexpr kv_Vector3D INV_X_AXIS{-1, 0, 0}, INV_Y_AXIS{0, -1, 0}, INV_Z_AXIS{0, 0, -1};

inline double Dot(const kv_Vector3D& a, const kv_Vector3D& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// b × a: the negative of the usual product, which movers and missiles count on.
kv_Vector3D Cross(const kv_Vector3D& a, const kv_Vector3D& b);
double DistSQ(const kv_Vector3D& a, const kv_Vector3D& b);
double Dist(const kv_Vector3D& a, const kv_Vector3D& b);
double DistSQ2D(const kv_Vector3D& a, const kv_Vector3D& b);
double Dist2D(const kv_Vector3D& a, const kv_Vector3D& b);

// These give x and y; z and w are those of `rest`.
kv_Vector3D RotateXY_FromZ(double angle, const kv_Vector3D& a, kv_Vector3D rest = {});
kv_Vector3D TrimINT(const kv_Vector3D& a, kv_Vector3D rest = {});
kv_Vector3D TrimUnsignedINT(const kv_Vector3D& a, kv_Vector3D rest = {});
kv_Vector3D RandomDir2D(kv_Vector3D rest = {});

// From a to b, clockwise on the screen, 0 to 2π.
double AngleBetween2D(const kv_Vector3D& a, const kv_Vector3D& b);

// "x,y,z". A part that is missing or no number reads as not-a-number, a blank one as 0.
std::string toString(const kv_Vector3D& v);
kv_Vector3D toValue(std::string_view text);

// Three 64-bit reals; w is left alone.
void SerializeBinary(const kv_Vector3D& v, kv_ByteWriter& out);
bool DeserializeBinary(kv_Vector3D& v, kv_ByteReader& in);
}  // namespace qd_Vector3DHelper
