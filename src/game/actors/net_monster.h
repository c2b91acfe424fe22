#pragma once

#include "game/actors/net_core_entity.h"

class MissionTargetIndicator;
struct kv_MonsterExInfoType;

// A monster, in the tint of its row. The one that a Defence mission is about carries an indicator with its hit points.
// Create() fails without a row.
class Net_Monster : public Net_CoreEntity {
 public:
  Net_Monster(std::uint32_t id, int cid, int entityType, int level, int alliance, int aiPatternCid, int spawnGrade);
  bool Create() override;
  void dispose() override;
  void RegistCaching() override;

  const kv_MonsterExInfoType* Info() const { return m_info; }
  int GetMonsterGrade() const { return m_eMonsterSpawnGrade; }  // a MonsterSpawnGradeType
  int AIPattern() const { return m_eAIPatternCID; }

  bool isTargetable() const override;
  bool CheckEnemy(const kv_ICoreActor& other) const override;
  bool CanPicking(kv_Point screen, const kv_IGeometryWorld& world) override;

  void OnEnteringCall() override;  // it appears, unless it comes wounded
  void BeginBattle() override;
  void OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) override;

  const MissionTargetIndicator* missionTargetIndicator() const { return m_MissionTargetIndicator.get(); }
  void UpdateMissionTargetIndicatorGage(double hp, double hpMax);
  void RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 protected:
  ~Net_Monster() override;

  kv_Parameter CreateStats() override;
  void onDress() override;

  void ApplyAmbientColor() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void RenderShadowCall(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  bool isToBeDefended() const;
  void onHitPointsChanged();

  const kv_MonsterExInfoType* const m_info;
  const int m_eMonsterSpawnGrade, m_nLevel, m_eAIPatternCID;
  std::unique_ptr<MissionTargetIndicator> m_MissionTargetIndicator;
};
