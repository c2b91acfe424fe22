/*
 * Puts monsters on the map around a spawner's place and replaces the dead ones. fill spawns until
 * there is no room or a spawn fails, while Loop makes at most one attempt per call when a cycle
 * has run out. Both go through hasRoom, which first strikes the dead from m_monsters, and spawn,
 * which creates the monster, asks findGround for a place and registers it.
 */
#include "vserver/mission/spawner.h"

#include "base/maths/math_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "platform/clock.h"
#include "vserver/actors/monster.h"
#include "vserver/ai/core_ai_helper.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/map_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/virtual_server.h"

namespace {

constexpr int TRIES_FOR_GROUND = 32;
// A rate of 2500 lets about a quarter of the cycles spawn something.
constexpr double FULL_RATE = 10000;

int spawnGradeOf(const kv_MonsterExInfoType& monster) {
  const bool isBoss = monster.m_eGrade == MonsterGradeType::MidBoss || monster.m_eGrade == MonsterGradeType::Boss;
  return isBoss ? MonsterSpawnGradeType::Boss : MonsterSpawnGradeType::Normal;
}

// A sector without a rule is clear from the start, and goes on all the same: the mission's own goal is fought out
// there.
bool isFightOn(const vs_MissionStage& stage) {
  const vs_Sector& sector = *stage.CurrentSector();
  return stage.GetState() == MissionStateType::Start && !stage.isDecided() &&
         !(sector.hasRule() && sector.IsSubMissionClear());
}

}  // namespace

vs_Spawner::vs_Spawner(std::uint32_t uid, int spawnCid, int radius, int alliance, bool isFlipped)
    : vs_CoreEntity(uid, spawnCid, EntityType::SPAWN, alliance), m_radius(radius) {
  if (isFlipped) setDIR(kv_eDIR::RIGHTDOWN);
}

// A failed spawn ends the loop as well: a spawner without free ground would otherwise never get
// out of it.
void vs_Spawner::fill() {
  while (hasRoom() && spawn()) continue;
}

void vs_Spawner::Loop(double elapsed) {
  if (!refills() || !isFightOn(*vs_VirtualServer::INST().MissionStage())) return;
  // The elapsed time is in seconds, the cycle in milliseconds.
  m_cycleMs += elapsed * 1000;
  const double cycle = m_stats.Get(kv_EStatsSpawner::SPAWN_CYCLE_MS);
  if (m_cycleMs < cycle) return;
  // Keeps what is left over: 12300 ms with a cycle of 5000 leave 2300. That is one attempt, not
  // two. The cycle can't be 0 here, as refills() was asked above.
  m_cycleMs = std::fmod(m_cycleMs, cycle);
  if (hasRoom() && platform::random() * FULL_RATE < m_stats.Get(kv_EStatsSpawner::SPAWN_GEN_RATE)) spawn();
}

bool vs_Spawner::hasRoom() {
  std::erase_if(m_monsters, [](std::uint32_t uid) {
    const vs_ActorEntity* const monster = vs_FindActor(uid);
    return !monster || !monster->IsAlive();
  });
  return std::ssize(m_monsters) < m_stats.GetInt(kv_EStatsSpawner::SPAWN_LIMIT_POPULATION) &&
         !qdvs_Helper::IsLimitMonsterPopulation(1);
}

bool vs_Spawner::spawn() {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  const int monsterCid = kv_DataFactory::MonsterSpawn().Get(CID())->m_cidSpawn_Generate_MonsterType;
  const kv_MonsterExInfoType* const row = kv_DataFactory::Monster().Get(monsterCid);
  if (!row) return false;
  // The monster is made before its place is known, because findGround compares that very monster
  // with the others. Each way out before it is registered must therefore dispose of it.
  const auto monster = qdvs_EntityHelper::CreateMonster(
      ID(), monsterCid, m_stats.GetInt(kv_EStatsSpawner::SPAWN_GEN_LV), Alliance(), 0, spawnGradeOf(*row),
      int(CurPos().x), int(CurPos().y), server.MissionStage()->SelectedDifficulty(), CID(), 0);
  if (!monster) return false;
  const std::optional<kv_Vector3D> place = findGround(*monster);
  if (!place) return monster->dispose(), false;
  monster->ResetPosFromVector3D(*place);
  monster->setDIR(DIR());
  const auto rallyPoint = std::uint32_t(m_stats.GetInt(kv_EStatsSpawner::RALLY_POINT));
  monster->setRallyPoint(qdvs_Helper::GetMap().FindDestinationPosition(rallyPoint, false));
  // Only the uid is kept, not the monster. hasRoom drops it once it leads to no living actor.
  m_monsters.push_back(monster->ID());
  return server.EntityFactory()->Register(monster, true);
}

// Not behind a wall either, where there may be no way out, and inside another monster only where it is too narrow.
std::optional<kv_Vector3D> vs_Spawner::findGround(const vs_Monster& monster) const {
  const kv_Vector3D& centre = CurPos();
  const bool isCentreFree = qdvs_Helper::isFree(centre);
  // The fallback if each try fails: the centre if that is free, else nothing, and then spawn gives
  // up.
  std::optional<kv_Vector3D> narrow = isCentreFree ? std::optional(centre) : std::nullopt;
  for (int tries = 0; tries < TRIES_FOR_GROUND; ++tries) {
    const double angle = 2 * qd_MathHelper::PI * platform::random();
    // The root spreads the places evenly over the disc. With a radius of 200, a draw of 0.25 gives
    // a distance of 100, and the inner half of the radius holds just a quarter of the area.
    const double distance = m_radius * std::sqrt(platform::random());
    const kv_Vector3D place{centre.x + std::trunc(distance * std::cos(angle)),
                            centre.y + std::trunc(distance * std::sin(angle))};
    // From a blocked centre no walk could start, so then it is enough that the place is free.
    if (!qdvs_Helper::isFree(place) || (isCentreFree && !qdvs_Helper::Can_WalkBetween(centre, place))) continue;
    if (qdvs_CoreAIHelper::isApartFromOthers(monster, place)) return place;
    // Free but crowded: remembered, while the remaining tries look for something better.
    narrow = place;
  }
  return narrow;
}
