/*
 * Computes with points, rectangles and vectors, and writes and reads them as bytes or text.
 * Rectangles that go through a matrix pass boundsAfter, which maps the four corners and hands them
 * to bounds. The byte readers take all their numbers first and then ask whether the reader is
 * still ok, so a failed read leaves the target as it was. The tests for being inside differ in
 * which edges count, so one can't stand in for another.
 */
#include "base/maths/geometry.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "base/bytes.h"
#include "base/maths/matrix3d.h"
#include "base/maths/numbers.h"
#include "platform/clock.h"

kv_Rectangle kv_Rectangle::intersection(const kv_Rectangle& other) const {
  const double l = std::max(left(), other.left()), t = std::max(top(), other.top());
  const double r = std::min(right(), other.right()), b = std::min(bottom(), other.bottom());
  // Touching isn't overlapping: 0 to 10 and 10 to 20 give l = r = 10, and so the empty rectangle
  // at the origin.
  if (r <= l || b <= t) return {};
  return {l, t, r - l, b - t};
}

namespace qd_PointHelper {

void SerializeBinary(const kv_Point& p, kv_ByteWriter& out) {
  out.f32(float(p.x));
  out.f32(float(p.y));
}

bool DeserializeBinary(kv_Point& p, kv_ByteReader& in) {
  // Separate declarators run in order, so x is read before y, as SerializeBinary wrote them.
  const double x = in.f32(), y = in.f32();
  if (in.ok()) p = {x, y};
  return in.ok();
}

}  // namespace qd_PointHelper

namespace qd_RectangleHelper {
namespace {

kv_Rectangle bounds(const std::array<kv_Point, 4>& corners) {
  const auto [left, right] = std::ranges::minmax(corners, {}, &kv_Point::x);
  const auto [top, bottom] = std::ranges::minmax(corners, {}, &kv_Point::y);
  return {left.x, top.y, right.x - left.x, bottom.y - top.y};
}

template <class Map>
kv_Rectangle boundsAfter(const Map& map, const kv_Rectangle& r) {
  // Two corners wouldn't do once the map turns: with (x, y) going to (-y, x), a 2 by 1 rectangle
  // at the origin spans x from -1 to 0 and y from 0 to 2.
  return bounds(
      {map(r.left(), r.top()), map(r.right(), r.top()), map(r.left(), r.bottom()), map(r.right(), r.bottom())});
}

}  // namespace

void Scale(kv_Rectangle& r, double sx, double sy) { r = {r.x * sx, r.y * sy, r.width * sx, r.height * sy}; }

bool IsIn(const kv_Rectangle* r, double px, double py) { return r && Index(*r, px, py); }

bool Index(const kv_Rectangle& r, double px, double py) {
  return r.x <= px && px <= r.right() && r.y <= py && py <= r.bottom();
}

bool IsInPoint(const kv_Rectangle& r, kv_Point p) {
  // Half-open, so neighbours share no point: of 0 to 10 and 10 to 20, only the second holds x =
  // 10.
  return r.x <= p.x && p.x < r.right() && r.y <= p.y && p.y < r.bottom();
}

bool IsInVector3D(const kv_Rectangle& r, const kv_Vector3D& v) { return IsInPoint(r, {v.x, v.y}); }

bool IsInRect(const kv_Rectangle& outer, const kv_Rectangle& inner) {
  return outer.x <= inner.x && outer.y <= inner.y && outer.right() >= inner.right() && outer.bottom() >= inner.bottom();
}

bool IsInRectPart(const kv_Rectangle& a, const kv_Rectangle& b) {
  return a.x <= b.right() && a.right() >= b.x && a.y <= b.bottom() && a.bottom() >= b.y;
}

bool IsInCircle(double radius, double px, double py) { return radius * radius > px * px + py * py; }

kv_Rectangle ConvCorrect(const kv_Rectangle& r) {
  // {10, 0, -4, 3} has its right edge at 6 and becomes {6, 0, 4, 3}.
  return {std::min(r.left(), r.right()), std::min(r.top(), r.bottom()), std::abs(r.width), std::abs(r.height)};
}

kv_Rectangle Transform(const kv_Matrix& matrix, const kv_Rectangle& r) {
  return boundsAfter([&](double x, double y) { return matrix.transform({x, y}); }, r);
}

kv_Rectangle Transform3D(const kv_Matrix3D& matrix, const kv_Rectangle& r) {
  const auto map = [&](double x, double y) {
    // These three pairs hold the x and y rows even when the matrix isn't flat, so the sum is right
    // for both kinds. There is no division by w.
    const kv_Pair p = matrix.xAxis() * x + matrix.yAxis() * y + matrix.origin();
    return kv_Point{p[0], p[1]};
  };
  return boundsAfter(map, r);
}

kv_Rectangle Union(const kv_Rectangle& a, const kv_Rectangle& b) {
  // An empty rectangle counts too: ZERO and {5, 5, 1, 1} give {0, 0, 6, 6}.
  const double l = std::min(a.left(), b.left()), t = std::min(a.top(), b.top());
  return {l, t, std::max(a.right(), b.right()) - l, std::max(a.bottom(), b.bottom()) - t};
}

bool FitIn_Size(const kv_Rectangle& a, const kv_Rectangle& b) { return a.width >= b.width && a.height >= b.height; }

bool Equal_Size(const kv_Rectangle& a, const kv_Rectangle& b) { return a.width == b.width && a.height == b.height; }

void SerializeBinaryXYWH(const kv_Rectangle& r, kv_ByteWriter& out) {
  for (double value : {r.x, r.y, r.width, r.height}) out.f32(float(value));
}

bool DeserializeBinaryXYWH(kv_Rectangle& r, kv_ByteReader& in) {
  const double x = in.f32(), y = in.f32(), width = in.f32(), height = in.f32();
  if (in.ok()) r = {x, y, width, height};
  return in.ok();
}

void SerializeBinaryLTRB(const kv_Rectangle& r, kv_ByteWriter& out) {
  for (double value : {r.left(), r.top(), r.right(), r.bottom()}) out.f32(float(value));
}

bool DeserializeBinaryLTRB(kv_Rectangle& r, kv_ByteReader& in) {
  const double left = in.f32(), top = in.f32(), right = in.f32(), bottom = in.f32();
  if (in.ok()) r = {left, top, right - left, bottom - top};
  return in.ok();
}

}  // namespace qd_RectangleHelper

namespace qd_Vector3DHelper {

kv_Vector3D Cross(const kv_Vector3D& a, const kv_Vector3D& b) {
  // X_AXIS and Y_AXIS give (0, 0, -1). AngleBetween2D reads the sense of the turn from this sign.
  return {b.y * a.z - b.z * a.y, b.z * a.x - b.x * a.z, b.x * a.y - b.y * a.x};
}

double DistSQ(const kv_Vector3D& a, const kv_Vector3D& b) { return Dot(a - b, a - b); }
double Dist(const kv_Vector3D& a, const kv_Vector3D& b) { return std::sqrt(DistSQ(a, b)); }
double DistSQ2D(const kv_Vector3D& a, const kv_Vector3D& b) {
  return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}
double Dist2D(const kv_Vector3D& a, const kv_Vector3D& b) { return std::sqrt(DistSQ2D(a, b)); }

kv_Vector3D RotateXY_FromZ(double angle, const kv_Vector3D& a, kv_Vector3D rest) {
  const double c = std::cos(angle), s = std::sin(angle);
  return {a.x * c - a.y * s, a.x * s + a.y * c, rest.z, rest.w};
}

kv_Vector3D TrimINT(const kv_Vector3D& a, kv_Vector3D rest) { return {kv_Round(a.x), kv_Round(a.y), rest.z, rest.w}; }

kv_Vector3D TrimUnsignedINT(const kv_Vector3D& a, kv_Vector3D rest) {
  return {std::max(kv_Round(a.x), 0.0), std::max(kv_Round(a.y), 0.0), rest.z, rest.w};
}

kv_Vector3D RandomDir2D(kv_Vector3D rest) {
  return RotateXY_FromZ(platform::random() * 2 * std::numbers::pi, X_AXIS, rest);
}

double AngleBetween2D(const kv_Vector3D& a, const kv_Vector3D& b) {
  // Rounding can bring the cosine of parallel vectors above 1, where there is no angle.
  const double angle = std::acos(std::clamp(Dot(a, b) / (a.length() * b.length()), -1.0, 1.0));
  // The arc cosine covers only 0 to π; a positive z says that b lies in the other half turn. From
  // Y_AXIS to X_AXIS z is 1, so π/2 becomes 3π/2. The cosine takes in the z parts and divides by
  // both lengths, so the vectors must lie in the plane and not be zero.
  return Cross(a, b).z > 0 ? 2 * std::numbers::pi - angle : angle;
}

std::string toString(const kv_Vector3D& v) {
  return kv_NumberText(v.x) + "," + kv_NumberText(v.y) + "," + kv_NumberText(v.z);
}

kv_Vector3D toValue(std::string_view text) {
  std::array<double, 3> parts;
  // Fills every element, with not-a-number where the text runs out, so the array needs no start
  // values.
  kv_TextNumbers(text, parts);
  return {parts[0], parts[1], parts[2]};
}

void SerializeBinary(const kv_Vector3D& v, kv_ByteWriter& out) {
  for (double value : {v.x, v.y, v.z}) out.f64(value);
}

bool DeserializeBinary(kv_Vector3D& v, kv_ByteReader& in) {
  const double x = in.f64(), y = in.f64(), z = in.f64();
  if (in.ok()) v = {x, y, z, v.w};
  return in.ok();
}

}  // namespace qd_Vector3DHelper
