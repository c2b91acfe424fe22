/*
 * Rebuilds the view matrix only if Invalidate() has run since the last Flush(), then sends
 * EVENT_FLUSH, so listeners find the new matrix in place.
 */
#include "render/camera.h"

#include "render/shader_helper.h"

kv_Camera::kv_Camera(const kv_Vector3D& eye, const kv_Vector3D& at, const kv_Vector3D& up)
    : m_vEye(eye), m_vLookAt(at), m_vUp(up) {
  Invalidate();
  Flush();
}

void kv_Camera::Flush() {
  if (m_iChanged == m_iFlushed) return;
  m_iFlushed = m_iChanged;
  m_matView = qd_ShaderHelper::Matrix3DLookAtLH(m_vEye, m_vLookAt, m_vUp);
  dispatchEventNow(EVENT_FLUSH);
}
