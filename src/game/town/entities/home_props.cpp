/*
 * Gives the editable things of the town their ids, their tint and their pick box, and draws
 * garbage in its own size. A change of mode only stores a colour, which BeginRender then lays over
 * the entity in each frame.
 */
#include "game/town/entities/home_props.h"

#include "engine/core_engine.h"
#include "game/actors/entities/mouse_pointer_helper.h"
#include "model/model.h"
#include "render/render_stacks.h"
#include "world/entities/uid_range.h"

namespace {

// An empty result differs from the plain matrix of NORMAL: it tells ChangeMode to keep the colour
// it has.
std::optional<kv_ColorMatrix> tintOf(std::uint32_t mode) {
  switch (mode) {
    case Home_CoreEntity::NORMAL:
      return kv_ColorMatrix();
    case Home_CoreEntity::CREATE:
      return kv_ColorMatrix::tint(1, 1, 1, 0.6);
    case Home_CoreEntity::EDIT:
      return kv_ColorMatrix::tint(1, 0, 0, 1);
    default:
      return std::nullopt;
  }
}

}  // namespace

// --- What can be edited ---

Home_CoreEntity::Home_CoreEntity(std::uint32_t id, int cid, int entityType)
    : Local_CoreEntity(id, cid, entityType, AllianceType::None) {}

// The inverse of GetUIDByPropUID. It holds only for ids from the start of that range upwards; the
// subtraction is unsigned, so a smaller id would wrap to a huge number.
std::uint32_t Home_CoreEntity::GetNetPropUID() const { return ID() - kv_UID_RANGE::LOCAL_NET_PROPUID_START; }
std::uint32_t Home_CoreEntity::GetUIDByPropUID(std::uint32_t propUid) {
  return kv_UID_RANGE::LOCAL_NET_PROPUID_START + propUid;
}

void Home_CoreEntity::ChangeMode(std::uint32_t mode) {
  m_mode = mode;
  if (const auto tint = tintOf(mode)) m_modeColor = *tint;
}

const kv_Rectangle* Home_CoreEntity::GetCollisionForIso() const {
  return IsModelReady() ? &Model()->Core()->PickAABB() : nullptr;
}

std::optional<kv_Rectangle> Home_CoreEntity::CollisionForIsoByCurPos() const {
  const kv_Rectangle* const box = GetCollisionForIso();
  if (!box) return std::nullopt;
  // The box is relative to the foot, so only its corner moves: x -40 for an entity at 100 becomes
  // 60, with width and height unchanged.
  return kv_Rectangle{box->x + CurPos().x, box->y + CurPos().y, box->width, box->height};
}

bool Home_CoreEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!Local_CoreEntity::BeginRender(renderer, args)) return false;
  kv_ColorStack::Current().concat(m_modeColor);
  return true;
}

// --- Decorations ---

bool Home_DecoProp::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  const bool canPick = Home_CoreEntity::CanPicking(screen, world);
  // The hand over a decoration changes only while it can be moved, yet the pick result is returned
  // unaltered, so a fixed one can still be picked.
  qd_MousePointerHelper::ChangeWithEntityPicking(this, kv_eMousePointerType::DECO, canPick && IsMovable());
  return canPick;
}

// --- Garbage ---

bool Home_GarbageProp::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // A refusal by the base must end the call before the matrix is touched.
  if (!Local_CoreEntity::BeginRender(renderer, args)) return false;
  kv_MatrixStack::Current().prependScale(m_scaling, m_scaling);
  return true;
}

void Home_GarbageProp::ApplyAmbientColor() {
  kv_EngineINST->ApplyAmbientColor(kv_CoreEngine::AMBIENT_GARBAGE, kv_ColorStack::Current());
}
