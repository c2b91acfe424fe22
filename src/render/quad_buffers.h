#pragma once

#include <cstdint>
#include <vector>

#include "platform/gpu/gpu.h"
#include "render/buffer3d_proxy.h"

class kv_Context3DProxy;
class kv_TextureProxy;

// Quads on their way to the graphics processor, in pairs of a vertex and an index buffer: Reset, some Render, one
// Flush. What was recorded stays here, so that a lost context costs nothing. Meant for few quads: what a frame draws
// goes through kv_Renderer2D.
template <class Device, class Number>
class kv_QuadBuffer : public kv_Buffer3DProxy {
 public:
  int count() const { return m_iCurrent; }  // vertices or indices recorded
  Device* deviceBuffer() const { return m_deviceBuffer.get(); }

  void Reset() { m_iCurrent = 0; }
  bool Flush(kv_Context3DProxy& contextProxy);  // false: nothing recorded, or no context

  bool valid() const override { return m_iCurrent == 0 || m_deviceBuffer; }
  std::int64_t volume() const override { return std::int64_t(m_iMax) * m_numbersEach; }
  void restoreContext3D() override;
  void disposeContext3D() override;

 protected:
  kv_QuadBuffer(int handle, int type, int numbersEach) : kv_Buffer3DProxy(handle, type), m_numbersEach(numbersEach) {}
  virtual kv_Ref<Device> create(platform::GpuContext& context, int count) const = 0;

  const int m_numbersEach;
  int m_iCurrent = 0;
  std::vector<Number> m_buffer;

 private:
  void _disposeBuffer() override;

  int m_iMax = 0;
  kv_Ref<Device> m_deviceBuffer;
};

// A vertex is x, y, z, 1, u, v, and in buffers of 26 floats also the 20 numbers of the current colour matrix.
class kv_VertexBuffer3DProxy final : public kv_QuadBuffer<platform::GpuVertexBuffer, float> {
 public:
  static constexpr int MAX_QUADS = 65536 / 4;  // that 16-bit indices reach

  kv_VertexBuffer3DProxy(int handle, int data32pervertex);  // 6 or 26, else it throws
  int Data32PerVertex() const { return m_numbersEach; }

  // One quad under the current matrix that shows this window of the texture, as large as the window is in texels.
  // False when the window is empty or the buffer is full.
  bool Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1);
  // One quad of this size that repeats the texture, if the sampler state repeats.
  bool RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight);

 private:
  kv_Ref<platform::GpuVertexBuffer> create(platform::GpuContext& context, int count) const override;
  bool append(double width, double height, double u0, double v0, double u1, double v1);
};

class kv_IndexBuffer3DProxy final : public kv_QuadBuffer<platform::GpuIndexBuffer, std::uint16_t> {
 public:
  explicit kv_IndexBuffer3DProxy(int handle) : kv_QuadBuffer(handle, kv_Buffer3DProxyType::IndexProxy, 1) {}

  void Render(int howMany);  // the indices of so many further quads

 private:
  kv_Ref<platform::GpuIndexBuffer> create(platform::GpuContext& context, int count) const override;
};
