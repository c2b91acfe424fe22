#pragma once

#include "world/bullets/bullet_entity.h"
#include "world/bullets/straight_flight.h"

// How the five kinds fly, and when they have arrived. Points are in pixels, with all offsets in them already.

// Straight at a point.
class kv_BulletMissile final : public kv_CoreBulletEntity {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::BULLET_MISSILE;
  static constexpr double RADIUS = 16;
  explicit kv_BulletMissile(kv_EntityEffectPool& pool) : kv_CoreBulletEntity(pool, TYPE) {}
  void ResetMissile(const kv_Vector3D& start, const kv_Vector3D& aim, const kv_MissileLaunch& launch);

 private:
  void InUpdate(double elapsed) override;
  void ApplyDirection(kv_Matrix3D& matrix) const override { matrix.prepend(m_way.heading()); }

  kv_StraightFlight m_way;
};

// Straight at an entity, wherever that goes, until it touches it. It ends where it is when its target is disposed.
class kv_BulletMissile_Guided final : public kv_CoreBulletEntity {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::BULLET_GUIDED_MISSILE;
  explicit kv_BulletMissile_Guided(kv_EntityEffectPool& pool) : kv_CoreBulletEntity(pool, TYPE) {}
  void ResetGuidedMissile(const kv_Vector3D& start, kv_CoreEntity& target, const kv_MissileLaunch& launch);

 private:
  void InUpdate(double elapsed) override;
  bool Guided_Process();  // false without a target
  void ApplyDirection(kv_Matrix3D& matrix) const override { matrix.prepend(m_way.heading()); }

  kv_StraightFlight m_way;
  kv_Weak<kv_CoreEntity> m_target;
  kv_Vector3D m_targetOffset, m_aim;
};

// In an arc from the ground to the ground: the heights of both points only bring it further to the front. Unlike a
// missile's, its effect is drawn for a flight to the right. Where no arc leads to the point, it lands there at once.
class kv_BulletHowitzer final : public kv_CoreBulletEntity {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::BULLET_HOWITZER;
  static constexpr kv_Vector3D G{0, 0, 9.8};
  explicit kv_BulletHowitzer(kv_EntityEffectPool& pool) : kv_CoreBulletEntity(pool, TYPE) {}
  void ResetHowitzer(const kv_Vector3D& start, const kv_Vector3D& aim, double angle, const kv_MissileLaunch& launch);

 private:
  void InUpdate(double elapsed) override;
  void ApplyDirection(kv_Matrix3D& matrix) const override;

  kv_Vector3D m_velocity;
};

// Runs unseen, and leaves its effect behind at each step. The entity stays at the start.
class kv_BulletGroundMissile final : public kv_CoreEntityEmitter {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::BULLET_GROUND_MISSILE;
  explicit kv_BulletGroundMissile(kv_EntityEffectPool& pool) : kv_CoreEntityEmitter(pool, TYPE) {}
  void ResetGroundMissile(const kv_Vector3D& start, const kv_Vector3D& aim, int radius, int stepSize,
                          const kv_MissileLaunch& launch);

 private:
  void InUpdate(double elapsed) override;
  void onEnd() override { releaseHit(m_actionKey); }
  void leaveTrail(const kv_Vector3D& place);

  kv_StraightFlight m_way;
  kv_Vector3D m_lastStep;
  int m_stepSize = 0, m_trailEffect = 0, m_actionKey = 0;
  kv_ColorMatrix m_trailColor;
};

// Hangs unseen above an area and fires missiles for its host, at most one a frame. Each releases a hit, and so does the
// blizzard itself when it times out.
class kv_BulletBlizzard final : public kv_CoreBulletEntity {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::BULLET_BLIZZARD;
  explicit kv_BulletBlizzard(kv_EntityEffectPool& pool) : kv_CoreBulletEntity(pool, TYPE) {}
  void ResetBlizzard(const kv_BlizzardLaunch& blizzard, const kv_MissileLaunch& missiles);  // for a host on the left

 private:
  void InUpdate(double) override { Fire_Source(); }
  void Fire_Source();

  kv_BlizzardLaunch m_blizzard;
  kv_MissileLaunch m_missiles;
  int m_fired = 0;
};

// A little in front of the place, so that a bullet is drawn over who stands there.
inline kv_Vector3D kv_BulletPoint(const kv_Vector3D& place, const kv_Vector3D& offset) {
  return place + kv_Vector3D{0, -1} + offset;
}
