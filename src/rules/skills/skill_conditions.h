#pragma once

class kv_ICoreActor;
struct kv_SkillInfoType;

namespace qd_SkillHelper {

// Whether the skill's condition effect holds for that actor. It always draws once, whatever the chance: seeded fights
// count on it.
bool CompareCondition(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);

}  // namespace qd_SkillHelper

// The comparers set what the actor has against the condition's value. Those of ids and words know only Equal and
// NotEqual, and never hold for a name that nobody knows.

namespace vs_CompareHP {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);  // in percent
}
namespace vs_CompareFever {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);  // in percent; only users have any
}
namespace vs_CompareStateEffectCID {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);
}
namespace vs_CompareStateEffectGroupCID {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);
}
namespace vs_CompareElemental {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);
}
namespace vs_CompareDefenceType {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);
}
namespace vs_CompareSkillConnectCount {
bool Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor);  // never holds while no chain runs
}
