/*
 * Moves the five kinds frame by frame. The missiles and the ground runner hand their course to a
 * straight flight, step it, and end once it is over; the shell works out its own arc under
 * gravity, with up as negative z. The blizzard stays in place and launches missiles through the
 * pool.
 */
#include "world/bullets/bullet_kinds.h"

#include "base/maths/math_helper.h"
#include "world/bullets/bullet_helper.h"
#include "world/bullets/entity_effect_pool.h"

using namespace qd_BulletHelper;

// --- Missiles ---

void kv_BulletMissile::ResetMissile(const kv_Vector3D& start, const kv_Vector3D& aim, const kv_MissileLaunch& launch) {
  ResetBullet(start, launch);
  m_way = {start, aim, RADIUS, launch};
  m_endFlip = m_way.goesRight();
}

void kv_BulletMissile::InUpdate(double elapsed) {
  m_way.step(elapsed);
  ResetPos(m_way.place());
  if (m_way.isOver()) OnEndEmitter();
}

void kv_BulletMissile_Guided::ResetGuidedMissile(const kv_Vector3D& start, kv_CoreEntity& target,
                                                 const kv_MissileLaunch& launch) {
  ResetBullet(start, launch);
  m_target = &target;
  m_targetOffset = launch.targetOffset;
  m_aim = target.CurPos();
  m_way = {start, kv_BulletPoint(m_aim, m_targetOffset), double(target.CollisionRadius()), launch};
  m_endFlip = m_way.goesRight();
}

bool kv_BulletMissile_Guided::Guided_Process() {
  const kv_Ref<kv_CoreEntity> target = m_target.lock();
  if (!target) return false;
  const kv_Vector3D aim = kv_BulletPoint(target->CurPos(), m_targetOffset);
  // Stores the new aim and compares it with the old one, so the flight turns only when the two
  // differ.
  if (std::exchange(m_aim, aim) != aim) m_way.turnTo(aim);
  return true;
}

void kv_BulletMissile_Guided::InUpdate(double elapsed) {
  if (!Guided_Process()) return OnEndEmitter();
  m_way.step(elapsed);
  ResetPos(m_way.place());
  if (m_way.isOver()) OnEndEmitter();
}

// --- The shell ---

void kv_BulletHowitzer::ResetHowitzer(const kv_Vector3D& start, const kv_Vector3D& aim, double angle,
                                      const kv_MissileLaunch& launch) {
  const kv_Vector3D from{start.x, start.y}, to{aim.x, aim.y}, way = ToMeterFromVector3D(to - from);
  const double up = std::sin(angle), ahead = std::cos(angle);
  // The range of an arc, solved for its speed. For 1300 pixels, which are 10 metres, at 45 degrees
  // this is the root of 98, about 9.9 metres a second.
  const double speed = std::sqrt(G.z * way.length() / (2 * up * ahead));
  const bool flies = up > qd_MathHelper::ZERO && ahead > qd_MathHelper::ZERO && speed > 0 && std::isfinite(speed);
  // Without an arc it starts at the aim with no velocity, and gravity ends it on the first update
  // in which time passes.
  ResetBullet(flies ? from : to, launch);
  m_velocity = flies ? (way.normalized() * ahead - kv_Vector3D{0, 0, up}) * speed : kv_Vector3D();
  setDepthPriority(kv_ToInt(DEPTH_PRIORITY + start.z));
  m_endDepthPriority = kv_ToInt(DEPTH_PRIORITY + aim.z);
  m_endFlip = way.x > 0;
}

// It ends at its last place above the ground.
void kv_BulletHowitzer::InUpdate(double elapsed) {
  if (elapsed <= 0) return;  // it would not leave the ground
  // Gravity acts before the move: rising at 7 metres a second, a frame of 0.1 seconds leaves 6.02
  // and lifts it by about 78 pixels.
  m_velocity = m_velocity + G * elapsed;
  const kv_Vector3D next = CurPos() + ToPixelFromVector3D(m_velocity * elapsed);
  next.z >= 0 ? OnEndEmitter() : ResetPos(next);
}

void kv_BulletHowitzer::ApplyDirection(kv_Matrix3D& matrix) const {
  // Flying right, this takes back the mirroring of InRender.
  if (m_velocity.x > 0) matrix.prependScale(-1, 1);
}

// --- Along the ground ---

void kv_BulletGroundMissile::ResetGroundMissile(const kv_Vector3D& start, const kv_Vector3D& aim, int radius,
                                                int stepSize, const kv_MissileLaunch& launch) {
  ResetEmitter(launch.z_scaling, start);
  m_way = {start, aim, double(radius), launch};
  m_lastStep = start;
  m_stepSize = stepSize;
  m_trailEffect = launch.eff_ing;
  m_trailColor = kv_ColorMatrix::ofHue(launch.ing_hue);
  m_actionKey = launch.actionKey;
  leaveTrail(start);
}

void kv_BulletGroundMissile::leaveTrail(const kv_Vector3D& place) {
  pool().Play_OnGround(0, m_trailEffect, place, 0, nullptr, &m_trailColor, hostUid);
}

void kv_BulletGroundMissile::InUpdate(double elapsed) {
  m_way.step(elapsed);
  if (const kv_Vector3D since = m_way.place() - m_lastStep; since.length() >= m_stepSize) {
    // The mark lies one step on, but the next is measured from the runner: with a step of 50 and
    // 70 covered, it lies at 50 and counting restarts at 70.
    leaveTrail(m_lastStep + since.normalized() * m_stepSize);
    m_lastStep = m_way.place();
  }
  if (m_way.isOver()) OnEndEmitter();
}

// --- The blizzard ---

void kv_BulletBlizzard::ResetBlizzard(const kv_BlizzardLaunch& blizzard, const kv_MissileLaunch& missiles) {
  // Points from the target back to the source: at 45 degrees and a distance of 100, that hangs
  // about 71 to the left and 71 above.
  const kv_Vector3D toSource{-std::cos(blizzard.airToTargetAngleH), 0, -std::sin(blizzard.airToTargetAngleH)};
  ResetBullet(blizzard.targetOrigin + toSource * blizzard.howFarFromTarget,
              {.z_scaling = missiles.z_scaling, .actionKey = missiles.actionKey});
  m_blizzard = blizzard;
  m_missiles = missiles;
  m_missiles.ld_offsetX = 0;
  m_missiles.bUseHitSnd = true;
  // The blizzard launches the missiles, but their hits belong to its host.
  m_missiles.hostUid = hostUid;
  m_fired = 0;
}

void kv_BulletBlizzard::Fire_Source() {
  // With a delay of 200 the first missile is due at 200 ms, the second at 400.
  if (m_fired >= m_blizzard.howManySource || GetElapsedMs() < m_blizzard.nextStepDelayMs * (m_fired + 1.0)) return;
  // Counted before the launch, so one that fails is not tried again; its share is released below.
  ++m_fired;
  // The same offset at both ends keeps the courses parallel.
  m_missiles.sourceOffset = m_missiles.targetOffset = qd_Vector3DHelper::RandomDir2D() * m_blizzard.targetAreaRadius;
  if (!pool().Fire_Missile(*this, m_blizzard.targetOrigin, m_missiles)) releaseHit(m_missiles.actionKey);
}
