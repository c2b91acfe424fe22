/*
 * Updates and draws one entity inside a control. Changes of entity go through SetTargetEntity,
 * which also settles whether the old one is disposed; dispose uses it to let go before the base is
 * disposed.
 */
#include "ui/controls/entity_renderer.h"

#include "render/render_stacks.h"
#include "ui/lists/kept_places.h"
#include "world/entities/fsm_entity.h"

void kv_UIEntityRenderer::dispose() {
  SetTargetEntity(false, nullptr);
  kv_CoreControl::dispose();
}

void kv_UIEntityRenderer::SetTargetEntity(bool own, kv_Ref<IUIEntity> entity) {
  const kv_Ref<IUIEntity> before = std::exchange(m_entity, entity);
  // Setting the same entity again changes only the ownership and disposes of nothing.
  if (std::exchange(m_ownsEntity, own) && before != entity) kv_SafeDispose(before.get());
  if (entity && (IsGone() || isNullObject())) SetTargetEntity(false, nullptr);  // nothing would ever let it go
}

void kv_UIEntityRenderer::show(Look look, const std::function<kv_Ref<IUIEntity>()>& make) {
  if (kv_KeptPlaces::isOn() && m_entity && look == m_look) return;
  m_look = std::move(look);
  SetTargetEntity(true, make());
  SetUpdateState(E_STATE_PLAYING);
}

void kv_UIEntityRenderer::Update(double elapsed) {
  kv_CoreControl::Update(elapsed);
  // The local reference keeps the entity alive even if its own Update leads to its replacement
  // here.
  if (const auto entity = m_entity; entity && m_updateState == E_STATE_PLAYING) entity->Update(elapsed);
}

void kv_UIEntityRenderer::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_CoreControl::InRender(renderer, args);
  const auto entity = m_entity;
  if (!entity) return;
  const kv_PushedOrigin corner(localPivot().x, localPivot().y);
  entity->Render(renderer, args);
}
