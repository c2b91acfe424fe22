/*
 * Decides whether a screen point hits the entity, and plays the effects that mark a picked one.
 * CanPicking() turns the point into an offset from the foot, accepts it within the pick box, and
 * otherwise needs a drawn pixel within the view box. The effects are known by the ids that the
 * effect manager gave out.
 */
#include "effect/effect_mgr.h"
#include "model/model.h"
#include "world/entities/entity_helper.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/map.h"

// With the foot at (400, 300), a click at (410, 250) becomes (10, -50). A kind without a pick box
// is refused altogether, even if it has a view box.
bool kv_FsmEntity::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  if (IsGone() || !Enabled() || !PickAABB()) return false;
  const std::optional<kv_Point> foot = world.ConvLogicToScreen(CurPos());
  if (!foot) return false;
  const kv_Point local{screen.x - foot->x, screen.y - foot->y};
  return IsInCustomPickingBox(local) || (IsInMaximumPickingBox(local) && IsColorPixel(local));
}

bool kv_FsmEntity::IsInCustomPickingBox(kv_Point local) const {
  return PickAABB() && qd_RectangleHelper::IsInPoint(*PickAABB(), local);
}

bool kv_FsmEntity::IsInMaximumPickingBox(kv_Point local) const {
  return ViewAABB() && qd_RectangleHelper::IsInPoint(*ViewAABB(), local);
}

bool kv_FsmEntity::IsColorPixel(kv_Point local) const {
  const kv_Resource_MeshANI* animation = IsModelReady() ? GetCurAnimation() : nullptr;
  // Back to the model's own size. The sign of the scale counts: at (-2, 2) the point (10, -50)
  // becomes (-5, -25), which undoes the mirroring.
  const kv_Point unscaled{local.x / LocalScale().x, local.y / LocalScale().y};
  return animation && qd_EntityHelper::IsColorPixel(unscaled, *animation, *m_model, m_EquipArgs.get());
}

std::optional<kv_Vector3D> kv_FsmEntity::GetLocalPosFromUV(double u, double v) const {
  const kv_Rectangle* box = ViewAABB();
  if (!box) return std::nullopt;
  // For a box {-32, -32, 64, 64}, (0, 0) gives (0, 32) and (0.5, 1) gives (32, -32).
  return kv_Vector3D{box->x + box->width * (0.5 + u), box->bottom() - box->height * v};
}

void kv_FsmEntity::Play_PickEffect(int entityType) {
  Stop_PickEffect();
  const auto play = [this](int key, bool repeat) {
    return kv_EffectMgr::INST->PlayFromKey(this, key, DepthType::back, {.repeat = repeat});
  };
  if (entityType == EntityType::NPC) {
    m_flickerEffect = play(PICK_FLICKER_ONCEPLAY_EFF, false);
  } else if (entityType == EntityType::BUILDINGLEVEL_PROP) {
    // This flicker's id is not kept, so Stop_PickEffect() does not reach it; it is played without
    // repeating.
    play(PICK_FLICKER_ONCEPLAY_EFF, false);
    m_glowEffect = play(PICK_SLOWLY_CONTINUE_EFF, true);
  }
}

// The ids stay after stopping, so whether the glow still plays is asked of the manager and not
// read from the field.
void kv_FsmEntity::Stop_PickEffect() {
  for (const int effect : {m_flickerEffect, m_glowEffect}) kv_EffectMgr::INST->Stop(effect);
}

bool kv_FsmEntity::isPlay_PickEffect() const { return kv_EffectMgr::INST->IsExist(m_glowEffect); }
