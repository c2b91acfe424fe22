#pragma once

#include "vserver/entities/core_entity.h"
#include "world/entities/server_uid.h"

struct kv_MissionFellowAIType;

// Runs the mission's own AI group for one of the fellows. Nobody sees it.
class vs_DummyMissionAI final : public vs_CoreEntity {
 public:
  explicit vs_DummyMissionAI(const kv_MissionFellowAIType*)
      : vs_CoreEntity(vs_UIDUtil::NextEmptyUID(), 0, EntityType::None, AllianceType::None) {}
};
