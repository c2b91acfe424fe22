/*
 * Draws single quads straight into a texture or the back buffer, without the renderer's runs. The
 * public functions describe a target and pass it to draw, which checks it and the source and then
 * lets drawQuad fill the shared buffers, set the state and draw. A fill is the same draw with a
 * blank texture, stretched through the matrix stack. Positions therefore come from the current
 * matrix, which Alloc and the fills replace for their own duration.
 */
#include "render/texture_helper.h"

#include "base/pictures/bitmap_helper.h"
#include "platform/trace.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"

namespace {

// Made when they are first needed, and again when another registry took the place of theirs.
struct State {
  kv_Ref<kv_VertexBuffer3DProxy> vertices;
  kv_Ref<kv_IndexBuffer3DProxy> indices;
  kv_Ref<kv_TextureProxy> blank;
};

// One set serves each call. It is never freed, so no destructor runs at program exit, when the
// registry may be gone. The vertex buffer stands for all three: once it is gone, they are made
// anew together.
State& state(kv_Context3DManager& manager) {
  static State& state = *new State;
  if (!state.vertices || state.vertices->IsGone()) {
    state.vertices = manager.CreateVertexBuffer3D(6);
    state.indices = manager.CreateIndexBuffer3D();
    state.blank = manager.CreateFromExistBitmapData(qd_BitmapHelper::EMPTY_8x8());
  }
  return state;
}

struct Target {
  int width, height;
  const kv_TextureProxy* texture = nullptr;  // null: the back buffer
};

void drawQuad(kv_Context3DManager& manager, const Target& target, const kv_TextureProxy& source, int eBlendMode) {
  const auto& [vertices, indices, blank] = state(manager);
  // Both start over, because the draw below takes two triangles from index 0 on.
  vertices->Reset();
  indices->Reset();
  if (!vertices->Render(source, 0, 0, 1, 1)) return;
  indices->Render(1);
  vertices->Flush(*manager.CurrentContext3D());
  indices->Flush(*manager.CurrentContext3D());

  // Must precede CurrentVars, so that the program variant suits the compression and alpha form of
  // this source.
  manager.SetTextureFormat(source);
  const kv_ShaderVariant& variant = manager.Programs()[kv_Shader2DType::SIMPLEST]->DeviceProgram(manager.CurrentVars());
  // Pixels to clip space, with y turned over. In a target 512 wide and high, x = 0, 256, 512
  // become -1, 0, 1, and y = 0 becomes 1 at the top.
  const float x = 2.f / float(target.width), y = 2.f / float(target.height);
  platform::GpuContext& context = *manager.CurrentContext3D()->ActiveContext3D();
  if (target.texture) context.renderTo(*target.texture->base());
  context.setNoScissor();
  platform::Blend blend = kv_BlendMode::factors(eBlendMode);
  if (target.texture && target.texture->premultipliedAlpha() && eBlendMode == kv_BlendMode::ONE_and_ZERO)
    blend.source = platform::BlendFactor::SourceAlpha;  // the program gives straight colours
  context.setBlend(blend);
  context.setProgram(variant.deviceProgram.get());
  context.setVertexConstants(std::array{x, 0.f, 0.f, -1.f, 0.f, -y, 0.f, 1.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 1.f});
  context.setTexture(source.base(), variant.sampler);
  context.drawTriangles(*vertices->deviceBuffer(), *indices->deviceBuffer(), 0, 2);
  // A target without a texture sets no destination of its own, so it relies on the back buffer
  // being chosen again here.
  context.renderToBackBuffer();
}

bool draw(const Target& target, const kv_TextureProxy* source, int eBlendMode) {
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  if (!manager || !source || !source->valid() || !manager->CurrentContext3D()->isValid()) return false;
  if (target.width <= 0 || target.height <= 0 || (target.texture && !target.texture->valid())) return false;
  // Callers get a standard exception as false, the same answer as for a missing texture.
  try {
    drawQuad(*manager, target, *source, eBlendMode);
    return true;
  } catch (const std::exception& error) {
    platform::trace(std::string("failed to RenderToTexture! ") + error.what());
    return false;
  }
}

bool fill(const Target& target, int dx, int dy, int dw, int dh, int eBlendMode) {
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  if (!manager || !manager->CurrentContext3D()) return false;
  // Only areas wholly beyond the right or bottom edge are turned away here. A negative start is
  // allowed: dx = -4 with dw = 10 covers the pixels 0 to 5.
  if (dx >= target.width || dy >= target.height || dw <= 0 || dh <= 0) return false;
  const kv_TextureProxy& blank = *state(*manager).blank;
  const kv_Pushed pushed;
  // Drops the caller's matrix until the end of the scope, so that dx and dy count in pixels of the
  // target.
  kv_MatrixStack::Current().identity();
  kv_MatrixStack::Current().prependTranslation(dx, dy);
  // Prepended last, so it applies first and leaves the offset alone. With a blank 8 wide, dx = 100
  // and dw = 32, the scale is 4 and the right edge lies at 8 * 4 + 100 = 132.
  kv_MatrixStack::Current().prependScale(double(dw) / blank.width(), double(dh) / blank.height());
  return draw(target, &blank, eBlendMode);
}

}  // namespace

namespace qd_TextureHelper {

bool RenderToTexture(kv_TextureProxy* target, const kv_TextureProxy* source, int eBlendMode) {
  return target && draw({target->width(), target->height(), target}, source, eBlendMode);
}

bool DbgRender(int screenWidth, int screenHeight, const kv_TextureProxy* source, int eBlendMode) {
  return draw({screenWidth, screenHeight}, source, eBlendMode);
}

bool FillRectToTexture(kv_TextureProxy* target, int dx, int dy, int dw, int dh, std::uint32_t, int eBlendMode) {
  return target && fill({target->width(), target->height(), target}, dx, dy, dw, dh, eBlendMode);
}

bool FillRect(int screenWidth, int screenHeight, int dx, int dy, int dw, int dh, std::uint32_t, int eBlendMode) {
  return fill({screenWidth, screenHeight}, dx, dy, dw, dh, eBlendMode);
}

// ONE_and_ZERO replaces what the place held, so an earlier picture doesn't show through
// transparent parts of the new one.
bool Alloc(kv_TextureProxy* target, int dx, int dy, const kv_TextureProxy* source) {
  const kv_Pushed pushed;
  kv_MatrixStack::Current().identity();
  kv_MatrixStack::Current().prependTranslation(dx, dy);
  return RenderToTexture(target, source, kv_BlendMode::ONE_and_ZERO);
}

// Needs ONE_and_ZERO too: under normal blending, transparent pixels would leave the old picture as
// it was.
bool Free(kv_TextureProxy* target, int dx, int dy, int dw, int dh) {
  return FillRectToTexture(target, dx, dy, dw, dh, 0x00FFFFFF, kv_BlendMode::ONE_and_ZERO);
}

}  // namespace qd_TextureHelper
