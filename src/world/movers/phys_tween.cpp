/*
 * Turns the progress of a tween into changes of a matrix. InitTransform stores the values and the
 * curve and sets the progress back to 0; after that, InUpdate gives the change since the ratio
 * before, and the two kinds append it to the caller's matrix. A rotation needs InitialUpdate
 * first, since that alone applies its start value.
 */
#include "world/movers/phys_tween.h"

#include "model/action_records.h"

bool kv_PhysTweenBase::IsValidType(int tweenType) {
  return tweenType == VPhysicsTweenType::Scale || tweenType == VPhysicsTweenType::Rotate;
}

std::unique_ptr<kv_PhysTweenBase> kv_PhysTweenBase::fromPool(int tweenType) {
  if (!IsValidType(tweenType)) return nullptr;
  if (tweenType == VPhysicsTweenType::Scale) return std::make_unique<kv_PhysTweenScale>();
  return std::make_unique<kv_PhysTweenRotate>();
}

bool kv_PhysTweenBase::InitTransform(double start, double end, std::string_view transition, double beginRate,
                                     double endRate, double pivotU, double pivotV) {
  setTransition(transition);
  m_fStartValues = start, m_fEndValues = end;
  m_timeBeginRate = beginRate, m_timeEndRate = endRate;
  m_pivot_u = pivotU, m_pivot_v = pivotV;
  m_fProgressRatio = 0;
  m_bIsInitTransform = m_TransitionFunc != nullptr;
  return m_bIsInitTransform;
}

void kv_PhysTweenBase::InitTransformFrom(const MoverSubTweenData& data) {
  InitTransform(data.startValue, data.endValue, data.transition, data.timeBeginRate, data.timeEndRate, data.pivot_u,
                data.pivot_v);
}

void kv_PhysTweenBase::Clear() { InitTransform(0, 0, "", m_timeBeginRate, m_timeEndRate, m_pivot_u, m_pivot_v); }

void kv_PhysTweenBase::setTransition(std::string_view name) {
  m_TransitionName = name;
  m_TransitionFunc = kv_Transitions::getTransition(name);
}

double kv_PhysTweenBase::InUpdate(double ratio) {
  // Leaves before the exchange below, so that a ratio that is not a number cannot spoil the stored
  // progress.
  if (!m_bIsInitTransform || !m_TransitionFunc || std::isnan(ratio)) return NAN;
  // From 0 to 90 on a linear curve, the ratios 0.25 and then 0.75 give 22.5 and then 45 degrees.
  const double before = std::exchange(m_fProgressRatio, ratio);
  return (m_TransitionFunc(ratio) - m_TransitionFunc(before)) * (m_fEndValues - m_fStartValues);
}

void kv_PhysTweenRotate::InitialUpdate(const kv_Rectangle& viewBox, kv_Matrix3D& matrix) {
  turn(m_fStartValues, viewBox, matrix);
}

void kv_PhysTweenRotate::Update(double ratio, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) {
  turn(InUpdate(ratio), viewBox, matrix);
}

void kv_PhysTweenRotate::turn(double degrees, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) const {
  // The NaN that InUpdate may give ends here, before it gets into the matrix.
  if (degrees == 0 || !std::isfinite(degrees)) return;
  const kv_Point pivot{viewBox.width * m_pivot_u, viewBox.height * m_pivot_v};
  // Brings the pivot to the origin, turns there and moves it back; in another order the entity
  // would swing about a different point.
  matrix.appendTranslation(-pivot.x, -pivot.y);
  matrix.appendRotation(degrees, {0, 0, 1});
  matrix.appendTranslation(pivot.x, pivot.y);
}

void kv_PhysTweenScale::Update(double ratio, const kv_Rectangle&, kv_Matrix3D& matrix) {
  if (const double change = InUpdate(ratio); std::isfinite(change)) matrix.appendScale(1 + change, 1 + change);
}
