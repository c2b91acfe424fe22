#include "render/quad_buffers.h"

#include <algorithm>
#include <stdexcept>

#include "base/debugger.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"
#include "render/texture_proxy.h"

namespace {

constexpr int PLAIN = 6, COLORED = 26;
constexpr kv_Point CORNERS[] = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};

constexpr platform::VertexAttribute LAYOUT[] = {{0, 4, 0},  {1, 2, 16}, {2, 4, 24}, {3, 4, 40},
                                                {4, 4, 56}, {5, 4, 72}, {6, 4, 88}};

void restore(kv_Buffer3DProxy& buffer, auto flush) {
  const kv_Context3DManager* manager = kv_Context3DManager::INST;
  if (manager && manager->CurrentContext3D() && !buffer.IsGone()) flush(*manager->CurrentContext3D());
}

}  // namespace

kv_VertexBuffer3DProxy::kv_VertexBuffer3DProxy(int handle, int data32pervertex)
    : kv_Buffer3DProxy(handle, kv_Buffer3DProxyType::VertexProxy), m_data32pervertex(data32pervertex) {
  if (data32pervertex != PLAIN && data32pervertex != COLORED) throw std::invalid_argument("invalid data32pervertex!");
}

bool kv_VertexBuffer3DProxy::Render(const kv_TextureProxy& texture, double u0, double v0, double u1, double v1) {
  return append(texture.width() * (u1 - u0), texture.height() * (v1 - v0), u0, v0, u1, v1);
}

bool kv_VertexBuffer3DProxy::RenderTiling(const kv_TextureProxy& texture, int targetWidth, int targetHeight) {
  return append(targetWidth, targetHeight, 0, 0, double(targetWidth) / texture.width(),
                double(targetHeight) / texture.height());
}

bool kv_VertexBuffer3DProxy::append(double width, double height, double u0, double v0, double u1, double v1) {
  if (!(u1 > u0 && v1 > v0) || m_iCurrent >= 4 * MAX_QUADS) return false;
  const std::size_t perVertex = std::size_t(m_data32pervertex), begin = std::size_t(m_iCurrent) * perVertex;
  if (m_buffer.size() < begin + 4 * perVertex) m_buffer.resize(begin + 4 * perVertex);
  float* out = &m_buffer[begin];
  const kv_Matrix3D& matrix = kv_MatrixStack::Current();
  for (const kv_Point corner : CORNERS) {
    const kv_Vector3D at = matrix.transformVector({corner.x * width, corner.y * height, 0});
    for (const double number : {at.x, at.y, at.z, 1.0, corner.x ? u1 : u0, corner.y ? v1 : v0}) *out++ = float(number);
    if (m_data32pervertex == PLAIN) continue;
    for (const double number : kv_ColorStack::Current().raw()) *out++ = float(number);
  }
  m_iCurrent += 4;
  return true;
}

void kv_VertexBuffer3DProxy::create(platform::GpuContext& device, int vertices) {
  disposeContext3D();
  const int attributes = m_data32pervertex == PLAIN ? 2 : 7;
  m_deviceBuffer = kv_Make<platform::GpuVertexBuffer>(&device, vertices, m_data32pervertex * 4,
                                                      std::span(LAYOUT).first(std::size_t(attributes)));
  m_iMax = vertices;
}

bool kv_VertexBuffer3DProxy::Reserved(platform::GpuContext& device, int howMany) {
  if (m_iMax >= 4 * howMany) return false;
  create(device, 4 * howMany);
  m_buffer.reserve(std::size_t(4 * howMany * m_data32pervertex));
  return true;
}

bool kv_VertexBuffer3DProxy::Flush(kv_Context3DProxy& contextProxy) {
  platform::GpuContext* device = contextProxy.ActiveContext3D();
  if (m_iCurrent == 0 || !device) return false;
  if (!m_deviceBuffer || m_iMax < m_iCurrent) create(*device, m_iCurrent);
  m_deviceBuffer->upload(std::as_bytes(std::span(m_buffer).first(std::size_t(m_iCurrent * m_data32pervertex))));
  return true;
}

void kv_VertexBuffer3DProxy::restoreContext3D() {
  restore(*this, [this](kv_Context3DProxy& proxy) { Flush(proxy); });
}

void kv_VertexBuffer3DProxy::disposeContext3D() {
  if (m_deviceBuffer) m_deviceBuffer->dispose();
  m_deviceBuffer = nullptr;
  m_iMax = 0;
}

void kv_VertexBuffer3DProxy::_disposeBuffer() {
  disposeContext3D();
  m_buffer = {};
  m_iCurrent = 0;
}

void kv_IndexBuffer3DProxy::Render(int howMany) {
  fill(m_iCurrent / 6 + howMany);
  m_iCurrent += 6 * howMany;
}

// The pattern never changes, so what was written once stays.
void kv_IndexBuffer3DProxy::fill(int quads) {
  for (int quad = int(m_buffer.size()) / 6; quad < quads; ++quad)
    for (const int corner : {0, 2, 1, 0, 3, 2}) m_buffer.push_back(std::uint16_t(4 * quad + corner));
}

void kv_IndexBuffer3DProxy::create(platform::GpuContext& device, int indices) {
  disposeContext3D();
  m_deviceBuffer = kv_Make<platform::GpuIndexBuffer>(&device, indices);
  m_iMax = indices;
}

bool kv_IndexBuffer3DProxy::Reserved(platform::GpuContext& device, int howMany) {
  if (m_iMax >= 6 * howMany) return false;
  create(device, 6 * howMany);
  fill(howMany);
  m_deviceBuffer->upload(std::as_bytes(std::span(m_buffer).first(std::size_t(6 * howMany))));
  return true;
}

bool kv_IndexBuffer3DProxy::Flush(kv_Context3DProxy& contextProxy) {
  platform::GpuContext* device = contextProxy.ActiveContext3D();
  if (m_iCurrent == 0 || !device) return false;
  if (!m_deviceBuffer || m_iMax < m_iCurrent) create(*device, m_iCurrent);
  m_deviceBuffer->upload(std::as_bytes(std::span(m_buffer).first(std::size_t(m_iCurrent))));
  return true;
}

void kv_IndexBuffer3DProxy::restoreContext3D() {
  restore(*this, [this](kv_Context3DProxy& proxy) { Flush(proxy); });
}

void kv_IndexBuffer3DProxy::disposeContext3D() {
  if (m_deviceBuffer) m_deviceBuffer->dispose();
  m_deviceBuffer = nullptr;
  m_iMax = 0;
}

void kv_IndexBuffer3DProxy::_disposeBuffer() {
  disposeContext3D();
  m_buffer = {};
  m_iCurrent = 0;
}
