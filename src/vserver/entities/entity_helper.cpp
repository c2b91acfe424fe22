/*
 * Searches the running mission's registry, builds spawners and monsters from table ids, and
 * answers questions about an actor's restrictions. The searches reach the registry through
 * vs_VirtualServer and manage without one; the two creators only return the new entity, so it must
 * still be registered before the searches can find it.
 */
#include "vserver/entities/entity_helper.h"

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "vserver/actors/monster.h"
#include "vserver/ai/dummy_mission_ai.h"
#include "vserver/mission/spawner.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_helper.h"
#include "world/entities/server_uid.h"
#include "world/maps/map_entity_info.h"

namespace qdvs_EntityHelper {

vs_EntityList FindInFactory(const Filter& filter, vs_EntityList found) {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  return entities ? entities->Find(filter, std::move(found)) : found;
}

vs_EntityList Find_ByEntityType(int entityType, vs_EntityList found) {
  // The registry also visits the dead, so they are sorted out here.
  return FindInFactory([&](vs_CoreEntity& entity) { return entity.EType() == entityType && entity.IsAlive(); },
                       std::move(found));
}

bool IsEmptyInFactory(const Filter& filter) {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  // Without a mission the answer is true; otherwise the visit stops at the first entity that
  // passes the filter.
  return !entities || entities->allOf([&](vs_CoreEntity& entity) { return !filter(entity); });
}

kv_Ref<vs_Spawner> CreateSpawner(int spawnCid, int x, int y, int radius, const kv_MapSpawnInfo& entry) {
  // Checked before a uid is taken, so an unknown id uses up none.
  if (!kv_DataFactory::MonsterSpawn().Get(spawnCid)) return nullptr;
  const auto spawner = kv_Make<vs_Spawner>(vs_UIDUtil::NextEmptyUID(), spawnCid, radius,
                                           entry.m_eSpawn_Generate_Alliance, entry.m_hFlip == 1);
  qd_EntityHelper::Reset_MonsterSpawner(&entry, *spawner);
  spawner->ResetPos(x, y);
  return spawner;
}

kv_Ref<vs_Monster> CreateMonster(std::uint32_t parentUid, int monsterCid, int level, int alliance, int aiType,
                                 int mobGrade, int x, int y, int difficulty, int spawnGroupId, int spawnType) {
  if (!kv_DataFactory::Monster().Get(monsterCid)) return nullptr;
  const auto monster = kv_Make<vs_Monster>(vs_UIDUtil::NextEmptyUID(), monsterCid, level, parentUid, alliance, aiType,
                                           mobGrade, spawnGroupId, spawnType, difficulty);
  if (!monster->Create()) {
    // Disposal gives the uid back, which a monster that failed to come about would otherwise keep.
    monster->dispose();
    return nullptr;
  }
  monster->ResetPos(x, y);
  return monster;
}

bool IsPhysicalRestriction(const vs_ActorEntity* actor) {
  // The restriction is judged at the present tick, so the answer can change with time alone; a
  // null actor has none.
  return actor && actor->SkillManager().PhysicalRestriction().IsRestriction(qd_TimeHelper::GetTickCount());
}

bool IsMove(const vs_ActorEntity* actor) { return actor && actor->SkillManager().Restriction().IsMove(); }
bool IsSkill(const vs_ActorEntity* actor) { return actor && actor->SkillManager().Restriction().IsSkill(); }

bool IsNormalAttack(const vs_ActorEntity* actor) {
  return actor && actor->SkillManager().Restriction().IsNormalAttack();
}

}  // namespace qdvs_EntityHelper

bool qdvs_EntityCompareFunction::IsStayingTeleport(const vs_CoreEntity& entity) {
  // A fellow counts only while alive; anything else counts by its class alone, dead or not.
  return entity.EType() == EntityType::FELLOW ? entity.IsAlive()
                                              : dynamic_cast<const vs_DummyMissionAI*>(&entity) != nullptr;
}
