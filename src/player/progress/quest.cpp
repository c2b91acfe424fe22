/*
 * Keeps one quest's status and its progress for each purpose. Init builds the actions from the
 * table row with counts of 0, and UpdateQuestAction overwrites a count. The accomplished flag
 * doesn't follow a new count until CheckAccomplishedQuest runs again.
 */
#include "player/progress/quest.h"

#include <algorithm>

#include "base/lists/lookup.h"
#include "data/enums/world_types.h"
#include "data/tables/world/quest_tables.h"

void kv_Quest::Init(int quest, int status, const kv_QuestInfoType& row) {
  m_quest = quest;
  m_status = status;
  m_row = &row;
  IsClicked = m_isAccomplished = false;
  m_actions.clear();
  for (const kv_PurposeType& purpose : row.m_vecPurpose)
    AddAction(purpose.m_nPurpose_Index, purpose.m_ePurpose_Action, 0, purpose.m_nPurpose_Number);
}

void kv_Quest::dispose() {
  m_row = nullptr;
  m_actions.clear();
  m_isAccomplished = false;
  kv_IBase::dispose();
}

bool kv_Quest::isOffered() const { return m_status == QuestStatusType::Add || m_status == QuestStatusType::Open; }

const kv_QuestAction* kv_Quest::GetAction(int index) const { return kv_ValueAt(m_actions, index); }

bool kv_Quest::AddAction(int index, int actionType, int count, int purposeNumber) {
  if (actionType == QuestActionType::None) return false;
  // The first entry of an index stays: a second one with the same index is dropped and the answer
  // is false.
  return m_actions.try_emplace(index, index, actionType, count, purposeNumber).second;
}

void kv_Quest::UpdateQuestAction(int index, int actionType, int count) {
  kv_QuestAction* action = kv_ValueAt(m_actions, index);
  // A count meant for another action type is ignored.
  if (action && action->ActionType() == actionType) action->AddCount(count);
}

bool kv_Quest::CheckAccomplishedQuest() {
  m_isAccomplished = std::ranges::all_of(m_actions, [](const auto& entry) { return entry.second.IsAccomplished(); });
  return m_isAccomplished && !m_actions.empty();
}
