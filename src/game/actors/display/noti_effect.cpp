/*
 * Plays an effect in front of an entity, 20 above its scaled top, and does nothing when the
 * running factory has no such kv_FsmEntity.
 */
#include "game/actors/display/noti_effect.h"

#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"

void NotiEffect::Show(std::uint32_t actorId, int effectKey) {
  constexpr double ABOVE_THE_GAUGE = 20;
  auto* const actor = dynamic_cast<kv_FsmEntity*>(kv_EntityFactory::GetInRunning(actorId));
  if (!actor) return;
  const kv_Vector3D top = actor->GetLocalPosFromUV(0, 1).value_or(kv_Vector3D());
  // A top.y of -100 at scale 1.5 gives -170.
  const kv_Matrix3D place = kv_Matrix3D::translation(0, top.y * actor->LocalScale().y - ABOVE_THE_GAUGE);
  kv_EffectMgr::INST->PlayFromKey(actor, effectKey, DepthType::front, {.matrix = &place});
}
