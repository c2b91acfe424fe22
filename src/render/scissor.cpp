/*
 * Narrows the renderer's scissor for a scope: the constructor clips the area to the scissor in
 * force, or else to the screen, and the destructor restores the former one.
 */
#include "render/scissor.h"

#include "render/render_stacks.h"
#include "render/renderable.h"
#include "render/shader_helper.h"

kv_PushedScissor::kv_PushedScissor(kv_IRenderer& renderer, const kv_Rectangle& area) : m_renderer(renderer) {
  // A copy, because the pointer may lead into a list that the renderer changes later.
  if (const kv_Rectangle* before = renderer.ScissorRectangle()) m_before = *before;
  const kv_Rectangle screen{0, 0, double(renderer.ScreenWidth()), double(renderer.ScreenHeight())};
  m_area = qd_ShaderHelper::ConvScissorRectangle(area, kv_MatrixStack::Current(),
                                                 m_before ? m_before->intersection(screen) : screen);
  if (m_area) renderer.setScissorRectangle(&*m_area);
}

kv_PushedScissor::~kv_PushedScissor() {
  // An empty area never reached the renderer, so there is nothing to undo.
  if (m_area) m_renderer.setScissorRectangle(m_before ? &*m_before : nullptr);
}
