#pragma once

#include "ui/lists/item_renderer.h"

class kv_Icon;
class kv_ImageLoadable;
class kv_ListControl;
class kv_Quest;
class kv_TextLabel;

// What a quest has paid. Closing it ends the darkness that Step_Hometown_QuestReward has laid on the town.
class QuestReward_UI final : public kv_CoreLayerUI {
 public:
  static constexpr std::size_t MAX_QUEST_REWARD_NUM = 4;

  QuestReward_UI();

  void SetQuestRewardInfo(const kv_Quest* quest, kv_Call<> onOk = nullptr);  // and opens; nothing for none
  int rewardQuestCID = 0;

  void Update(double elapsed) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void showMoney(int amount);
  void take();

  kv_Ref<kv_TextLabel> m_money;
  kv_Ref<kv_ListControl> m_rewards;
  int m_total = 0, m_shown = 0;
  double m_elapsed = 0;  // seconds
  kv_Call<> m_onOk;
};

// A reward beside the money, from QuestRewards::row.
class kv_TileQuestReward final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void setCount(int count);
  void setLv(int level);
  void setName(std::string_view name);

 private:
  void InitializedCall() override;

  kv_Ref<kv_Icon> m_icon;
  kv_Ref<kv_TextLabel> m_count, m_name, m_level;
  kv_Ref<kv_ImageLoadable> m_grade;
};
