#pragma once

#include "base/events/event_dispatcher.h"
#include "base/maths/matrix3d.h"

// A camera that looks at a point. Eye, LookAt and Up may be changed in place; Invalidate and Flush then bring the view
// up to date and tell the renderers.
class kv_Camera final : public kv_EventDispatcher {
 public:
  static inline const kv_EventType<> EVENT_FLUSH{"flush"};

  kv_Camera(const kv_Vector3D& eye, const kv_Vector3D& at, const kv_Vector3D& up);

  void Invalidate() { ++m_iChanged; }
  void Flush();

  double GetDistToCenter() const { return m_vEye.length(); }  // to the world's origin, not to what it looks at
  kv_Vector3D& Eye() { return m_vEye; }
  kv_Vector3D& LookAt() { return m_vLookAt; }
  kv_Vector3D& Up() { return m_vUp; }
  const kv_Matrix3D& ViewMatrix() const { return m_matView; }

 private:
  kv_Vector3D m_vEye, m_vLookAt, m_vUp;
  kv_Matrix3D m_matView;
  int m_iChanged = 0, m_iFlushed = 0;
};
