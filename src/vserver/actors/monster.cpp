#include "vserver/actors/monster.h"

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "vserver/network/notices.h"

vs_Monster::vs_Monster(std::uint32_t uid, int monsterCid, int level, std::uint32_t parentUid, int alliance, int,
                       int mobGrade, int, int, int difficulty)
    : vs_ActorEntity(uid, monsterCid, EntityType::MONSTER, alliance, 0, 0),
      m_info(kv_DataFactory::Monster().Get(monsterCid)),
      m_parentUid(parentUid),
      m_level(level),
      m_spawnGrade(mobGrade),
      m_difficulty(difficulty) {}

bool vs_Monster::Create() { return m_info && vs_ActorEntity::Create(); }

void vs_Monster::OnNofity_EnterIn() { qdvs_NetworkHelper::BroadCastMonster(*this, 0, m_level, m_spawnGrade); }
