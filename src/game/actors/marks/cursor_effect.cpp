/*
 * Drives a pair of effects as one mark, the upper one in front of the target and the other behind
 * it. Both ways of showing first aim the pair at the new target, which also ends the teleport
 * mode, and then differ in which of the two gets a matrix.
 */
#include "game/actors/marks/cursor_effect.h"

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "game/actors/marks/entity_effect.h"
#include "world/actors/actor_entity.h"

namespace {

// Sizes other than Large and Giant, unknown ones too, get the default scale.
double groundScaleOf(const kv_ActorEntity& target) {
  switch (target.Stats().GetInt(kv_EStatsBasic::SIZE_TYPE)) {
    case SizeType::Large:
      return kv_ConstVars::CURSOR_EFFECT_SCALE_BIG;
    case SizeType::Giant:
      return kv_ConstVars::CURSOR_EFFECT_SCALE_HUGE;
    default:
      return kv_ConstVars::CURSOR_EFFECT_SCALE_DEFAULT;
  }
}

}  // namespace

CursorEffect::CursorEffect(std::uint32_t targetId, std::string upperPath, std::string groundPath)
    : m_TargetUID(targetId),
      m_listIndicatorEffect{kv_Make<EntityEffect>(targetId, std::move(upperPath)),
                            kv_Make<EntityEffect>(targetId, std::move(groundPath))} {}

void CursorEffect::dispose() {
  // The mode must be ended first, or the effects stay as they are.
  if (m_bTeleport) return;
  Hide();
  for (const auto& effect : m_listIndicatorEffect) effect->dispose();
  kv_IBase::dispose();
}

// An index other than UPPER or BOTTOM throws, since at() checks it.
EntityEffect& CursorEffect::effect(int index) const { return *m_listIndicatorEffect.at(std::size_t(index)); }

void CursorEffect::aimAt(std::uint32_t targetId) {
  setTeleport(false);
  m_TargetUID = targetId;
  for (const auto& effect : m_listIndicatorEffect) effect->SetTarget(targetId);
}

void CursorEffect::ShowOnTarget(std::uint32_t targetId) {
  // Aiming comes before the lookup, so the target changes even when no such actor is found and
  // nothing new is shown.
  aimAt(targetId);
  const kv_ActorEntity* const target = kv_ActorEntity::GetInRunning(targetId);
  if (!target) return;
  const double scale = groundScaleOf(*target);
  kv_Matrix3D ground;
  ground.prependScale(scale, scale);
  effect(UPPER).Show(DepthType::front, nullptr, true, true);
  effect(BOTTOM).Show(DepthType::back, &ground, true, false);
  // A box 120 high gives the priority -120. Without a box the earlier priority stays.
  if (const kv_Rectangle* const box = target->ViewAABB()) effect(UPPER).setDepthPriority(-kv_ToInt(box->height));
}

void CursorEffect::ShowOnOnlyNpcEffect(kv_FsmEntity* entity) {
  if (!entity) return;
  aimAt(entity->ID());
  // The head-up gauge takes 1 as the top of an actor, so 1.1 lies a little above it. If the point
  // cannot be found, no shift is made.
  const kv_Vector3D overHead = entity->GetLocalPosFromUV(0, 1.1).value_or(kv_Vector3D());
  const kv_Matrix3D upper = kv_Matrix3D::translation(overHead.x, overHead.y, 0);
  effect(UPPER).Show(DepthType::front, &upper, true, true);
  effect(BOTTOM).Show(DepthType::back, nullptr, true, false);
}

void CursorEffect::Hide() {
  for (const auto& effect : m_listIndicatorEffect) effect->Hide();
}

void CursorEffect::setTeleport(bool teleport) {
  m_bTeleport = teleport;
  for (const auto& effect : m_listIndicatorEffect) effect->setTeleport(teleport);
}
