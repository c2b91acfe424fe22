#pragma once

#include <cstdint>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class Home_Building;
class Home_DecoProp;
class Home_GarbageProp;
class Home_Npc;

// The share of ActorCreateHelper (game/actors/entities/actor_create_helper.h) that fills the home town with what the
// player owns.
namespace ActorCreateHelper {

enum IdForm : int { eITEMCID, ePROPCID };

// It comes whatever the ids say. The mode is one of its own.
kv_Ref<Home_Building> CreateBuildingProp(std::uint32_t uid, int buildingCid, const kv_Vector3D& position,
                                         int buildingLevelCid, int buildLevel, std::uint32_t mode,
                                         bool playAttachEffect = true);
// Its content id is that of the item from which it comes; 0 when no item becomes that prop.
kv_Ref<Home_DecoProp> CreateHomeDecoProp(std::uint32_t uid, int cid, const kv_Vector3D& position, IdForm form);
kv_Ref<Home_GarbageProp> CreateGarbageProp(std::uint32_t uid, int propCid, const kv_Vector3D& position, double scaling);
// On one of the places for the town's people that nobody has taken; nothing when there is none left.
kv_Ref<Home_Npc> CreateHomeNpc(std::uint32_t uid, int npcCid);
void FreeHomeNpcPlaces();  // when the town is left

}  // namespace ActorCreateHelper
