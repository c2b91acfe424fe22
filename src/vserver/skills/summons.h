#pragma once

#include <cstdint>

class vs_ActorEntity;
class vs_User;

// Those whom skills bring onto the map of the running mission. Who has no row stays away.
namespace qdvs_SkillHelper {

// Both stand near the target, and are of the caster's side and level. A monster comes only while the map has room for
// it. A totem casts its skill once and leaves after a while.
void summonMonster(const vs_ActorEntity& caster, const vs_ActorEntity& target, int monsterCid);
void summonTotem(const vs_ActorEntity& caster, const vs_ActorEntity& target, int totemCid);

// The friend of the caller's party appears beside it, once a mission, and casts on the caller's target or the nearest
// enemy. It is a user whom nobody can aim at, harm or order, and is not among the server's users. No notice announces
// it, and those of its skill come after this has returned. 0 with its id, or a kv_BattleRefusal.
int BeginFriendSkill(vs_User& caller, int skillCid, int pcCid, int classCid, int classLevel, int baseLevel,
                     std::uint32_t& uid);
bool isCalledFriend(const vs_ActorEntity& actor);
void dismissFriend(vs_ActorEntity& actor);  // it leaves in a moment

}  // namespace qdvs_SkillHelper
