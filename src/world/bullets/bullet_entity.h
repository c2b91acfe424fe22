#pragma once

#include "world/bullets/entity_emitter.h"
#include "world/bullets/launches.h"

// A bullet that is seen: an effect that loops while it flies, and a shadow. However it ends, it leaves its end effect
// where it is and releases the oldest share that its host has reserved under its action key. Kinds say how it flies.
class kv_CoreBulletEntity : public kv_CoreEntityEmitter {
 protected:
  kv_CoreBulletEntity(kv_EntityEffectPool& pool, int emitterType);
  ~kv_CoreBulletEntity() override;

  void ResetBullet(const kv_Vector3D& start, const kv_MissileLaunch& launch);
  virtual void ApplyDirection(kv_Matrix3D&) const {}  // turns its drawing, which is mirrored already

  int m_endDepthPriority = DEPTH_PRIORITY;
  bool m_endFlip = false;

 private:
  bool BeginUpdate(double elapsed) final;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) final;
  void onEnd() final;
  void giveBackEffects() final { giveBack(m_flight), giveBack(m_shadow); }

  Effect m_flight, m_shadow;
  int m_endEffect = 0, m_actionKey = 0;
  kv_ColorMatrix m_flightColor, m_shadowColor;
  double m_endHue = 0;
};
