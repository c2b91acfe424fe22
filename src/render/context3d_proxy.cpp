/*
 * Takes a GPU context from the layer, gives it a back buffer and raises an event when it is ready,
 * lost, replaced or unusable. A loss is found by asking: on activation, on deactivation and in
 * isValid. A lost context stays in m_context3D, by which OnContextCreated knows the next one as a
 * replacement. The pause state is shared by all proxies and only delays the disposal of textures.
 */
#include "render/context3d_proxy.h"

#include "base/debugger.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "render/texture_helper.h"
#include "render/texture_proxy.h"

namespace {

struct State {
  bool paused = false;
  std::vector<kv_Ref<platform::GpuTexture>> waiting;
};
// Never deleted, so textures disposed of while static objects are destroyed still find it.
State& state = *new State;

}  // namespace

kv_Context3DProxy::kv_Context3DProxy(kv_Ref<platform::GpuLayer> stage, int backBufferWidth, int backBufferHeight,
                                     int antiAlias)
    : m_Stage(std::move(stage)),
      m_backBufferWidth(backBufferWidth),
      m_backBufferHeight(backBufferHeight),
      m_antiAlias(antiAlias) {
  m_Stage->requestContext({this, [this] { OnContextCreated(); }});
  platform::application().add<&kv_Context3DProxy::checkLoss>(platform::ACTIVATE, this);
  platform::application().add<&kv_Context3DProxy::checkLoss>(platform::DEACTIVATE, this);
}

void kv_Context3DProxy::dispose() {
  m_context3D = nullptr;
  m_Stage = nullptr;
  kv_EventDispatcher::dispose();
}

void kv_Context3DProxy::OnContextCreated() {
  const bool existed = bool(m_context3D);
  const kv_Ref<platform::GpuContext> arrived = m_Stage->context();
  if (arrived && arrived->isDisposed()) return;  // another one is on its way
  // A new context came before the loss of the old one was noticed. Listeners must drop their
  // device parts before CONTEXT3D_RECREATED has them build again.
  if (existed && !m_bLostContext) {
    platform::trace("[context] missing lost context call!");
    markLost();
  }
  if (!arrived || !configure(*arrived)) {
    dispatchEventNow(kv_Context3DEvent::CONTEXT3D_FAILED);
    return;
  }
  // Set before the event, because listeners build in ActiveContext3D(), which is null while
  // m_bLostContext is true.
  m_context3D = arrived;
  ++m_identity;
  m_bLostContext = false;
  dispatchEventNow(existed ? kv_Context3DEvent::CONTEXT3D_RECREATED : kv_Context3DEvent::CONTEXT3D_CREATED);
}

bool kv_Context3DProxy::configure(platform::GpuContext& context) const {
  try {
    const int antiAlias = context.isSoftware() ? 0 : m_antiAlias;  // smooth edges would double the time of a frame
    context.configureBackBuffer(m_backBufferWidth, m_backBufferHeight, antiAlias);
    context.clear();
    return true;
  } catch (const std::exception& error) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Crash, "failed to configureBackBuffer!", &error);
    return false;
  }
}

void kv_Context3DProxy::checkLoss() {
  if (!m_context3D || m_bLostContext || !m_context3D->isDisposed()) return;
  platform::trace("[context] lost context!");
  markLost();
}

void kv_Context3DProxy::markLost() {
  // Set first, so a listener that calls isValid does not raise the event again.
  m_bLostContext = true;
  dispatchEventNow(kv_Context3DEvent::CONTEXT3D_DISPOSED);
}

bool kv_Context3DProxy::isValid() {
  checkLoss();
  return m_context3D && !m_bLostContext;
}

kv_Ref<platform::Bitmap> kv_Context3DProxy::DbgTextureToBitmapData(const kv_TextureProxy& texture) const {
  if (!texture.valid()) return nullptr;
  if (!texture.compressed()) return texture.base()->read();
  // A compressed texture is not read directly but by way of an uncompressed copy of the same size.
  const auto copy = kv_Make<kv_TextureProxy>();
  copy->Reset(kv_Make<platform::GpuTexture>(m_context3D.get(), texture.width(), texture.height(),
                                            platform::TextureFormat::Rgba8),
              true, texture.width(), texture.height());
  return qd_TextureHelper::Alloc(copy.get(), 0, 0, &texture) ? copy->base()->read() : nullptr;
}

bool kv_Context3DProxy::isPause() { return state.paused; }

void kv_Context3DProxy::setPause(bool isPause) {
  state.paused = isPause;
  if (isPause) return;
  // The list is emptied before the walk, and the pause is over by now, so a texture_dispose called
  // meanwhile cannot change what is being walked.
  for (const auto& texture : std::exchange(state.waiting, {})) texture->dispose();
}

void kv_Context3DProxy::texture_dispose(kv_Ref<platform::GpuTexture> texture) {
  if (!texture) return;
  if (state.paused) state.waiting.push_back(std::move(texture));
  else texture->dispose();
}
