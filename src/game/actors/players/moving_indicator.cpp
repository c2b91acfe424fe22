/*
 * Shows a marker at the place the player is walking to. Play loads the effects, moves the single
 * shared marker there and registers it with the running entity factory, whose updates then drive
 * it. The marker picks one of three effects by collision and force flag, and takes itself out
 * through Stop once the player arrives.
 */
#include "game/actors/players/moving_indicator.h"

#include <algorithm>
#include <array>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "engine/core_engine.h"
#include "game/actors/players/looping_effect.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

namespace {

class MovingEffectDummy final : public kv_CoreEntity {
 public:
  MovingEffectDummy()
      : kv_CoreEntity(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), 0, EntityType::EFFECT, AllianceType::None) {}

  void dispose() override {
    for (LoopingEffect& effect : m_resources) effect.unload();
    kv_CoreEntity::dispose();
  }
  bool IsAlive() const override { return false; }

  void ReloadResource() {
    for (LoopingEffect& effect : m_resources) effect.load();
  }
  bool validResource() const { return std::ranges::all_of(m_resources, &LoopingEffect::isReady); }
  void SetForceMove(bool force) { m_bForceMove = force; }

 private:
  // These values index m_resources, so both orders must match.
  enum { CONTINUE_MOUSE_DOWN, CANNOT_MOVE, CHARACTER_MOVE };
  static constexpr double ARRIVED_WITHIN = 16;

  LoopingEffect& shown() {
    // A collision at the marker's place takes precedence over a forced move.
    return m_resources[m_InnerCollision != 0 ? CANNOT_MOVE : m_bForceMove ? CHARACTER_MOVE : CONTINUE_MOUSE_DOWN];
  }

  bool isReached() const {
    const kv_CoreEntity* const player = kv_RunningScene()->Player();
    // Squares are compared, so the limit is 256: a distance of 16 counts as arrived, 17 (289) does
    // not.
    return player && qd_Vector3DHelper::DistSQ(player->CurPos(), CurPos()) <= ARRIVED_WITHIN * ARRIVED_WITHIN;
  }

  void InUpdate(double elapsed) override {
    // If even one of the three effects is not ready, the marker is removed rather than left
    // waiting, so preload() should run well before the first Play.
    if (!kv_EntityFactory::Running() || !validResource()) return MovingIndicatorHelper::Stop();
    const kv_IMap* const world = kv_RunningWorld();
    m_InnerCollision = world ? world->CheckCollision(CurPos()) : 0;
    shown().update(elapsed);
    if (isReached()) MovingIndicatorHelper::Stop();
  }

  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    if (validResource()) shown().render(renderer, GetArgs(DepthType::front));
  }

  std::array<LoopingEffect, 3> m_resources{LoopingEffect(kv_ConstVars::MOVING_INDICATOR_EFF01),
                                           LoopingEffect(kv_ConstVars::MOVING_INDICATOR_EFF02),
                                           LoopingEffect(kv_ConstVars::MOVING_INDICATOR_LONG_EFF)};
  std::uint32_t m_InnerCollision = 0;
  bool m_bForceMove = false;
};

// The reference object is deliberately left on the heap, so no destructor runs for it at program
// exit.
kv_Ref<MovingEffectDummy>& marker = *new kv_Ref<MovingEffectDummy>;

}  // namespace

namespace MovingIndicatorHelper {

void preload() {
  if (!marker || marker->IsGone()) marker = kv_Make<MovingEffectDummy>();
  marker->ReloadResource();
}

bool Play(const kv_Vector3D& position, bool force) {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  if (!entities) return false;
  preload();
  marker->ResetPos(position);
  marker->SetForceMove(force);
  // A marker already in the scene is just moved; registering happens once per appearance.
  if (!IsPlay()) entities->Register(marker, true);
  return true;
}

void Stop() {
  // IsPlay() has found the marker in the running factory, so Running() is not null here.
  if (IsPlay()) kv_EntityFactory::Running()->Remove(marker->ID());
}

// The pointer is compared as well, since the ID alone would also match another entity that bears
// it.
bool IsPlay() { return marker && kv_EntityFactory::GetInRunning(marker->ID()) == marker.get(); }

// Drops the reference without removing the marker from the scene. IsPlay() is false afterwards, so
// a Stop() has to come before.
void reset() { marker = nullptr; }

}  // namespace MovingIndicatorHelper
