/*
 * Keeps the place, the look and the order of a frame for entities on a map. A move sets the
 * logical and the displayed position together and shifts the bounds. An update starts the
 * displayed one afresh from the logical one and lets a hook add to it. Drawing happens between the
 * pushes of BeginRender() and the pops of EndRender(), with back effects inside that pair and
 * front effects after it.
 */
#include "world/entities/core_entity.h"

#include "base/events/event_helper.h"
#include "data/enums/character_types.h"
#include "effect/effect_args.h"
#include "render/render_stacks.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

kv_CoreEntity::kv_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance)
    : m_id(id), m_cid(cid), m_entityType(entityType), m_alliance(alliance) {}

void kv_CoreEntity::dispose() {
  // Only an id of the local range goes back for reuse, and m_id itself stays readable.
  if (kv_UID_RANGE::IS_LOCAL(m_id)) kv_UID_RANGE::ReleaseEmptyUID(m_entityType, m_id);
  disposeEffects();
  kv_EventDispatcher::dispose();
}

kv_Parameter& kv_CoreEntity::Stats() { throw std::logic_error("you must override this!"); }

bool kv_CoreEntity::IsAlive() const { throw std::logic_error("Need to override this."); }

// --- Place ---

bool kv_CoreEntity::moveTo(const kv_Vector3D& position) {
  if (IsGone() || !position.isFinite()) return false;
  m_logical = position;
  m_displayed = m_logical;
  updateBounds();
  return true;
}

void kv_CoreEntity::setLocalBounds(const kv_Rectangle& bounds) {
  m_localBounds = bounds;
  if (!IsGone()) updateBounds();
}

void kv_CoreEntity::updateBounds() {
  m_bounds = m_localBounds;
  m_bounds.x += m_displayed.x;
  m_bounds.y += m_displayed.y;
  // While an event is due, further moves only change m_bounds, so its listeners find the latest
  // bounds.
  if (m_isBoundsEventDue || !hasEventListener(kv_EventType_CoreEntity::UPDATE_BOUNDS)) return;
  m_isBoundsEventDue = true;
  qd_EventHelper::DispatchEvent(0, {this, [this] {
                                      // Cleared before the listeners run, so that a move made by
                                      // one of them queues a new event.
                                      m_isBoundsEventDue = false;
                                      dispatchEventNow(kv_EventType_CoreEntity::UPDATE_BOUNDS);
                                    }});
}

void kv_CoreEntity::UpdateScreenGeometry(const kv_IGeometryWorld& world) {
  // Without a screen point for this place, the last one is kept.
  m_screenPosition = world.ConvLogicToScreen({m_displayed.x, m_displayed.y}).value_or(m_screenPosition);
}

kv_EffectArgs& kv_CoreEntity::GetArgs(int depthType) {
  kv_EffectArgs& args = kv_EffectOwner::GetArgs(depthType);
  args.m_OwnerPos = &m_displayed;
  args.m_PartsOrigin = GetEffectOrigin();
  return args;
}

// --- The frame ---

// Each hook may dispose of the entity.
void kv_CoreEntity::Update(double elapsed) {
  if (IsGone() || !BeginUpdate(elapsed) || IsGone()) return;
  // Keeps the hook's additions from piling up: a leap that adds 20 to z in each of two frames
  // shows 20 in the second, not 40.
  m_displayed = m_logical;
  InUpdatePhysicalEffect(elapsed, m_displayed);
  if (!IsGone()) InUpdate(elapsed);
  if (!IsGone()) EndUpdate(elapsed);
}

void kv_CoreEntity::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!BeginRender(renderer, args)) return;
  InRender(renderer, args);
  EndRender(renderer, args);
}

void kv_CoreEntity::prependPlace(kv_Matrix3D& matrix) const {
  matrix.prependTranslation(m_screenPosition.x, m_screenPosition.y + m_displayed.z);
  matrix.prependScale(1 + PerspectiveScale().x, 1 + PerspectiveScale().y);
}

bool kv_CoreEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  // Must return before the first push, because Render() skips EndRender() after false and nothing
  // would pop the stacks.
  if (IsGone() || !m_visible || m_localScale.x == 0 || m_localScale.y == 0) return false;
  kv_ColorStack::Push(m_localColor);
  kv_ColorStack::Current().concatAlpha(m_localAlpha);
  ApplyAmbientColor();

  kv_MatrixStack::Push();
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  prependPlace(matrix);
  // What is prepended last acts first: the local scale, then the local matrix, then the place.
  matrix.prepend(CalcLocalMatrix());
  matrix.prependScale(m_localScale.x, m_localScale.y);

  if (m_visibleEffect) renderEffects(renderer, DepthType::back);
  // Read after the back effects, which may have changed the current colour.
  m_screenAlpha = kv_ColorStack::Current().getAlpha();
  return true;
}

// Effects in front take its place, but not its own matrix, scale or colour.
void kv_CoreEntity::EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_ColorStack::Pop();
  kv_MatrixStack::Pop();
  if (!m_visibleEffect || !hasEffects(DepthType::front)) return;
  // The entity's own matrix is popped by now, so the place is built again on a fresh level that
  // ends with this scope.
  const kv_Pushed pushed;
  prependPlace(kv_MatrixStack::Current());
  renderEffects(renderer, DepthType::front);
}
