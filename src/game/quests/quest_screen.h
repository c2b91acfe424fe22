#pragma once

#include "player/progress/quest.h"
#include "ui/screens/layer_ui.h"

class kv_ImageLoadable;
class kv_TextLabel;
struct kv_QuestInfoType;
struct kv_RewardType;

// Tells of one quest, and asks whether to do it. It shows what was so when it was filled.
class Quest_UI final : public kv_CoreLayerUI {
 public:
  static constexpr int NO_QUEST = -1;
  using Choice = kv_Call<kv_Quest&>;  // called when the window has closed

  void SetQuestInfo(kv_Quest& quest, Choice accept, Choice close);  // before it opens
  int curQuestUIQuestCID = NO_QUEST;

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void showNpc(int npcCid);
  void showTitle(int tid);
  void showPurpose(const kv_QuestInfoType& row);
  void showRewards(const kv_QuestInfoType& row);
  void choose(const Choice& choice);

  kv_Ref<kv_Quest> m_$QuestInst;
  Choice mFunc_Evt_OK, mFunc_Evt_Close;

  kv_Ref<kv_CoreControl> m_titleGroup, m_titlePanel;
  kv_Ref<kv_TextLabel> m_title, m_info, m_npcName, m_purpose, m_progress, m_money;
  kv_Ref<kv_ImageLoadable> m_portrait;
  std::string m_strNoneImg;
  std::vector<kv_Ref<kv_CoreControl>> m_listGroupReward;
};
