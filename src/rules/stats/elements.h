#pragma once

#include <cstdint>

// The element of a character, and the dragon form that follows from it. An element is always an ElementalType from None
// on, so it may index icons. Ids and text ids are 0 where a row is missing.
namespace qd_CharStatsHelper {

// The weapon's, if it has one and is for this very class; else the class's. 0 is no weapon.
int GetCharElementalType(int classCid, int weaponCid);
int GetCharDragonElementalType(int classCid, int weaponCid);  // such a weapon may name another one for the dragon

// With the weapon that they wear now.
int GetPlayerElementalType();
int GetPlayerDragonElementalType();
int GetFellowElementalInfoByUid(std::uint32_t uid);

int GetDragonCid(int element, int tier);
int GetDragonSkillTID(int dragonCid, int skillIndex);  // the name of one of its active skills
int GetDragonSkillTidByBaseInfo(int classCid, int weaponCid, int tier, int skillIndex);
int GetDragonNameTID(int classCid, int weaponCid, int tier);  // by the character's element, not the dragon's

}  // namespace qd_CharStatsHelper
