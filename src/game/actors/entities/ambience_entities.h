#pragma once

#include "game/actors/players/looping_effect.h"
#include "world/entities/core_entity.h"

// What a map places to be seen or heard from its entering a registry until its leaving.

// A common effect in a loop, in the entity's scale and colour. Its file is loaded from the start, and it takes nothing
// from the effect manager's budget, however many a map has.
class kv_MapEnvironmentEffect final : public kv_CoreEntity {
 public:
  kv_MapEnvironmentEffect(std::uint32_t id, int effectKey);
  void dispose() override;
  bool IsAlive() const override { return false; }

  void OnEnteringCall() override;
  void OnLeavingCall() override { m_isPlaying = false; }

 private:
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  LoopingEffect m_effect;
  bool m_isPlaying = false;
};

// A sound in a loop. One that is refused, or stopped by somebody else, is tried again.
class kv_SoundEntity final : public kv_CoreEntity {
 public:
  kv_SoundEntity(std::uint32_t id, int soundId);
  void dispose() override;
  bool IsAlive() const override { return false; }

  void OnEnteringCall() override;
  void OnLeavingCall() override;

 private:
  void InUpdate(double elapsed) override;
  void play();

  int m_activeId = -1;
  double m_sinceTry = 0;  // seconds
  bool m_isWanted = false;
};
