#pragma once

#include <cstdint>

#include "base/maths/geometry.h"
#include "rules/battle_refusal.h"

class kv_ICoreActor;
class kv_IEntityFactory;

// Whether a skill may be cast now: the buttons of the client and the actors of the virtual server ask the same. Each
// check answers a kv_BattleRefusal, the first that applies.
namespace qd_SkillHelper {

int CheckSkillState(const kv_ICoreActor& actor);
// The target counts only for a skill that needs one.
int CheckSkill(const kv_IEntityFactory& registry, const kv_ICoreActor* caster, int skillCid, std::uint32_t targetId,
               bool checkRange = true);
int CheckSkillRevive(const kv_ICoreActor* caster, const kv_ICoreActor& fallen, int skillCid);
int CheckSkillCastRange(const kv_ICoreActor& caster, const kv_ICoreActor& target, double min, double max);
int CheckPhysicalRange(const kv_Vector3D& current, const kv_Vector3D& requested, double allowed);

// Of the friend who came along on this mission. Both are false without the player's data.
bool IsFriendSkill(int skillCid);
bool CanUseFriendSkill();

}  // namespace qd_SkillHelper
