#pragma once

#include <array>
#include <map>
#include <set>
#include <vector>

#include "objects/call.h"
#include "player/model_base.h"
#include "player/progress/quest.h"

struct CPacket_QUEST_INFO_RES;
struct CPacket_UPDATE_QUEST_ACTION_NOTIFY;
struct CPacket_UPDATE_QUEST_DELETE_NOTIFY;
struct CPacket_UPDATE_QUEST_STATUS_NOTIFY;

// All deferred. They carry the ids of quests.
struct kv_EventType_Quest {
  static inline const kv_EventType<> INIT_QUEST{"initquest"};
  static inline const kv_EventType<int> OPEN_QUEST{"openquest"};  // each of a status notice, whatever its status
  // Quest and error code.
  static inline const kv_EventType<int, int> START_QUEST{"startquest"}, COMPLETE_QUEST{"completequest"};
  static inline const kv_EventType<bool, int> DELETE_QUEST{"deletequest"};  // all, or that one
  static inline const kv_EventType<std::vector<int>> UPDATE_QUEST_STATUS{"udate_qstatus"},
      UPDATE_QUEST_ACTION{"updateaction"};
};

// The player's quests by their statuses, which only the server changes. A pointer that it gives holds until it next
// changes; a list row keeps its quest by a kv_Ref.
class kv_QuestManager final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override;  // the follow-up stays

  void RecvInitQuestData(const CPacket_QUEST_INFO_RES& part);  // adds to what is held, and checks no accomplishment
  void RecvUpdateQuestStatus(const CPacket_UPDATE_QUEST_STATUS_NOTIFY& notice);
  // If a record matched a purpose, the quest of each record is written over the front of `updated`.
  void RecvUpdateQuestAction(const CPacket_UPDATE_QUEST_ACTION_NOTIFY& notice, std::vector<int>& updated);
  void RecvStartQuest(int quest, int errorCode);
  void RecvCompleteQuest(int quest, int errorCode);
  void RecvDeleteQuest(const CPacket_UPDATE_QUEST_DELETE_NOTIFY& notice);

  kv_Quest* GetQuest(int quest) const;
  const kv_QuestAction* GetAction(int quest, int purposeIndex) const;
  const std::set<int>& withStatus(int status) const { return m_byStatus.at(std::size_t(status)); }
  const std::set<int>& GetOpenQuestMap() const;
  const std::set<int>& GetStartQuestMap() const;
  const std::set<int>& GetCompleteQuestMap() const;
  bool VerifyingQuestStatus(int quest, int status) const;

  void CheckAccomplishedQuest();  // of all that are started

  // Runs once, in the next status notice: after its changes, and before its events are delivered.
  void SetInteractionNextActionEvent(kv_Call<> followUp = nullptr) { m_followUp = std::move(followUp); }

  std::set<int> finishedInteractions;  // talks in the home town, which may open missions

 private:
  bool AddQuest(int quest, int status);
  void RemoveQuest(int quest);
  void UpdateQuestStatus(int quest, int status);
  void ClassifyQuestStatusAll();
  void ClearStatusAll() { m_byStatus = {}; }
  void unlist(int quest);

  std::map<int, kv_Ref<kv_Quest>> m_quests;
  std::array<std::set<int>, 5> m_byStatus;  // by QuestStatusType; that of None stays empty
  kv_Call<> m_followUp;
};
