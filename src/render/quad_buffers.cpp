/*
 * Collects quads in main memory and copies them into buffers of the graphics processor. The vertex
 * buffer's Render and RenderTiling append four vertices with the matrix current at that moment,
 * and the colour too in the larger format; Flush uploads what was collected. As the numbers stay
 * in m_buffer, restoreContext3D can rebuild a lost device buffer by flushing again.
 */
#include "render/quad_buffers.h"

#include <stdexcept>

#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"
#include "render/texture_proxy.h"

namespace {

// Floats of a vertex: 4 for the position and 2 for the texture, and in COLORED the 20 of the
// colour matrix as well.
constexpr int PLAIN = 6, COLORED = 26;
constexpr kv_Point CORNERS[] = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};

// Location, number of floats, offset in bytes. The last one ends at 88 + 16 = 104, which is 26
// floats of 4 bytes.
constexpr platform::VertexAttribute LAYOUT[] = {{0, 4, 0},  {1, 2, 16}, {2, 4, 24}, {3, 4, 40},
                                                {4, 4, 56}, {5, 4, 72}, {6, 4, 88}};

}  // namespace

template <class Device, class Number>
bool kv_QuadBuffer<Device, Number>::Flush(kv_Context3DProxy& contextProxy) {
  platform::GpuContext* context = contextProxy.ActiveContext3D();
  if (m_iCurrent == 0 || !context) return false;
  // A device buffer that is large enough is used again; a smaller one is replaced by one of
  // exactly the present count.
  if (!m_deviceBuffer || m_iMax < m_iCurrent) {
    disposeContext3D();
    m_deviceBuffer = create(*context, m_iCurrent);
    m_iMax = m_iCurrent;
  }
  m_deviceBuffer->upload(std::as_bytes(std::span(m_buffer).first(std::size_t(m_iCurrent * m_numbersEach))));
  return true;
}

template <class Device, class Number>
void kv_QuadBuffer<Device, Number>::restoreContext3D() {
  Flush(*kv_Context3DManager::INST->CurrentContext3D());
}

template <class Device, class Number>
void kv_QuadBuffer<Device, Number>::disposeContext3D() {
  if (m_deviceBuffer) m_deviceBuffer->dispose();
  m_deviceBuffer = nullptr;
  m_iMax = 0;
}

template <class Device, class Number>
void kv_QuadBuffer<Device, Number>::_disposeBuffer() {
  disposeContext3D();
  m_buffer = {};
  m_iCurrent = 0;
}

// The template's bodies are in this source file, so the two forms in use are instantiated here for
// other files to link.
template class kv_QuadBuffer<platform::GpuVertexBuffer, float>;
template class kv_QuadBuffer<platform::GpuIndexBuffer, std::uint16_t>;

kv_VertexBuffer3DProxy::kv_VertexBuffer3DProxy(int handle, int data32pervertex)
    : kv_QuadBuffer(handle, kv_Buffer3DProxyType::VertexProxy, data32pervertex) {
  if (data32pervertex != PLAIN && data32pervertex != COLORED) throw std::invalid_argument("invalid data32pervertex!");
}

kv_Ref<platform::GpuVertexBuffer> kv_VertexBuffer3DProxy::create(platform::GpuContext& context, int count) const {
  const std::size_t attributes = m_numbersEach == PLAIN ? 2 : std::size(LAYOUT);
  return kv_Make<platform::GpuVertexBuffer>(&context, count, m_numbersEach * 4, std::span(LAYOUT).first(attributes));
}

bool kv_VertexBuffer3DProxy::Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1) {
  // A texture 256 wide with u from 0.25 to 0.75 gives a quad 128 wide.
  return append(texture.width() * (u1 - u0), texture.height() * (v1 - v0), u0, v0, u1, v1);
}

bool kv_VertexBuffer3DProxy::RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight) {
  // A target 300 wide and a texture 100 wide give u1 = 3: three copies, if the sampler repeats.
  return append(targetWidth, targetHeight, 0, 0, double(targetWidth) / texture.width(),
                double(targetHeight) / texture.height());
}

bool kv_VertexBuffer3DProxy::append(double width, double height, double u0, double v0, double u1, double v1) {
  // The negated form refuses NaN coordinates as well as empty and reversed ranges.
  if (!(u1 > u0 && v1 > v0) || m_iCurrent >= 4 * MAX_QUADS) return false;
  const std::size_t begin = std::size_t(m_iCurrent * m_numbersEach), end = begin + std::size_t(4 * m_numbersEach);
  if (m_buffer.size() < end) m_buffer.resize(end);
  // Taken after the resize, which may move the numbers.
  float* out = &m_buffer[begin];
  for (const kv_Point corner : CORNERS) {
    const kv_Vector3D at = kv_MatrixStack::Current().transformVector({corner.x * width, corner.y * height, 0});
    for (const double number : {at.x, at.y, at.z, 1.0, corner.x ? u1 : u0, corner.y ? v1 : v0}) *out++ = float(number);
    if (m_numbersEach == PLAIN) continue;
    for (const double number : kv_ColorStack::Current().raw()) *out++ = float(number);
  }
  m_iCurrent += 4;
  return true;
}

kv_Ref<platform::GpuIndexBuffer> kv_IndexBuffer3DProxy::create(platform::GpuContext& context, int count) const {
  return kv_Make<platform::GpuIndexBuffer>(&context, count);
}

// The pattern never changes, so what was written once stays.
void kv_IndexBuffer3DProxy::Render(int howMany) {
  m_iCurrent += 6 * howMany;
  // Quads already written are skipped. Quad 1 adds 4, 6, 5, 4, 7, 6, and 16 bits reach as far as
  // quad 16383.
  for (int quad = int(m_buffer.size()) / 6; quad < m_iCurrent / 6; ++quad)
    for (const int corner : {0, 2, 1, 0, 3, 2}) m_buffer.push_back(std::uint16_t(4 * quad + corner));
}
