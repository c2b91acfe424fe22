/*
 * Draws the base entity shifted to its screen position, inside one pushed matrix.
 */
#include "game/actors/entities/screen_entity.h"

#include "render/render_stacks.h"

bool UI_ScreenEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_MatrixStack::Push();
  kv_MatrixStack::Current().prependTranslation(m_position.x, m_position.y);
  if (kv_CoreEntity::BeginRender(renderer, args)) return true;
  // When the base declines, the push is undone here; otherwise it stays until EndRender.
  kv_MatrixStack::Pop();
  return false;
}

void UI_ScreenEntity::EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_CoreEntity::EndRender(renderer, args);
  kv_MatrixStack::Pop();
}
