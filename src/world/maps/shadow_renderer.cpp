/*
 * Draws the shadows of all entities in view, in one of two ways chosen anew at each Render from
 * the quality option. The simple way passes the scene's renderer to each entity. The real way
 * collects the shapes in a renderer of its own, flushes them into a texture and lays that over the
 * view to darken it.
 */
#include "world/maps/shadow_renderer.h"

#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "render/texture_proxy.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"

namespace {

constexpr int TEXTURE_SIDE = 1024;  // whatever the size of the screen

void drawEach(kv_EntityFactory& entities, kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  entities.forEachInView([&renderer, args](kv_CoreEntity& entity) {
    entity.RenderShadow(renderer, args);
    return true;
  });
}

}  // namespace

kv_ShadowRenderer::kv_ShadowRenderer()
    : m_texture(kv_Context3DManager::INST->CreateTextureEmpty(TEXTURE_SIDE, TEXTURE_SIDE, false)),
      m_renderer(kv_Make<kv_Renderer2D>()) {
  // The shapes are placed in screen coordinates, so this renderer has the size of the screen
  // although its texture is square; darken stretches the result back.
  const kv_Rectangle screen = kv_EngineINST->GetOriginalViewPort();
  m_renderer->Create(kv_EngineINST->Context3DProxy(), kv_EngineINST->MainCamera(), int(screen.width),
                     int(screen.height));
  INST = this;
}

kv_ShadowRenderer::~kv_ShadowRenderer() { dispose(); }

void kv_ShadowRenderer::dispose() {
  // The exchange empties the member first, so the second run from the destructor does not dispose
  // it again.
  kv_SafeDispose(std::exchange(m_renderer, nullptr).get());
  kv_SafeDispose(std::exchange(m_texture, nullptr).get());
  // A renderer made later may have taken INST over; it must keep it.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void kv_ShadowRenderer::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  s_mode = GameOption::RenderingQuality() == GameOption::RENDERING_QUALITY_HIGH ? MODE_REAL : MODE_SIMPLE;
  kv_EntityFactory* entities = kv_EntityFactory::Running();
  if (!entities) return;
  if (s_mode == MODE_SIMPLE) return drawEach(*entities, renderer, args);
  if (!m_texture || !m_texture->valid() || !kv_EngineINST->Context3DProxy()->isValid()) return;
  drawShapes(*entities);
  darken(renderer, kv_RunningScene()->GetSceneViewPort());
}

// The scene's renderer still holds its quads: they reach the back buffer after these have reached the texture.
void kv_ShadowRenderer::drawShapes(kv_EntityFactory& entities) {
  m_renderer->ClearScreen();
  {
    // Isolates the shapes from the scene's colour; the scope restores the stacks before the flush.
    const kv_Pushed pushed;
    kv_ColorStack::Current().Identity();
    const kv_PushedProgram program(kv_Shader2DType::COLOR);
    drawEach(entities, *m_renderer, nullptr);
  }
  platform::GpuContext* context = kv_EngineINST->Context3DProxy()->ActiveContext3D();
  if (!context || !m_texture->valid()) return;
  context->renderTo(*m_texture->base());
  // Black leaves the screen unchanged in darken, so places without a shadow stay as they are.
  context->clear(0, 0, 0, 1);
  // Must come between the two switches of target, or the shapes would miss the texture.
  m_renderer->Flush();
  context->renderToBackBuffer();
}

void kv_ShadowRenderer::darken(kv_IRenderer& renderer, const kv_Rectangle& view) const {
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependScale(view.width / m_texture->width(), view.height / m_texture->height());
  const kv_PushedProgram program(kv_Shader2DType::SIMPLEST);
  // Multiplies the screen by one minus the texture: a grey of 0.4 leaves 60 percent of the
  // brightness.
  const kv_PushedBlend blend(kv_BlendMode::ZERO_and_ONE_MINUS_SOURCE_COLOR);
  renderer.RenderUV(m_texture.get(), 0, 0, 1, 1);
}
