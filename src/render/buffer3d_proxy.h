#pragma once

#include <cstdint>

#include "objects/ref.h"

struct kv_Buffer3DProxyType {
  enum : int { TextureProxy, VertexProxy, IndexProxy, ProgramProxy };
};

// A GPU object together with what it takes to build it again after a lost context. Those made through
// kv_Context3DManager have a handle there and come back by themselves; one made outside has the handle -1.
class kv_Buffer3DProxy : public kv_IBase {
 public:
  void dispose() final;  // also takes a registered one off the registry

  virtual bool valid() const { return false; }
  virtual void disposeContext3D() {}
  virtual void restoreContext3D() {}

  // Of what the graphics processor holds: numbers, indices or texels.
  virtual std::int64_t volume() const { return 0; }

  int Handle() const { return m_Handle; }
  int BufferType() const { return m_BufferType; }

 protected:
  kv_Buffer3DProxy(int handle, int type) : m_Handle(handle), m_BufferType(type) {}
  virtual void _disposeBuffer() = 0;

 private:
  int m_Handle;
  const int m_BufferType;
};
