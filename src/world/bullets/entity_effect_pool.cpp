/*
 * Checks launches, hands out emitters and effects, and takes them back for the next use. A launch
 * runs through the same steps: test the host and the places, take an emitter with Alloc, reset it,
 * then start it, which returns it to the idle ones if it fails. The full lists own what was made,
 * in use or not, while the idle lists of emitters hold plain pointers into them. An emitter must
 * therefore leave its idle list before it is disposed of.
 */
#include "world/bullets/entity_effect_pool.h"

#include <numbers>

#include "data/tables/combat/hit_tables.h"
#include "effect/seq_resource.h"
#include "world/bullets/bullet_kinds.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"
#include "world/paths/world_helper.h"

namespace {

constexpr std::uint32_t LEFT = kv_eDIR::LEFTDOWN | kv_eDIR::LEFTUP, RIGHT = kv_eDIR::RIGHTDOWN | kv_eDIR::RIGHTUP;

bool isEffect(int key) { return kv_VcommonEffectTable::INST().Find(key) != nullptr; }

bool isOnMap(const kv_Vector3D& place) {
  const kv_IMap* world = kv_RunningWorld();
  // Without a running map, no place counts as on it.
  return world && place.isFinite() && qd_WorldHelper::IsIn_Boundary(world->Grid(), place.x, place.y);
}

struct Course {
  kv_Vector3D start, aim;
};

// None when it cannot be launched. `left` are the facings that count as that.
std::optional<Course> courseOf(const kv_CoreEntity& host, const kv_Vector3D& target, const kv_MissileLaunch& launch,
                               std::uint32_t left = LEFT) {
  Course course{kv_BulletPoint(host.CurPos(), launch.sourceOffset), kv_BulletPoint(target, launch.targetOffset)};
  // The offset is meant for a host that faces left, and is mirrored otherwise: 20 moves the start
  // by 20 or by -20.
  course.start.x += host.DIR() & left ? launch.ld_offsetX : -launch.ld_offsetX;
  if (host.IsGone() || !kv_EntityFactory::Running() || !isEffect(launch.eff_ing)) return std::nullopt;
  // Stops a course that is not finite before an emitter is taken for it.
  return course.start.isFinite() && course.aim.isFinite() ? std::optional(course) : std::nullopt;
}

// The list must not be empty.
template <class T>
T takeLast(std::vector<T>& list) {
  T last = std::move(list.back());
  list.pop_back();
  return last;
}

}  // namespace

// The idle lists are indexed by emitter type, so they are made here for the types below MAX.
kv_EntityEffectPool::kv_EntityEffectPool() : m_idleEmitters(kv_EntityEmitterType::MAX) { INST = this; }
kv_EntityEffectPool::~kv_EntityEffectPool() { dispose(); }

void kv_EntityEffectPool::dispose() {
  // A newer pool may have taken over INST, and must keep it.
  if (INST == this) INST = nullptr;
  DestoryForce();
  kv_IBase::dispose();
}

void kv_EntityEffectPool::DestoryForce() {
  // These are plain pointers, and would dangle once the emitters are gone.
  for (auto& idle : m_idleEmitters) idle.clear();
  while (!m_emitters.empty())
    for (const auto& emitter : std::exchange(m_emitters, {})) emitter->dispose();
  m_idleEffects.clear();
  for (const Effect& effect : std::exchange(m_effects, {})) effect->dispose();
}

// --- Launches ---

bool kv_EntityEffectPool::Fire_Missile(kv_CoreEntity& host, const kv_Vector3D& target, const kv_MissileLaunch& launch) {
  const auto course = courseOf(host, target, launch);
  if (!course) return false;
  // A blizzard is the host here but names its own host in the launch, so that the missile's hit is
  // released there.
  auto& missile = Alloc<kv_BulletMissile>(launch.hostUid != 0 ? launch.hostUid : host.ID());
  missile.ResetMissile(course->start, course->aim, launch);
  return start(missile);
}

bool kv_EntityEffectPool::Fire_GuidedMissile(kv_CoreEntity& host, kv_CoreEntity& target,
                                             const kv_MissileLaunch& launch) {
  const auto course = courseOf(host, target.CurPos(), launch);
  if (!course || target.IsGone()) return false;
  auto& missile = Alloc<kv_BulletMissile_Guided>(host.ID());
  // The course's aim served only for the check: the missile works out its own from the target, and
  // follows it.
  missile.ResetGuidedMissile(course->start, target, launch);
  return start(missile);
}

bool kv_EntityEffectPool::Fire_Howitzer(kv_CoreEntity& host, const kv_Vector3D& target, double radians,
                                        const kv_MissileLaunch& launch) {
  // For a shell only LEFTDOWN counts as left, so a host that faces LEFTUP gets the mirrored
  // offset.
  const auto course = courseOf(host, target, launch, kv_eDIR::LEFTDOWN);
  if (!course) return false;
  auto& shell = Alloc<kv_BulletHowitzer>(host.ID());
  shell.ResetHowitzer(course->start, course->aim, radians, launch);
  return start(shell);
}

bool kv_EntityEffectPool::Fire_GroundMissile(kv_CoreEntity& host, const kv_Vector3D& target, double targetRadius,
                                             int stepSize, const kv_MissileLaunch& launch) {
  const auto course = courseOf(host, target, launch);
  if (!course) return false;
  auto& runner = Alloc<kv_BulletGroundMissile>(host.ID());
  runner.ResetGroundMissile(course->start, course->aim, kv_ToInt(targetRadius), stepSize, launch);
  return start(runner);
}

bool kv_EntityEffectPool::Fire_Blizzard(kv_CoreEntity& host, kv_BlizzardLaunch blizzard,
                                        const kv_MissileLaunch& missiles) {
  // The blizzard shows no effect of its own, so courseOf does not fit. The missiles' effect is
  // looked up as each is fired.
  if (host.IsGone() || !isOnMap(blizzard.targetOrigin) || !std::isfinite(blizzard.airToTargetAngleH)) return false;
  // ResetBlizzard expects a shot to the right. Taking the angle from pi turns the cosine's sign
  // and keeps the sine: 60 degrees become 120, and the source moves to the other side at the same
  // height.
  if (!(host.DIR() & RIGHT)) blizzard.airToTargetAngleH = std::numbers::pi - blizzard.airToTargetAngleH;
  auto& source = Alloc<kv_BulletBlizzard>(host.ID());
  source.ResetBlizzard(blizzard, missiles);
  return start(source);
}

bool kv_EntityEffectPool::Play_OnGround(double delaySec, int key, const kv_Vector3D& target, int depthPriority,
                                        const kv_Matrix3D* matrix, const kv_ColorMatrix* color, std::uint32_t hostUid) {
  if (!isOnMap(target) || !isEffect(key)) return false;
  auto& emitter = Alloc<kv_GroundEmitter>(hostUid);
  emitter.ResetStay(delaySec, target, key, matrix, color);
  emitter.setDepthPriority(depthPriority);
  return start(emitter);
}

// --- Emitters ---

template <class Emitter>
Emitter& kv_EntityEffectPool::Alloc(std::uint32_t hostUid) {
  // An emitter is put back under its own type, which makes the cast below valid. One that is used
  // again still has its old values, so the reset has to set whatever the flight reads.
  auto& idle = m_idleEmitters[Emitter::TYPE];
  kv_CoreEntityEmitter& emitter = idle.empty() ? *m_emitters.emplace_back(kv_Make<Emitter>(*this)) : *takeLast(idle);
  // Set before the reset, because the ground missile's first trail and the blizzard's missiles
  // already take it from there.
  emitter.hostUid = hostUid;
  return static_cast<Emitter&>(emitter);
}

bool kv_EntityEffectPool::start(kv_CoreEntityEmitter& emitter) {
  if (emitter.OnStartEmitter()) return true;
  // Goes back without onEnd, so no share is released here and the caller still has it.
  free_emitter(emitter);
  return false;
}

// To be called once for each use: an emitter listed twice would be handed to two launches.
void kv_EntityEffectPool::free_emitter(kv_CoreEntityEmitter& emitter) {
  emitter.giveBackEffects();
  m_idleEmitters[std::size_t(emitter.GetEmitterType())].push_back(&emitter);
}

void kv_EntityEffectPool::dispose_emitter(kv_CoreEntityEmitter& emitter) {
  // The idle pointer goes first, since the second erase may drop the last reference to the
  // emitter.
  std::erase(m_idleEmitters[std::size_t(emitter.GetEmitterType())], &emitter);
  std::erase(m_emitters, kv_Ref(&emitter));
}

int kv_EntityEffectPool::GetAliveCounter() const {
  // Idle emitters stay in the full list, so they are taken off: 12 in total with 5 idle leave 7.
  int alive = GetTotalCounter();
  for (const auto& idle : m_idleEmitters) alive -= int(idle.size());
  return alive;
}

// --- Effects ---

kv_EntityEffectPool::Effect kv_EntityEffectPool::_AllocResource(int key) {
  const kv_EffectMetaType* row = kv_VcommonEffectTable::INST().Find(key);
  if (!row) return nullptr;
  auto& idle = m_idleEffects[key];
  // An effect serves one borrower at a time. A second bullet with the same key gets another,
  // unless one is idle.
  return idle.empty() ? m_effects.emplace_back(kv_Make<kv_ResourceMetaEffect>(*row)) : takeLast(idle);
}

void kv_EntityEffectPool::free_resource(Effect effect) {
  // Without its row there is no key to file it under, so it is not offered again.
  if (effect->m_pMetaInfo) m_idleEffects[effect->m_pMetaInfo->m_Key].push_back(std::move(effect));
}
