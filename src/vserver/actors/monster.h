#pragma once

#include "vserver/actors/actor_entity.h"

struct kv_MonsterExInfoType;

// A monster of a spawner, or one that a skill has summoned. Make it with qdvs_EntityHelper::CreateMonster.
class vs_Monster final : public vs_ActorEntity {
 public:
  // The parent is its spawner or its summoner, the grade a MonsterSpawnGradeType.
  vs_Monster(std::uint32_t uid, int monsterCid, int level, std::uint32_t parentUid, int alliance, int aiType,
             int mobGrade, int spawnGroupId, int spawnType, int difficulty);
  bool Create() override;  // false without a row
  void OnNofity_EnterIn() override;

  const kv_MonsterExInfoType* Info() const { return m_info; }
  std::uint32_t parentUid() const { return m_parentUid; }
  int spawnGrade() const { return m_spawnGrade; }
  int Difficulty() const { return m_difficulty; }

  const std::optional<kv_Vector3D>& rallyPoint() const { return m_rallyPoint; }  // where it walks while idle
  void setRallyPoint(std::optional<kv_Vector3D> point) { m_rallyPoint = point; }

 private:
  const kv_MonsterExInfoType* const m_info;
  const std::uint32_t m_parentUid;
  const int m_level, m_spawnGrade, m_difficulty;
  std::optional<kv_Vector3D> m_rallyPoint;
};
