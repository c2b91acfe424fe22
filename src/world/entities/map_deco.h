#pragma once

#include "world/entities/fsm_entity.h"
#include "world/maps/map_entity_info.h"

// A prop that a map places: a tree, a rock, a fence. It belongs to the ground: it takes that one's ambient colour, has
// its shadow painted there, and cannot be picked.
class kv_MapDeco : public kv_FsmEntity {
 public:
  kv_MapDeco(std::uint32_t id, int cid);

  kv_MapDecoInfo& DecoInfo() { return m_decoInfo; }  // the entry that it was made from
  bool IsAlive() const override { return false; }
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void ApplyAmbientColor() override;

 private:
  kv_MapDecoInfo m_decoInfo;
};
