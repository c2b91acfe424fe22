#pragma once

class Step_BattleEffect;
class Step_MissionPlay;

// The great dragon that several users summon once its three runes are lit.
class DragonSummon {
 public:
  explicit DragonSummon(Step_MissionPlay& scene) : m_scene(scene) {}
  void SetSummonDragonInfo(int summonDragonCid, int runeA, int runeB, int runeC);
  void SummonDragonEFFECT();
  void reportScene();  // once it has played, or a portal has cut it short: till then the server waits

 private:
  void playSummonedDragon(Step_BattleEffect& overlay);
  void endSummoning(Step_BattleEffect& overlay);

  Step_MissionPlay& m_scene;
  int m_summonDragonCID = 0;
  bool m_isScenePlaying = false;
};
