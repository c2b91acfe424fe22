#pragma once

struct kv_BuildingLevelInfoType;

// Whether the player may have a level of a building. False without a row.
namespace qd_BuildValidateChkHelper {

bool ChkQualification_Quest(const kv_BuildingLevelInfoType* level);     // it needs no quest, or one that is complete
bool ChkQualification_Userevel(const kv_BuildingLevelInfoType* level);  // the player's level is high enough

}  // namespace qd_BuildValidateChkHelper
