/*
 * Takes the object off the registry, then frees it once, holding a reference so that Release()
 * cannot destroy it midway.
 */
#include "render/buffer3d_proxy.h"

#include "render/context3d_manager.h"

void kv_Buffer3DProxy::dispose() {
  const kv_Ref<kv_Buffer3DProxy> self = this;
  if (const int handle = std::exchange(m_Handle, -1); handle >= 0 && kv_Context3DManager::INST)
    kv_Context3DManager::INST->Release(handle);
  if (IsGone()) return;
  _disposeBuffer();
  kv_IBase::dispose();
}
