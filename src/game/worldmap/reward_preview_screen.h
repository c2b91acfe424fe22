#pragma once

#include "game/worldmap/time_attack_panel.h"

class kv_ListControl;
struct kv_NormalRewardInfoType;
struct kv_RewardSlotType;

// What a mission can give, before it starts. All of it comes from the tables.
class MissionReward_PreviewUI final : public kv_CoreLayerUI {
 public:
  MissionReward_PreviewUI();
  void SetMissionReward(int missionCid);

 private:
  void InitializedCall() override;
  void clear();
  void showNormal(const kv_NormalRewardInfoType& rewards);
  void showSpecial(const kv_RewardSlotType& slot);

  kv_Ref<kv_ListControl> m_list_normal_reward;
  TimeAttackPanel m_timeAttack;
  kv_Ref<kv_ItemIcon> m_itemicon_special_rwd;
  kv_Ref<kv_CoreControl> m_noSpecial;
  int m_specialCategory = 0, m_specialCid = 0;  // what a tap opens
};
