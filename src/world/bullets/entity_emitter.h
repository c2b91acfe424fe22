#pragma once

#include <optional>

#include "objects/blocks.h"
#include "world/entities/core_entity.h"

class kv_EntityEffectPool;
class kv_EntityFactory;
class kv_ResourceMetaEffect;

struct kv_EntityEmitterType {
  enum : int {
    BULLET_MISSILE,
    BULLET_GUIDED_MISSILE,
    BULLET_HOWITZER,
    BULLET_GROUND_MISSILE,
    BULLET_BLIZZARD,
    GROUND_EFFECT,
    MAX,
  };
};

// An entity that only shows an effect or carries a bullet. Its pool resets it (CREATE) and starts it (READY); it is
// updated also out of view, ends by itself (DEAD), and waits in the pool. Of one use only its id reaches the next.
class kv_CoreEntityEmitter : public kv_CoreEntity, public kv_Blocks::Pooled {
 public:
  static constexpr int DEPTH_PRIORITY = -150, TIME_OUT_MS = 10000;

  kv_CoreEntityEmitter(kv_EntityEffectPool& pool, int emitterType);
  void dispose() override;  // leaves registry and pool, without an end effect and without a hit
  bool IsAlive() const override { return VitalTag() == kv_VitalType::READY; }

  int GetEmitterType() const { return m_emitterType; }
  double GetScalingZ() const { return m_scalingZ; }
  int GetElapsedMs() const { return m_elapsedMs; }

  bool OnStartEmitter();  // enters the running scene; false without one
  void OnEndEmitter();    // only the first call after a start counts

  std::uint32_t hostUid = 0;  // of the entity that it belongs to

 protected:
  using Effect = kv_Ref<kv_ResourceMetaEffect>;  // borrowed from the pool

  ~kv_CoreEntityEmitter() override;
  void ResetEmitter(double scalingZ, const kv_Vector3D& position, int timeOutMs = TIME_OUT_MS);
  bool BeginUpdate(double elapsed) override;

  virtual void onEnd() {}  // it is still registered; what this calls may dispose of it
  virtual void giveBackEffects() {}

  kv_EntityEffectPool& pool() const { return *m_pool; }  // until it is disposed
  void releaseHit(int actionKey) const;                  // of its host, if that is an actor of the running scene

  // None for a key that is not in the table. One whose file is missing or loading neither advances nor draws.
  Effect borrow(int key, bool repeat) const;
  void giveBack(Effect& effect) const;
  static bool isLoaded(const Effect& effect);
  static void advance(const Effect& effect, double elapsed);
  // The colour comes after those of the effect's layers: before them, a hue would turn only the white that they tint.
  void draw(kv_IRenderer& renderer, const Effect& effect, int depthType, const kv_ColorMatrix* color);

 private:
  friend class kv_EntityEffectPool;
  void leaveRegistry();

  kv_EntityEffectPool* m_pool;
  kv_Weak<kv_EntityFactory> m_registry;
  const int m_emitterType;
  double m_scalingZ = 0;
  int m_timeOutMs = 0, m_elapsedMs = 0;
};

// Plays one effect once, and stays where it was put. If the file has not loaded when the delay is over, it shows
// nothing.
class kv_GroundEmitter final : public kv_CoreEntityEmitter {
 public:
  static constexpr int TYPE = kv_EntityEmitterType::GROUND_EFFECT;
  explicit kv_GroundEmitter(kv_EntityEffectPool& pool);

  // The colour takes the place of the one that it would be drawn in.
  void ResetStay(double delaySec, const kv_Vector3D& place, int effectKey, const kv_Matrix3D* matrix,
                 const kv_ColorMatrix* color);

 private:
  ~kv_GroundEmitter() override;
  bool BeginUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) override;
  void giveBackEffects() override { giveBack(m_effect); }

  double m_delaySec = 0;
  Effect m_effect;
  kv_Matrix3D m_matrix;
  std::optional<kv_ColorMatrix> m_color;
};
