#pragma once

#include "ui/screens/layer_ui.h"

class kv_Quest;

// A place in the column of quest icons, with a layer and a document of its own. It is empty or shows one quest.
class QuestIconInfo final {
 public:
  enum State : int { NO_QUEST, ADDED, NEW, DOING, ACCOMPLISHED };

  explicit QuestIconInfo(kv_Ref<kv_CoreLayerUI> layer);

  void Init() { show(NO_QUEST); }  // empties it
  void CheckQuestType_SetChildIcon(const kv_Quest& quest, int state);

  kv_CoreLayerUI& layer() const { return *m_QuestIconSkinLayer; }
  int questCid() const { return m_nQuestCid; }         // 0 for none
  int questState() const { return m_nQuestState; }     // of the last quest, also when that has gone
  bool haveQuest() const { return m_nQuestCid == 0; }  // whether it is *empty*

 private:
  void show(int state);
  void playStateEffect(int key);
  template <class Use>
  void inEachState(std::string_view icon, Use use);

  kv_Ref<kv_CoreLayerUI> m_QuestIconSkinLayer;
  kv_Ref<kv_CoreControl> m_button, m_emptyPicture;
  int m_nQuestCid = 0, m_nQuestState = -1;
  int m_UIDFontEffect = 0;
};
