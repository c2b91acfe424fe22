/*
 * Holds the player's quests by id, with a set of ids for each status beside them, and turns server
 * messages into changes of both, then into events. A change of status has to go through
 * UpdateQuestStatus or be followed by ClassifyQuestStatusAll, or the sets and the quests disagree.
 * Statuses are applied before counts in a load, because a count needs a held quest.
 */
#include "player/progress/quest_manager.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"

using Event = kv_EventType_Quest;

namespace {

bool isStatus(int status) { return status >= QuestStatusType::Add && status <= QuestStatusType::Complete; }

// False when the quest's row has no such purpose.
bool applyCount(kv_Quest& quest, const CQuestActionData& record) {
  // The action type comes from the quest's row, as it did in Init, so the two agree. A purpose of
  // type None still answers true, though it has no action to count.
  const auto* purpose =
      kv_FirstWith(quest.QuestInfo()->m_vecPurpose, &kv_PurposeType::m_nPurpose_Index, record.m_sIndex);
  if (purpose) quest.UpdateQuestAction(record.m_sIndex, purpose->m_ePurpose_Action, record.m_sCount);
  return purpose != nullptr;
}

}  // namespace

void kv_QuestManager::dispose() {
  ClearAll();
  m_followUp = nullptr;
  kv_DataModelBase::dispose();
}

void kv_QuestManager::ClearAll() {
  ClearStatusAll();
  // The map is emptied before the first quest is disposed, so nothing that looks a quest up
  // meanwhile can get a disposed one.
  for (const auto& [id, quest] : std::exchange(m_quests, {})) quest->dispose();
}

void kv_QuestManager::RecvInitQuestData(const CPacket_QUEST_INFO_RES& part) {
  InitFlagOn();
  for (const CQuestData& record : part.m_QuestDataVec) AddQuest(record.m_QuestCID, record.m_sStatus);
  // AddQuest lists nothing, so the sets are rebuilt here from all held quests, those of earlier
  // parts included.
  ClassifyQuestStatusAll();
  for (const CQuestActionData& record : part.m_QuestActionDataVec)
    if (kv_Quest* quest = GetQuest(record.m_QuestCID)) applyCount(*quest, record);
  // A load may come in several parts; only the one with nothing remaining announces it.
  if (part.m_sRemainCount == 0) DispatchEventWith(Event::INIT_QUEST);
}

void kv_QuestManager::RecvUpdateQuestStatus(const CPacket_UPDATE_QUEST_STATUS_NOTIFY& notice) {
  std::vector<int> quests;
  for (const CQuestData& record : notice.m_QuestDataVec) {
    quests.push_back(record.m_QuestCID);
    UpdateQuestStatus(record.m_QuestCID, record.m_sStatus);
    DispatchEventWith(Event::OPEN_QUEST, record.m_QuestCID);
  }
  std::exchange(m_followUp, nullptr)();  // which may set the next one
  DispatchEventWith(Event::UPDATE_QUEST_STATUS, std::move(quests));
}

void kv_QuestManager::RecvUpdateQuestAction(const CPacket_UPDATE_QUEST_ACTION_NOTIFY& notice,
                                            std::vector<int>& updated) {
  std::vector<int> quests;
  bool matched = false;
  for (const CQuestActionData& record : notice.m_QuestActionDataVec) {
    kv_Quest* quest = GetQuest(record.m_QuestCID);
    if (!quest) continue;
    // Noted before the purpose is looked up. If quests 7 and 8 have records and only that of 8
    // matches, both ids go out; if neither matches, nothing does. A quest with two records is
    // listed twice.
    quests.push_back(record.m_QuestCID);
    if (!applyCount(*quest, record)) continue;
    matched = true;
    quest->CheckAccomplishedQuest();
  }
  if (!matched) return;
  // This has to come before the dispatch, which moves the ids away.
  kv_WriteOverFront(updated, quests);
  DispatchEventWith(Event::UPDATE_QUEST_ACTION, std::move(quests));
}

void kv_QuestManager::RecvStartQuest(int quest, int errorCode) {
  DispatchEventWith(Event::START_QUEST, quest, errorCode);
}

void kv_QuestManager::RecvCompleteQuest(int quest, int errorCode) {
  kv_Quest* const held = GetQuest(quest);
  // The payment ends with any answer, an error included.
  if (held) held->payment.end();
  // Its server may offer it again before it answers that the last time is done.
  const bool comesAgain = held && held->isOffered() && held->QuestInfo()->m_Quest_Repeat;
  // Complete would overwrite the new offer of a repeatable quest. A quest that isn't held is added
  // as complete, if the table has it.
  if (errorCode == 0 && !comesAgain) UpdateQuestStatus(quest, QuestStatusType::Complete);
  DispatchEventWith(Event::COMPLETE_QUEST, quest, errorCode);
}

void kv_QuestManager::RecvDeleteQuest(const CPacket_UPDATE_QUEST_DELETE_NOTIFY& notice) {
  if (notice.m_bbAll) ClearAll();
  else RemoveQuest(notice.m_QuestCID);
  DispatchEventWith(Event::DELETE_QUEST, notice.m_bbAll, notice.m_QuestCID);
}

kv_Quest* kv_QuestManager::GetQuest(int quest) const {
  const auto* held = kv_ValueAt(m_quests, quest);
  return held ? held->get() : nullptr;
}

const kv_QuestAction* kv_QuestManager::GetAction(int quest, int purposeIndex) const {
  const kv_Quest* held = GetQuest(quest);
  return held ? held->GetAction(purposeIndex) : nullptr;
}

const std::set<int>& kv_QuestManager::GetOpenQuestMap() const { return m_byStatus[QuestStatusType::Open]; }
const std::set<int>& kv_QuestManager::GetStartQuestMap() const { return m_byStatus[QuestStatusType::Ongoing]; }
const std::set<int>& kv_QuestManager::GetCompleteQuestMap() const { return m_byStatus[QuestStatusType::Complete]; }

bool kv_QuestManager::VerifyingQuestStatus(int quest, int status) const {
  return isStatus(status) && m_byStatus[std::size_t(status)].contains(quest);
}

void kv_QuestManager::CheckAccomplishedQuest() {
  std::vector<int> accomplished;
  // Every id in a status set is also in m_quests, so GetQuest can't give null here. Whoever
  // removes a quest has to unlist it too.
  for (int quest : GetStartQuestMap())
    if (GetQuest(quest)->CheckAccomplishedQuest()) accomplished.push_back(quest);
  if (!accomplished.empty()) DispatchEventWith(Event::UPDATE_QUEST_ACTION, std::move(accomplished));
}

bool kv_QuestManager::AddQuest(int quest, int status) {
  if (quest == 0 || status == QuestStatusType::None) return false;
  const auto* row = kv_DataFactory::Quest().Get(quest);
  // A quest that is already held keeps its status and counts.
  if (!row || m_quests.contains(quest)) return false;
  const auto made = kv_Make<kv_Quest>();
  made->Init(quest, status, *row);
  m_quests[quest] = made;
  return true;
}

void kv_QuestManager::RemoveQuest(int quest) {
  unlist(quest);
  // The quest leaves the map before it is disposed; an unknown id does nothing.
  if (const auto held = m_quests.extract(quest)) held.mapped()->dispose();
}

void kv_QuestManager::UpdateQuestStatus(int quest, int status) {
  if (!GetQuest(quest) && !AddQuest(quest, status)) return;
  if (!isStatus(status)) return;
  // Taking the id out of all sets first keeps a quest in one set at most.
  unlist(quest);
  kv_Quest& held = *GetQuest(quest);
  // Statuses compare as numbers. A step back, as from Complete to Add, runs Init, which sets the
  // counts to 0 and clears the click and the accomplishment; the same or a higher status keeps
  // them.
  if (status < held.Status()) held.Init(quest, status, *held.QuestInfo());  // it begins anew
  else held.ChageQuestStatus(status);
  m_byStatus[std::size_t(status)].insert(quest);
}

void kv_QuestManager::ClassifyQuestStatusAll() {
  ClearStatusAll();
  for (const auto& [id, quest] : m_quests)
    if (isStatus(quest->Status())) m_byStatus[std::size_t(quest->Status())].insert(id);
}

void kv_QuestManager::unlist(int quest) {
  for (std::set<int>& quests : m_byStatus) quests.erase(quest);
}
