#pragma once

#include <deque>
#include <vector>

#include "ui/screens/layer_ui.h"

class QuestIconInfo;
class kv_Quest;

// The player's quests as a column of buttons: the story's, an NPC's, the day's and two of events. It follows them for
// as long as it is awake, accepts and completes them, and opens their windows. It may sleep while a talk hides it:
//   if (auto* const icons = kv_WakeScreen<QuestIcon_UI>(UIFileCID::QuestIcon)) icons->OpenQuestInfoUI(quest);
class QuestIcon_UI final : public kv_CoreLayerUI {
 public:
  enum : int {
    QUESTICONTYPE_STORY,
    QUESTICONTYPE_NPC,
    QUESTICONTYPE_DAILY,
    QUESTICONTYPE_EVENT,
    QUESTIONCRTPE_EVENT_SECOND,
    QUESTBUTTON_MAX
  };

  // The button that shows the quest of that name, or null.
  static kv_CoreControl* GetQuestIconWith_QuestCID(std::string_view name);

  QuestIcon_UI();
  void dispose() override;

  bool isCheckSameQuestType(int questType) const;  // whether a quest of that QuestType shows
  std::uint32_t OpenQuestInfoUI(int questCid);     // the id of the quest's window, or 0 without one

  void SetQuestInfo(const kv_Quest& quest);  // shows its present state
  void SetInitQuest();
  void InvalidateIconPos();

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  kv_CoreControl* InformationUISearcher(std::string_view questName) const override {
    return GetQuestIconWith_QuestCID(questName);
  }

 private:
  ~QuestIcon_UI() override;
  void InitializedCall() override;
  void DeActivatingCall() override;

  void listen();
  void OnEvent_InitQuest() { SetInitQuest(); }
  void onStarted(int questCid, int errorCode);
  void onStatusChanged(const std::vector<int>& quests);
  void onProgress(const std::vector<int>& quests);
  void onCompleted(int questCid, int errorCode);
  void onDeleted(bool all, int questCid);
  void showNextReward();
  void fillEmptySlots(int preferred = 0);  // with what another has hidden: first what is done, then that quest

  QuestIconInfo* slotFor(const kv_Quest& quest);
  void onClick_QuestIcon(const QuestIconInfo& slot);
  void OnClick_QuestAccept(const kv_Quest& shown);
  void OnClick_Close(const kv_Quest& shown);
  void OnStartQuestMove(const kv_Quest& quest);

  std::vector<QuestIconInfo> m_slots;
  std::deque<int> m_paid;  // whose rewards are still to be shown
};
