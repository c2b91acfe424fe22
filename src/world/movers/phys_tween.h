#pragma once

#include <memory>
#include <string>

#include "base/maths/matrix3d.h"
#include "base/time/transitions.h"
#include "objects/blocks.h"

struct MoverSubTweenData;

class kv_IPhysicsRatioUpdate {
 public:
  virtual void Update(double ratio, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) = 0;

 protected:
  ~kv_IPhysicsRatioUpdate() = default;
};

// Turns or scales an entity while a mover carries it. Each update appends the change since the one before to the
// matrix; its ratio runs from 0 to 1 through the tween's own window of the mover's time.
class kv_PhysTweenBase : public kv_IPhysicsRatioUpdate, public kv_Blocks::Pooled {
 public:
  static bool IsValidType(int tweenType);
  static std::unique_ptr<kv_PhysTweenBase> fromPool(int tweenType);  // a VPhysicsTweenType; none for another number
  virtual ~kv_PhysTweenBase() = default;

  // False when the transition has no curve: updates then change nothing.
  bool InitTransform(double start, double end, std::string_view transition, double beginRate, double endRate,
                     double pivotU, double pivotV);
  void InitTransformFrom(const MoverSubTweenData& data);
  void Clear();  // keeps window and pivot
  void Reset() { m_fProgressRatio = 0; }

  const std::string& transition() const { return m_TransitionName; }
  void setTransition(std::string_view name);
  double timeBeginRate() const { return m_timeBeginRate; }
  double timeEndRate() const { return m_timeEndRate; }

  virtual void InitialUpdate(const kv_Rectangle& /*viewBox*/, kv_Matrix3D& /*matrix*/) {}

 protected:
  double InUpdate(double ratio);  // the change of the value; not a number without a curve or a ratio

  double m_fStartValues = 0, m_fEndValues = 0;
  double m_pivot_u = 0, m_pivot_v = 0;  // shares of the view box

 private:
  bool m_bIsInitTransform = false;
  double m_fProgressRatio = 0;
  double m_timeBeginRate = 0, m_timeEndRate = 0;
  kv_Easing m_TransitionFunc = nullptr;
  std::string m_TransitionName{kv_Transitions::LINEAR};
};

// By degrees, about its pivot.
class kv_PhysTweenRotate final : public kv_PhysTweenBase {
 public:
  void InitialUpdate(const kv_Rectangle& viewBox, kv_Matrix3D& matrix) override;
  void Update(double ratio, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) override;

 private:
  void turn(double degrees, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) const;
};

// About the foot, whatever its pivot. Every update scales by 1 plus the change, so they compound.
class kv_PhysTweenScale final : public kv_PhysTweenBase {
 public:
  void Update(double ratio, const kv_Rectangle& viewBox, kv_Matrix3D& matrix) override;
};
