/*
 * Plays a looping effect at the place of another entity, which it looks up by id each time instead
 * of holding it. Show places it and enters it in the registry; from then on each update copies the
 * target's position and visibility before the effect runs.
 */
#include "game/actors/marks/entity_effect.h"

#include "data/enums/character_types.h"
#include "effect/effect_args.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

EntityEffect::EntityEffect(std::uint32_t targetId, std::string path)
    : kv_CoreEntity(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), 0, EntityType::EFFECT, AllianceType::None),
      m_effect(std::move(path)),
      m_targetId(targetId) {}

void EntityEffect::dispose() {
  // While teleporting, the effect stays loaded and the entity undisposed.
  if (m_isTeleporting) return;
  m_effect.unload();
  kv_CoreEntity::dispose();
}

void EntityEffect::Show(int depthType, const kv_Matrix3D* matrix, bool repeat, bool attachParts) {
  // Following first puts it in place before it is registered; without a target nothing is loaded.
  if (IsGone() || !follow()) return;
  m_depthType = depthType;
  m_attachParts = attachParts;
  setLocalMatrix(matrix ? *matrix : kv_Matrix3D());
  m_effect.load();
  m_effect.rewind(repeat);
  // One that is showing already is only rewound with the new settings, not registered twice.
  if (!isShown()) kv_EntityFactory::Running()->Register(this, true);
}

void EntityEffect::Hide() {
  if (isShown()) kv_EntityFactory::Running()->Remove(ID());
}

// The pointer is compared too, as the id alone would not prove that the entry is this object.
bool EntityEffect::isShown() const { return kv_EntityFactory::GetInRunning(ID()) == this; }

kv_CoreEntity* EntityEffect::target() const { return kv_EntityFactory::GetInRunning(m_targetId); }

bool EntityEffect::follow() {
  const kv_CoreEntity* const marked = target();
  if (!marked) return false;
  if (marked->CurPos() != CurPos()) setCurPos(marked->CurPos());
  setVisible(marked->Visible());
  return true;
}

// From a base depth of 50, back gives 51 and everything else 49; the greater depth lies behind.
int EntityEffect::Depth() const { return kv_CoreEntity::Depth() + (m_depthType == DepthType::back ? 1 : -1); }

// The target may have moved after this one's update.
void EntityEffect::UpdateScreenGeometry(const kv_IGeometryWorld& world) {
  follow();
  kv_CoreEntity::UpdateScreenGeometry(world);
}

kv_Matrix3D EntityEffect::GetEffectOrigin() {
  kv_CoreEntity* const marked = m_attachParts ? target() : nullptr;
  return marked ? marked->GetEffectOrigin() : kv_Matrix3D();
}

void EntityEffect::InUpdate(double elapsed) {
  if (follow()) m_effect.update(elapsed);
  else Hide();
}

void EntityEffect::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_EffectArgs& args = GetArgs(m_depthType);
  args.m_bAttachParts = m_attachParts;
  m_effect.render(renderer, args);
}
