#pragma once

#include <map>

#include "base/events/pending_request.h"

struct kv_QuestInfoType;

// How far the player is with one purpose of a quest.
class kv_QuestAction {
 public:
  kv_QuestAction(int index, int actionType, int count, int purposeNumber)
      : m_index(index), m_actionType(actionType), m_count(count), m_purposeNumber(purposeNumber) {}

  int index() const { return m_index; }
  int ActionType() const { return m_actionType; }  // QuestActionType
  int Count() const { return m_count; }
  void AddCount(int total) { m_count = total; }  // the server sends totals
  bool IsAccomplished() const { return m_count >= m_purposeNumber; }

 private:
  int m_index, m_actionType, m_count, m_purposeNumber;
};

// A quest that the player has been given. Whoever keeps one may find it disposed, without its row and actions: the
// server deletes quests, and every load makes them anew.
class kv_Quest final : public kv_IBase {
 public:
  void Init(int quest, int status, const kv_QuestInfoType& row);
  void dispose() override;

  int QuestCID() const { return m_quest; }
  int Status() const { return m_status; }  // QuestStatusType
  bool isOffered() const;                  // Add or Open, as its server calls it
  void ChageQuestStatus(int status) { m_status = status; }
  const kv_QuestInfoType* QuestInfo() const { return m_row; }

  // By the index of the purpose.
  const std::map<int, kv_QuestAction>& Action() const { return m_actions; }
  const kv_QuestAction* GetAction(int index) const;
  bool AddAction(int index, int actionType, int count, int purposeNumber);
  void UpdateQuestAction(int index, int actionType, int count);

  // A quest without actions counts as accomplished after a check, yet the check itself answers false.
  bool CheckAccomplishedQuest();
  bool IsAccomplishedQuest() const { return m_isAccomplished; }  // as of the last check

  bool IsClicked = false;  // its button in the HUD
  kv_PendingRequest payment;

 private:
  const kv_QuestInfoType* m_row = nullptr;
  int m_quest = 0, m_status = 0;
  std::map<int, kv_QuestAction> m_actions;
  bool m_isAccomplished = false;
};
