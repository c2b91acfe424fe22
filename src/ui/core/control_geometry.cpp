/*
 * Keeps a control's size, pivot and local matrix, converts points between a control and what is
 * above it, and aligns controls in their parents. A change of size only marks the subtree;
 * ValidateNow later works from parent to child, since each control is aligned in the bounds its
 * parent has by then. The position is held twice, in the matrix and in m_localPos, so code that
 * moves a control has to write both.
 */
#include <algorithm>

#include "base/maths/numbers.h"
#include "ui/core/control.h"

namespace {

// One axis of an alignment.
struct Axis {
  enum Rule { STAY, START, MIDDLE, END, STRETCH } rule;
  double from, room;              // the viewport
  double before, after, shift;    // the paddings
  int position, length, toPivot;  // the length as it is drawn

  double stretched() const { return room - (before + after); }
  int aligned() const {
    switch (rule) {
      case START:
      case STRETCH:
        return kv_ToInt(before + from + toPivot);
      case MIDDLE:
        // With a room of 800, a length of 200, no paddings, a shift of 10, from 0 and a pivot 100
        // inside, this gives 300 + 10 + 100 = 410.
        return kv_ToInt((stretched() - length) / 2 + shift + from + toPivot);
      case END:
        return kv_ToInt(room - length - after + from + toPivot);
      default:
        return position;
    }
  }
  // The size that a stretch asks for, unless it is drawn so already.
  std::optional<int> newSize() const {
    if (rule != STRETCH || stretched() == length) return std::nullopt;
    // Paddings wider than the room give 0: a room of 300 less 200 and 150 would be -50.
    return int(std::clamp<double>(stretched(), 0, kv_CoreControl::MAX_SIZE));
  }
};

// A combined value such as LEFT_TOP aligns nothing.
Axis::Rule ruleOf(int align, int start, int middle, int end, int stretch) {
  if (align == start) return Axis::START;
  if (align == middle) return Axis::MIDDLE;
  if (align == end) return Axis::END;
  return align == stretch ? Axis::STRETCH : Axis::STAY;
}

// Subtracting from 0 instead of negating keeps an offset of 0 from coming out as -0.
double fractionOf(int offset, int size) { return size == 0 ? 0 : (0 - double(offset)) / size; }

int offsetOf(double fraction, int size) {
  // Rounds down, so half of 101 is stored as -51 and not -50. The lower limit is -INT32_MAX
  // because the alignment negates the offset, and the negative of INT32_MIN does not fit an int.
  return kv_ToInt(std::clamp<double>(std::floor(-size * fraction), -INT32_MAX, INT32_MAX));
}

}  // namespace

// --- Place and size ---

void kv_CoreControl::setWidth(int width) {
  width = std::clamp(width, 0, MAX_SIZE);
  // The value is compared after clamping, so -5 on a width that is already 0 marks nothing.
  if (std::exchange(m_nWidth, width) != width) Validate();
}

void kv_CoreControl::setHeight(int height) {
  height = std::clamp(height, 0, MAX_SIZE);
  if (std::exchange(m_nHeight, height) != height) Validate();
}

int kv_CoreControl::local_x() const { return kv_ToInt(m_localPos.x); }

int kv_CoreControl::local_y() const { return kv_ToInt(m_localPos.y); }

void kv_CoreControl::Move(double dx, double dy) {
  m_localMatrix.appendTranslation(dx, dy);
  m_localPos = {m_localPos.x + dx, m_localPos.y + dy};
}

void kv_CoreControl::MoveTo(int px, int py) {
  // The matrix moves by whole units and keeps its fraction. The alignment calls this even for a
  // control that stays: one at 10.5 is sent to a neighbouring whole number, the difference
  // truncates to 0, and the matrix does not shift.
  m_localMatrix.appendTranslation(std::trunc(px - m_localPos.x), std::trunc(py - m_localPos.y));
  m_localPos = {double(px), double(py)};
}

// Replaces the whole matrix, so a rotation it had is lost.
void kv_CoreControl::place(double x, double y, double scaleX, double scaleY) {
  setLocalMatrix(kv_Matrix3D(kv_Pair{scaleX, 0}, kv_Pair{0, scaleY}, kv_Pair{x, y}));
}

void kv_CoreControl::setLocalMatrix(const kv_Matrix3D& matrix) {
  m_localMatrix = matrix;
  m_localPos = {matrix.origin()[0], matrix.origin()[1]};
}

double kv_CoreControl::pivot_x() const { return fractionOf(m_pivotX, m_nWidth); }

double kv_CoreControl::pivot_y() const { return fractionOf(m_pivotY, m_nHeight); }

// The fraction becomes an offset at the current width and is not kept: 0.5 at width 100 stores
// -50, which reads as 0.25 once the width is 200. Set the size first; at width 0 the offset is 0.
void kv_CoreControl::setPivot_x(double fraction) { m_pivotX = offsetOf(fraction, m_nWidth); }

void kv_CoreControl::setPivot_y(double fraction) { m_pivotY = offsetOf(fraction, m_nHeight); }

// --- Points ---

kv_Rectangle kv_CoreControl::GetLocalBound() const {
  return {double(m_pivotX), double(m_pivotY), double(m_nWidth), double(m_nHeight)};
}

bool kv_CoreControl::IsIn(int lx, int ly) const {
  return qd_RectangleHelper::IsInPoint(GetLocalBound(), {double(lx), double(ly)});
}

bool kv_CoreControl::CheckIsPicked(kv_Point point, bool bEnableCheck) const {
  const kv_Point local = GlobalToLocal(point);
  return !IsGone() && IsIn(kv_ToInt(local.x), kv_ToInt(local.y)) && (m_bEnable || !bEnableCheck);
}

// Goes down one level: the point is in the parent's coordinates, and the input handlers pass each
// result on to the children.
kv_Point kv_CoreControl::GlobalToLocal(kv_Point point) const {
  constexpr kv_Point NOWHERE{-1e9, -1e9};  // of a control that is scaled to nothing
  if (!m_localMatrix.flat()) {
    kv_Matrix3D inverse = m_localMatrix;
    if (!inverse.invert()) return NOWHERE;
    const kv_Vector3D local = inverse.transformVector({point.x, point.y});
    return {local.x, local.y};
  }
  // Solves the two axes for the point by their determinant. With axes (2, 0) and (0, 2), origin
  // (10, 10) and point (30, 50), the area is 4 and the local point (10, 20).
  const kv_Pair x = m_localMatrix.xAxis(), y = m_localMatrix.yAxis();
  const kv_Pair to = kv_Pair{point.x, point.y} - m_localMatrix.origin();
  const double area = x[0] * y[1] - x[1] * y[0];
  const kv_Point local{(to[0] * y[1] - to[1] * y[0]) / area, (to[1] * x[0] - to[0] * x[1]) / area};
  // An area of 0 gives infinities or NaN, and for both the comparison is false, so they end up as
  // NOWHERE.
  return std::abs(local.x) + std::abs(local.y) < -NOWHERE.x ? local : NOWHERE;
}

// The control's own matrix is not applied, so the point has to be in its parent's coordinates, as
// its position is. Without a parent there is no answer.
std::optional<kv_Point> kv_CoreControl::LocalToGlobal(kv_Point point) const {
  if (!Parent()) return std::nullopt;
  kv_Vector3D global{point.x, point.y};
  for (const kv_CoreControl* above = Parent(); above; above = above->Parent())
    global = above->m_localMatrix.transformVector(global);
  return kv_Point{global.x, global.y};
}

// --- Alignment ---

void kv_CoreControl::Validate() { markForAlignment(); }

void kv_CoreControl::markForAlignment() {
  m_needsAlignment = true;
  for (const auto& child : m_children) child->markForAlignment();
}

void kv_CoreControl::ValidateNow() {
  if (IsGone()) return;
  // Cleared first, because a stretch below may change the size and so mark this control and its
  // children again.
  m_needsAlignment = false;
  validate_alignment();
  const std::size_t count = m_children.size();
  // Aligning may change the list: children added meanwhile wait for another pass, a shorter list
  // ends the loop early, and the reference keeps the current child alive.
  for (std::size_t i = 0; i < std::min(count, m_children.size()); ++i) kv_Ref(m_children[i])->ValidateNow();
}

void kv_CoreControl::validate_alignment() {
  if (const kv_CoreControl* parent = Parent()) alignment_procedure(parent->GetLocalBound());
}

void kv_CoreControl::alignment_procedure(const kv_Rectangle& viewport) {
  using Align = kv_EAlignType;
  // The size with the scale in it: width 100 at scale 2 counts as 200.
  const kv_Pair drawn = m_localMatrix.xAxis() * double(m_nWidth) + m_localMatrix.yAxis() * double(m_nHeight);
  const Axis across{.rule = ruleOf(m_align_h, Align::LEFT, Align::CENTER, Align::RIGHT, Align::STRETCH_H),
                    .from = viewport.x,
                    .room = viewport.width,
                    .before = double(m_padding_left),
                    .after = double(m_padding_right),
                    .shift = double(m_padding_center),
                    .position = local_x(),
                    .length = kv_ToInt(drawn[0]),
                    .toPivot = m_nWidth == 0 ? 0 : -m_pivotX};
  const Axis down{.rule = ruleOf(m_align_v, Align::TOP, Align::MIDDLE, Align::BOTTOM, Align::STRETCH_V),
                  .from = viewport.y,
                  .room = viewport.height,
                  .before = double(m_padding_top),
                  .after = double(m_padding_bottom),
                  .shift = double(m_padding_middle),
                  .position = local_y(),
                  .length = kv_ToInt(drawn[1]),
                  .toPivot = m_nHeight == 0 ? 0 : -m_pivotY};
  MoveTo(across.aligned(), down.aligned());
  if (const auto size = across.newSize()) setWidth(*size);
  if (const auto size = down.newSize()) setHeight(*size);
}
