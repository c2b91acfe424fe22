#pragma once

#include <map>
#include <vector>

#include "objects/ref.h"
#include "world/bullets/launches.h"

class kv_ColorMatrix;
class kv_CoreEntity;
class kv_CoreEntityEmitter;
class kv_Matrix3D;
class kv_ResourceMetaEffect;

// Launches the effects that are entities of the running scene: bullets, and effects on the ground. Emitters and the
// effects that they show are used again, the last returned first, so a warm fight allocates nothing.
//
// A bullet releases one reserved share of its host's action when it ends, after 10 seconds at the latest. A launch
// answers false when nothing has started: without a running scene, for a host or target that is gone, for a key that
// is not in the effect table. The share is then the caller's to release.
class kv_EntityEffectPool final : public kv_IBase {
 public:
  static inline kv_EntityEffectPool* INST = nullptr;

  kv_EntityEffectPool();
  void dispose() override;
  void DestoryForce();  // disposes of all emitters and effects, also of those under way

  // bullet_kinds.h tells how each flies.
  bool Fire_Missile(kv_CoreEntity& host, const kv_Vector3D& target, const kv_MissileLaunch& launch);
  bool Fire_GuidedMissile(kv_CoreEntity& host, kv_CoreEntity& target, const kv_MissileLaunch& launch);
  bool Fire_Howitzer(kv_CoreEntity& host, const kv_Vector3D& target, double radians, const kv_MissileLaunch& launch);
  bool Fire_GroundMissile(kv_CoreEntity& host, const kv_Vector3D& target, double targetRadius, int stepSize,
                          const kv_MissileLaunch& launch);

  // These two also refuse a place outside the map. Matrix and colour are copied.
  bool Fire_Blizzard(kv_CoreEntity& host, kv_BlizzardLaunch blizzard, const kv_MissileLaunch& missiles);
  bool Play_OnGround(double delaySec, int key, const kv_Vector3D& target, int depthPriority,
                     const kv_Matrix3D* matrix = nullptr, const kv_ColorMatrix* color = nullptr,
                     std::uint32_t hostUid = 0);

  int GetTotalCounter() const { return int(m_emitters.size()); }
  int GetAliveCounter() const;  // in use
  int effectCount() const { return int(m_effects.size()); }

 private:
  friend class kv_CoreEntityEmitter;
  using Effect = kv_Ref<kv_ResourceMetaEffect>;

  ~kv_EntityEffectPool() override;

  template <class Emitter>
  Emitter& Alloc(std::uint32_t hostUid);
  bool start(kv_CoreEntityEmitter& emitter);
  void free_emitter(kv_CoreEntityEmitter& emitter);
  void dispose_emitter(kv_CoreEntityEmitter& emitter);

  Effect _AllocResource(int key);
  void free_resource(Effect effect);

  std::vector<kv_Ref<kv_CoreEntityEmitter>> m_emitters;
  std::vector<std::vector<kv_CoreEntityEmitter*>> m_idleEmitters;  // by type
  std::vector<Effect> m_effects;
  std::map<int, std::vector<Effect>> m_idleEffects;  // by key
};
