/*
 * Supplies a concrete actor for tests, a monster unless told otherwise, whose state machine is
 * null so that no state runs.
 */
#pragma once

#include "data/enums/character_types.h"
#include "world/actors/actor_entity.h"
#include "world/states/core_fsm_mgr.h"

// An actor without states.
struct PlainActor : kv_ActorEntity {
  explicit PlainActor(std::uint32_t id, int entityType = EntityType::MONSTER)
      : kv_ActorEntity(id, 0, entityType, AllianceType::None, "") {}
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override { return nullptr; }
};
