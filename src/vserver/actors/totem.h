#pragma once

#include "vserver/actors/actor_entity.h"

struct CTotemData;

// What a skill sets up on the map: on its summoner's side, with one skill of its own and no brain. Create() it,
// register it with notice, then LaunchSkill().
class vs_Totem final : public vs_ActorEntity {
 public:
  vs_Totem(std::uint32_t uid, int totemCid, std::uint32_t /*summonerUid*/, std::uint32_t /*lockOnUid*/, int /*level*/,
           const kv_Vector3D& /*summonPos*/, std::optional<kv_Vector3D> /*lockOnTargetPos*/)
      : vs_ActorEntity(uid, totemCid, EntityType::TOTEM, AllianceType::None, -1, -1) {}

  int LaunchSkill() { return 0; }
  void GetTotemData(CTotemData&) const {}
};
