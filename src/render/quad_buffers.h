#pragma once

#include <cstdint>
#include <vector>

#include "platform/gpu.h"
#include "render/buffer3d_proxy.h"

class kv_Context3DProxy;
class kv_TextureProxy;

// Quads on their way to the graphics processor, in pairs of a vertex and an index buffer: Reset, some Render, one
// Flush. What was recorded stays here, so that a lost context costs nothing. Meant for few quads: what a frame draws
// goes through kv_Renderer2D.
//
// A vertex is x, y, z, 1, u, v, and in buffers of 26 floats also the 20 numbers of the current colour matrix.
class kv_VertexBuffer3DProxy final : public kv_Buffer3DProxy {
 public:
  kv_VertexBuffer3DProxy(int handle, int data32pervertex);  // 6 or 26, else it throws

  int Data32PerVertex() const { return m_data32pervertex; }
  int count() const { return m_iCurrent; }  // vertices recorded
  platform::GpuVertexBuffer* deviceBuffer() const { return m_deviceBuffer.get(); }

  void Reset() { m_iCurrent = 0; }
  // One quad under the current matrix that shows this window of the texture, as large as the window is in texels.
  // False when the window is empty or the buffer holds all the quads that 16-bit indices reach.
  bool Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1);
  // One quad of this size that repeats the texture, if the sampler state repeats.
  bool RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight);
  bool Reserved(platform::GpuContext& device, int howMany);  // room for so many quads at once; false: there was
  bool Flush(kv_Context3DProxy& contextProxy);               // false: nothing recorded

  bool valid() const override { return m_iCurrent == 0 || m_deviceBuffer; }
  std::int64_t volume() const override { return std::int64_t(m_iMax) * m_data32pervertex; }
  void restoreContext3D() override;
  void disposeContext3D() override;

  static constexpr int MAX_QUADS = 65536 / 4;

 private:
  void _disposeBuffer() override;
  bool append(double width, double height, double u0, double v0, double u1, double v1);
  void create(platform::GpuContext& device, int vertices);

  const int m_data32pervertex;
  int m_iCurrent = 0, m_iMax = 0;
  std::vector<float> m_buffer;
  kv_Ref<platform::GpuVertexBuffer> m_deviceBuffer;
};

class kv_IndexBuffer3DProxy final : public kv_Buffer3DProxy {
 public:
  explicit kv_IndexBuffer3DProxy(int handle) : kv_Buffer3DProxy(handle, kv_Buffer3DProxyType::IndexProxy) {}

  int count() const { return m_iCurrent; }  // indices recorded
  platform::GpuIndexBuffer* deviceBuffer() const { return m_deviceBuffer.get(); }

  void Reset() { m_iCurrent = 0; }
  void Render(int howMany);  // the indices of so many further quads
  bool Reserved(platform::GpuContext& device, int howMany);
  bool Flush(kv_Context3DProxy& contextProxy);

  bool valid() const override { return m_iCurrent == 0 || m_deviceBuffer; }
  std::int64_t volume() const override { return m_iMax; }
  void restoreContext3D() override;
  void disposeContext3D() override;

 private:
  void _disposeBuffer() override;
  void fill(int quads);
  void create(platform::GpuContext& device, int indices);

  int m_iCurrent = 0, m_iMax = 0;
  std::vector<std::uint16_t> m_buffer;
  kv_Ref<platform::GpuIndexBuffer> m_deviceBuffer;
};
