/*
 * Carries what visible bullets share: borrows their effects at launch, advances them while the
 * bullet flies, draws them mirrored and turned, and leaves an end effect. A kind's reset calls
 * ResetBullet first and sets up its own flight afterwards; its InUpdate then moves the entity
 * until it ends.
 */
#include "world/bullets/bullet_entity.h"

#include <algorithm>

#include "data/enums/character_types.h"
#include "effect/seq_resource.h"
#include "render/render_stacks.h"
#include "world/bullets/bullet_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/maps/map.h"

kv_CoreBulletEntity::kv_CoreBulletEntity(kv_EntityEffectPool& pool, int emitterType)
    : kv_CoreEntityEmitter(pool, emitterType) {}

kv_CoreBulletEntity::~kv_CoreBulletEntity() = default;

void kv_CoreBulletEntity::ResetBullet(const kv_Vector3D& start, const kv_MissileLaunch& launch) {
  ResetEmitter(launch.z_scaling, start);
  m_flight = borrow(launch.eff_ing, true);
  m_shadow = borrow(launch.eff_shadow, true);
  m_endEffect = launch.eff_end;
  m_actionKey = launch.actionKey;
  m_flightColor = kv_ColorMatrix::ofHue(launch.ing_hue);
  m_shadowColor = kv_ColorMatrix::ofHue(launch.shadow_hue);
  m_endHue = launch.end_hue;
  // Emitters are used again, so both end settings return to their defaults here. A kind that
  // changes them must do so after this call.
  m_endDepthPriority = DEPTH_PRIORITY;
  m_endFlip = false;
}

bool kv_CoreBulletEntity::BeginUpdate(double elapsed) {
  if (!kv_CoreEntityEmitter::BeginUpdate(elapsed)) return false;
  advance(m_flight, elapsed);
  advance(m_shadow, elapsed);
  return true;
}

void kv_CoreBulletEntity::onEnd() {
  if (m_endEffect > 0) {
    const kv_ColorMatrix color = kv_ColorMatrix::ofHue(m_endHue);
    pool().Play_OnGround(0, m_endEffect, CurPos(), m_endDepthPriority, m_endFlip ? &qd_Matrix3DHelper::FLIP_X : nullptr,
                         &color, hostUid);
  }
  // Outside the condition, because the share is due even without an end effect.
  releaseHit(m_actionKey);
}

// The shadow's way down is turned with the bullet: it lies right below only in level flight.
void kv_CoreBulletEntity::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!isLoaded(m_flight)) return;
  const double growth = (qd_BulletHelper::CalculateScaling(kv_RunningWorld(), CurPos()) - 1) * GetScalingZ();
  const double size = 1 + std::max(0.0, growth);
  kv_MatrixStack::Current().prependScale(-size, size);
  ApplyDirection(kv_MatrixStack::Current());
  if (m_shadow) {
    // Takes back the shadow's shift when this block ends, before the flight effect is drawn.
    const kv_Pushed pushed;
    // Heights are negative: at z -50 the shadow is drawn 50 further down.
    kv_MatrixStack::Current().prependTranslation(0, -CurPos().z);
    draw(renderer, m_shadow, DepthType::back, &m_shadowColor);
  }
  draw(renderer, m_flight, DepthType::front, &m_flightColor);
}
