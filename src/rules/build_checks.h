#pragma once

struct kv_BuildingLevelInfoType;

// Whether the player may have a level of a building. False without a row.
namespace qd_BuildValidateChkHelper {

bool ChkQualification_NPC(const kv_BuildingLevelInfoType* level);       // it needs nobody, or who lives in the town
bool ChkQualification_Quest(const kv_BuildingLevelInfoType* level);     // it needs no quest, or one that is complete
bool ChkQualification_Userevel(const kv_BuildingLevelInfoType* level);  // the player's level is high enough
bool ChkBuildPositionType(int position, const kv_BuildingLevelInfoType* level);  // a BuildPositionType: its building's
bool ChkRemainBuildCount();                                                      // the town's level has a row
bool ChkPossibleUniqueBuild(const kv_BuildingLevelInfoType* level);              // neither it nor a higher one stands

}  // namespace qd_BuildValidateChkHelper
