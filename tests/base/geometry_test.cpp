/*
 * Checks rectangles, vectors and matrices: their edge cases, their binary and text forms, and the
 * agreement of fast and general matrix arithmetic. Two sample matrices serve several tests, a flat
 * one that stays in the plane and a spatial one that does not. Matrices are stored column by
 * column, with the translation in elements 12 to 14. Results of trigonometry are compared with a
 * tolerance, while copies and stored values must match exactly.
 */
#include "base/maths/geometry.h"

#include <gtest/gtest.h>

#include <numbers>

#include "base/bytes.h"
#include "base/maths/matrix3d.h"

namespace {

void expectNear(const kv_Matrix3D& a, const kv_Matrix3D& b) {
  for (int i = 0; i < 16; ++i) EXPECT_NEAR(a[i], b[i], 1e-12) << "element " << i;
}

// All 16 elements count: it turns about two axes and moves in depth.
kv_Matrix3D spatial() {
  kv_Matrix3D m = kv_Matrix3D::rotation(40, {1, 2, 3});
  m.appendTranslation(5, 6, 7);
  // Element 3 makes w depend on x, so the last row is no longer 0, 0, 0, 1.
  m.set(3, 0.25);
  return m;
}

kv_Matrix3D flat() {
  kv_Matrix3D m = kv_Matrix3D::rotation(30, qd_Vector3DHelper::Z_AXIS);
  m.appendScale(2, 3);
  m.appendTranslation(10, 20);
  return m;
}

TEST(Geometry, RectangleTestsDifferInTheirEdges) {
  const kv_Rectangle r{0, 0, 10, 10};
  EXPECT_TRUE(qd_RectangleHelper::IsIn(&r, 10, 5));
  EXPECT_FALSE(qd_RectangleHelper::IsIn(nullptr, 0, 0));
  // The right edge, x = 10, is inside for IsIn() but outside for IsInPoint(); the top left corner
  // belongs to both.
  EXPECT_FALSE(qd_RectangleHelper::IsInPoint(r, {10, 5}));
  EXPECT_TRUE(qd_RectangleHelper::IsInPoint(r, {0, 0}));
  EXPECT_TRUE(qd_RectangleHelper::IsInRectPart(r, {10, 0, 5, 5}));
  EXPECT_FALSE(qd_RectangleHelper::IsInCircle(5, 3, 4));
  // Rectangles that merely touch have an empty intersection, though IsInRectPart() accepts the
  // same pair.
  EXPECT_TRUE(r.intersection({10, 0, 5, 5}).isEmpty());
  EXPECT_EQ(r.intersection({5, -5, 20, 10}), (kv_Rectangle{5, 0, 5, 5}));
  // A negative width is turned round: the left edge moves to 10 - 4 = 6.
  EXPECT_EQ(qd_RectangleHelper::ConvCorrect({10, 10, -4, 5}), (kv_Rectangle{6, 10, 4, 5}));
}

TEST(Geometry, BoundsOfATurnedRectangle) {
  const kv_Rectangle r{1, 2, 4, 6};
  // Maps x to 100 - y and y to x. The rectangle spans x 1 to 5 and y 2 to 8, so the result spans x
  // 92 to 98 and y 1 to 5.
  const kv_Matrix quarterTurn{0, 1, -1, 0, 100, 0};
  EXPECT_EQ(qd_RectangleHelper::Transform(quarterTurn, r), (kv_Rectangle{92, 1, 6, 4}));
  const kv_Matrix3D same({0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 100, 0, 0, 1});
  EXPECT_EQ(qd_RectangleHelper::Transform3D(same, r), (kv_Rectangle{92, 1, 6, 4}));
}

TEST(Geometry, AnglesGoClockwiseAndSurviveRounding) {
  using namespace qd_Vector3DHelper;
  const double pi = std::numbers::pi;
  EXPECT_DOUBLE_EQ(AngleBetween2D(X_AXIS, Y_AXIS), pi / 2);
  // The angle is directed and stays positive: the way back from a quarter turn is three quarters,
  // not -pi / 2.
  EXPECT_DOUBLE_EQ(AngleBetween2D(Y_AXIS, X_AXIS), 3 * pi / 2);
  // The two vectors are parallel. Rounding can push a computed cosine just above 1, for which
  // acos() gives NaN.
  for (double x = 0.1; x < 3; x += 0.1) EXPECT_FALSE(std::isnan(AngleBetween2D({x, 0.7, 0}, {3 * x, 2.1, 0}))) << x;
  // This is the opposite of the usual right-handed product, where X by Y gives +Z.
  EXPECT_EQ(Cross(X_AXIS, Y_AXIS), INV_Z_AXIS);
  const kv_Vector3D trimmed = TrimINT({-2.5, 2.5, 9}, {0, 0, 4});
  EXPECT_EQ(trimmed, (kv_Vector3D{-2, 3, 4}));
}

TEST(Geometry, BinaryForms) {
  kv_ByteWriter out;
  qd_PointHelper::SerializeBinary({1.1, 2.2}, out);
  qd_RectangleHelper::SerializeBinaryXYWH({1, 2, 3, 4}, out);
  qd_RectangleHelper::SerializeBinaryLTRB({10, 20, 20, 40}, out);
  qd_Vector3DHelper::SerializeBinary({1.1, 2.2, 3.3, 4.4}, out);
  qd_Matrix3DHelper::SerializeBinary(spatial(), out);
  // Points and rectangles are stored as floats, vectors and matrices as doubles. The vector takes
  // 24 bytes, three doubles, because w is not written.
  EXPECT_EQ(out.bytes.size(), 8u + 16 + 16 + 24 + 128);
  // Offset 32 is 8 for the point, 16 for the first rectangle and 8 for left and top of the second.
  EXPECT_EQ(out.bytes.substr(32, 4), std::string("\0\0\xF0\x41", 4));  // right = 30

  kv_Point p;
  kv_Rectangle r, edges{7, 7, 7, 7};
  kv_Vector3D v{0, 0, 0, 9};
  kv_Matrix3D m;
  kv_ByteReader in(out.bytes);
  EXPECT_TRUE(qd_PointHelper::DeserializeBinary(p, in) && qd_RectangleHelper::DeserializeBinaryXYWH(r, in) &&
              qd_RectangleHelper::DeserializeBinaryLTRB(edges, in) && qd_Vector3DHelper::DeserializeBinary(v, in) &&
              qd_Matrix3DHelper::DeserializeBinary(m, in));
  // The values went through a float, so 1.1 as a double would not compare equal.
  EXPECT_EQ(p, (kv_Point{1.1f, 2.2f}));
  EXPECT_EQ(r, (kv_Rectangle{1, 2, 3, 4}));
  EXPECT_EQ(edges, (kv_Rectangle{10, 20, 20, 40}));
  EXPECT_EQ(v, (kv_Vector3D{1.1, 2.2, 3.3}));
  // Reading leaves w as it was before.
  EXPECT_EQ(v.w, 9);
  EXPECT_EQ(m, spatial());
  // The input is used up. A failed read reports false and must not touch the matrix.
  EXPECT_FALSE(qd_Matrix3DHelper::DeserializeBinary(m, in));
  EXPECT_EQ(m, spatial());
}

TEST(Geometry, TextForms) {
  EXPECT_EQ(qd_Vector3DHelper::toString({1, 0.5, -2}), "1,0.5,-2");
  // Blanks are ignored. The second part is there but empty and gives 0; the third is missing and
  // gives NaN.
  const kv_Vector3D v = qd_Vector3DHelper::toValue(" 3 ,");
  EXPECT_EQ(v.x, 3);
  EXPECT_EQ(v.y, 0);
  EXPECT_TRUE(std::isnan(v.z));

  const std::string identity = "1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1";
  EXPECT_EQ(qd_Matrix3DHelper::toString({}), identity);
  kv_Matrix3D m = spatial();
  // An empty text leaves the matrix unchanged.
  qd_Matrix3DHelper::toValue("", m);
  EXPECT_EQ(m, spatial());
  qd_Matrix3DHelper::toValue(identity, m);
  EXPECT_TRUE(m.flat());
  qd_Matrix3DHelper::toValue(qd_Matrix3DHelper::toString(spatial()), m);
  EXPECT_EQ(m, spatial());
}

// A flat matrix takes a short way through each operation; the long way must give the same.
TEST(Geometry, FlatAndSpatialMatricesAgree) {
  // The full product, in which "first" acts on a vector before "then". Element 13, for example,
  // combines row 1 of "then" with column 3 of "first".
  const auto longWay = [](const kv_Matrix3D& first, const kv_Matrix3D& then) {
    kv_Matrix3D::Raw product{};
    for (int i = 0; i < 16; ++i)
      for (int k = 0; k < 4; ++k) product[std::size_t(i)] += then[4 * k + i % 4] * first[i / 4 * 4 + k];
    return kv_Matrix3D(product);
  };
  for (const auto& a : {flat(), spatial()})
    for (const auto& b : {flat(), spatial()}) {
      kv_Matrix3D m = a;
      m.append(b);
      expectNear(m, longWay(a, b));
      m = a;
      m.prepend(b);
      expectNear(m, longWay(b, a));
      kv_Matrix3D inverse = a;
      EXPECT_TRUE(inverse.invert());
      inverse.append(a);
      // {} is the identity, which a matrix and its inverse must give.
      expectNear(inverse, {});
    }
  for (const auto& a : {flat(), spatial()}) {
    kv_Matrix3D m = a;
    m.prependTranslation(3, 4);
    m.prependScale(5, 6);
    // What is prepended acts before what is already there, so the last call acts first: scale,
    // translation, then a.
    expectNear(m, longWay(longWay(kv_Matrix3D::scale(5, 6), kv_Matrix3D::translation(3, 4)), a));
    const kv_Vector3D moved = a.transformVector({1, 2, 3});
    EXPECT_NEAR(moved.y, a[1] + 2 * a[5] + 3 * a[9] + a[13], 1e-12);
  }
  EXPECT_TRUE(flat().flat());
  EXPECT_FALSE(spatial().flat());
}

TEST(Geometry, ScaleAndRotationComeApartAndTogether) {
  kv_Matrix3D scale, rotation, whole, expected = flat();
  qd_Matrix3DHelper::DecomposeToScaleRot(expected, scale, rotation);
  // flat() scales after it turns, so 2 and 3 are the lengths of the matrix rows, not of its
  // columns.
  EXPECT_NEAR(scale[0], 2, 1e-12);
  EXPECT_NEAR(scale[5], 3, 1e-12);
  qd_Matrix3DHelper::ComposeToMatrix(whole, scale, rotation);
  // Taking the matrix apart drops the translation, so it is removed from the expected value too.
  expected.set(12, 0);
  expected.set(13, 0);
  expectNear(whole, expected);
}

}  // namespace
