#pragma once

#include <cstdint>

// Asks the server for a cast. Each request ends in SKILL_LAUNCHED, SKILL_CANCEL or SKILL_ERROR on the actor (see
// kv_EventType_SkillMonitor), also when it cannot be sent; the friend's skill in SKILL_LAUNCHED_FRIEND on the player's
// data, or in SKILL_ERROR on the player. It aims at what the actor has locked on.
namespace kv_SkillHelper {

void LaunchUserSkill(int skillCid, std::uint32_t actorId);
void LaunchFellowSkill(int skillCid, std::uint32_t actorId);
void LaunchFriendSkill(int skillCid);                               // of the friend who came along
void LaunchFellowSwitchSkill(int skillCid, std::uint32_t actorId);  // whoever has the turn hands it over

}  // namespace kv_SkillHelper
