#pragma once

#include "game/actors/actor_core_entity.h"
#include "game/actors/entities/local_entity.h"

// A person whom a map places: it idles where it stands, and can be picked.
class Local_Npc final : public Local_CoreEntity, public kv_INpc {
 public:
  Local_Npc(std::uint32_t id, int cid);
  const kv_NPCInfoType* NpcInfo() const override { return m_info; }
  int greeting() const override { return 40; }  // all say the same

 private:
  const kv_NPCInfoType* const m_info;
};
