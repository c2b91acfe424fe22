#pragma once

struct kv_BuildingLevelInfoType;

// What the screens of a building need to know about it.
namespace qd_BuildingInfoHelper {

inline int CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = 0;  // of the building whose screen is being opened

// The building of that NPC, at the level that the player owns, else at the one with the lowest id. Null without one.
const kv_BuildingLevelInfoType* FindBuildingingLevelInfoFromNpcCID(int npcCid);

}  // namespace qd_BuildingInfoHelper
