#pragma once

#include "vserver/entities/entity_factory.h"

class vs_Monster;
class vs_Spawner;
struct kv_MapSpawnInfo;

// Finds and makes the entities of the running mission. Without one nothing is found.
namespace qdvs_EntityHelper {

using Filter = std::function<bool(vs_CoreEntity&)>;

// Both append to the list that they are given.
vs_EntityList FindInFactory(const Filter& filter, vs_EntityList found = {});
vs_EntityList Find_ByEntityType(int entityType, vs_EntityList found = {});  // the living
bool IsEmptyInFactory(const Filter& filter);

// Placed, but not registered. Null for an id without a row, and for a monster that cannot be created.
kv_Ref<vs_Spawner> CreateSpawner(int spawnCid, int x, int y, int radius, const kv_MapSpawnInfo& entry);
kv_Ref<vs_Monster> CreateMonster(std::uint32_t parentUid, int monsterCid, int level, int alliance, int aiType,
                                 int mobGrade, int x, int y, int difficulty, int spawnGroupId, int spawnType);

// All four are false for no actor.
bool IsPhysicalRestriction(const vs_ActorEntity* actor);  // it is being thrown about
bool IsMove(const vs_ActorEntity* actor);                 // its state effects allow it
bool IsSkill(const vs_ActorEntity* actor);
bool IsNormalAttack(const vs_ActorEntity* actor);

}  // namespace qdvs_EntityHelper

namespace qdvs_EntityCompareFunction {
bool IsStayingTeleport(const vs_CoreEntity& entity);  // it goes with the users into the next sector
}
