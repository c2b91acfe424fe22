#pragma once

#include <vector>

#include "vserver/ai/reflexes.h"

class vs_Monster;
class vs_User;

// Whom a brain sees. An actor in it may have died or been disposed since it was made.
using vs_VisibleBuffer = std::vector<kv_Ref<vs_ActorEntity>>;

// What brains, checkers and reflexes ask about actors.
namespace qdvs_CoreAIHelper {

// Hands a copy to the brain of each living fellow of that user.
void BroadCasting_ReflexMemory(const vs_IReflex& reflex, const vs_User& user);

// Somebody else who lives, can be aimed at, and has that EntityType. None, ENTITY and ACTOR stand for any.
bool Is_CheckerTargetType(const vs_ActorEntity& owner, const vs_ActorEntity& actor, int entityType);
// Of those with the record's type and relation, the best by its search; of equals the first. Null when there is none.
vs_ActorEntity* Find_ByCombatProcEx(const vs_ActorEntity& owner, const vs_VisibleBuffer& visible,
                                    const kv_CombatProcExType& record);
bool mayAttack(const vs_ActorEntity& owner, const vs_ActorEntity* target);  // false for null

bool isSamePlace(const kv_Vector3D& a, const kv_Vector3D& b);  // but for the rounding of a walk's goal
bool isWalkingTo(const vs_ActorEntity& actor, const kv_Vector3D& place);
bool isFreeToWalk(const vs_ActorEntity& actor);  // nothing holds it just now
// Whether no other monster waits, or is about to, so near that place that they would stand inside each other.
bool isApartFromOthers(const vs_Monster& monster, const kv_Vector3D& place);

}  // namespace qdvs_CoreAIHelper
