/*
 * Plays animations on an actor without a state machine to choose them. act() sets the state type
 * and starts the animation, and BeginUpdate() then moves it on.
 */
#pragma once

#include "data/enums/character_types.h"
#include "world/actions/state_ani_set_info.h"
#include "world/actors/actor_entity.h"
#include "world/entities/uid_range.h"
#include "world/states/core_fsm_mgr.h"

// An actor that has no states, and plays what it is told.
struct Doll : kv_ActorEntity {
  // Takes a fresh uid from the monsters' range, so several dolls can stand side by side.
  Doll()
      : kv_ActorEntity(kv_UID_RANGE::NewNextEmptyUID(EntityType::MONSTER), 0, EntityType::MONSTER, AllianceType::None,
                       "") {}
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override { return nullptr; }
  // Keeps the result of the animation update in used and reports true whatever it was.
  bool BeginUpdate(double elapsed) override { return used = Update_Animation(elapsed), true; }

  void act(std::uint32_t type, const kv_StateAniSetInfo& info, double speed = 1, bool repeat = false) {
    SetCurStateType(int(kv_FsmType::GetFsmType(type)), type, &info);
    Reset_Animation(type, speed, repeat);
  }
  void act(std::uint32_t type, double speed = 1, bool repeat = false) {
    act(type, kv_MakeAniSetInfo(*this, type), speed, repeat);
  }
  int tick() { return CharTimeLine().TimeController()->AccTick(); }

  double used = 0;  // seconds of the last update
};
