#pragma once

#include "vserver/actors/actor_entity.h"

struct kv_MonsterExInfoType;

// For those who look at the server's monsters from outside.
class kv_IMonster {
 public:
  virtual int Difficulty() const = 0;  // of the mission

 protected:
  ~kv_IMonster() = default;
};

// A monster of a spawner, or one that a skill has summoned. Make it with qdvs_EntityHelper::CreateMonster. Its skills
// wake when it is registered with notice.
class vs_Monster final : public vs_ActorEntity, public kv_IMonster {
 public:
  // The parent is its spawner or its summoner, the grade a MonsterSpawnGradeType. The AI type is a group of triggers
  // that it gets beside its row's, or 0.
  vs_Monster(std::uint32_t uid, int monsterCid, int level, std::uint32_t parentUid, int alliance, int aiType,
             int mobGrade, int spawnGroupId, int spawnType, int difficulty);
  bool Create() override;  // false without a row
  void OnNofity_EnterIn() override;
  void Loop(double elapsed) override;

  const kv_MonsterExInfoType* Info() const { return m_info; }
  std::uint32_t parentUid() const { return m_parentUid; }
  int spawnGrade() const { return m_spawnGrade; }
  int spawnGroupId() const { return m_spawnGroupId; }
  int spawnType() const { return m_spawnType; }
  int Difficulty() const override { return m_difficulty; }
  bool IsPropMob() const override;
  bool isTargetable() const override;

  int GetVisibleRadius() const override;
  int GetActiveSkill(int index, bool usableByAI) const override;  // all of its skills are for the AI
  bool CheckEnemy(const kv_ICoreActor& other) const override;
  void SetLockOnTarget(std::uint32_t uid) override;

  const std::optional<kv_Vector3D>& rallyPoint() const { return m_rallyPoint; }  // where it walks while idle
  void setRallyPoint(std::optional<kv_Vector3D> point) { m_rallyPoint = point; }

 private:
  std::unique_ptr<kv_StatusBase> CreateStats() override;
  const kv_ImmuneType* immunity() const override;
  void onWounded(vs_ActorEntity* source, const kv_EffectParam& blow, bool isReflected, int excess) override;
  void alertItsGroup();

  const kv_MonsterExInfoType* const m_info;
  const std::uint32_t m_parentUid;
  const int m_level, m_spawnGrade, m_spawnGroupId, m_spawnType, m_difficulty;
  std::optional<kv_Vector3D> m_rallyPoint;
  double m_secondsLived = 0;
};
