/*
 * Records a state for each guide group and each step, and finds the groups whose qualifications
 * the player already meets. The server's answer must come first: it builds the states from the
 * tables, and until then state checks give false and step updates do nothing. Later updates raise
 * an event when a group or step opens or completes. The search for accomplished groups asks the
 * mission, quest and achievement models and changes no state here.
 */
#include "player/progress/information_model.h"

#include <optional>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/world_types.h"
#include "data/tables/client/guide_tables.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"

using Event = kv_EventType_Information;

namespace {

// An id without an entry matches no state at all, not even E_NONE.
bool hasState(const std::map<int, int>& states, int id, int state) {
  const int* held = kv_ValueAt(states, id);
  return held && *held == state;
}

// Nothing for a qualification of another kind, or one that names no row.
std::optional<bool> decide(const kv_InformationGroupOpenType& qualification) {
  // The qualification holds a name, which is looked up among the ids. A result of 0 counts as not
  // found, and the case then decides nothing.
  const auto idIn = [&](const kv_Names& names) { return names.value(qualification.m_OpenValue, 0); };
  switch (qualification.m_eOpenType) {
    case InformationGroupOpenType::Mission_CID:
    case InformationGroupOpenType::Mission_Clear:
      if (const int id = idIn(MissionCID::names())) return kv_UserDB::MissionModel().IsCompleteMission(id);
      break;
    case InformationGroupOpenType::Quest_CID:
    case InformationGroupOpenType::QuestClear_CID:
      if (const int id = idIn(QuestCID::names()))
        return kv_UserDB::QuestManager().VerifyingQuestStatus(id, QuestStatusType::Complete);
      break;
    case InformationGroupOpenType::Achievement_CID:
    case InformationGroupOpenType::AchievementClear_CID:
      if (const int id = idIn(AchievementCID::names()))
        return kv_UserDB::AchievementManager().IsCompleteAchievement(id);
      break;
    default:
      break;
  }
  return std::nullopt;
}

// One unmet qualification refuses the group, and those that cannot be decided are passed over. At
// least one must be met: met and undecided give true, undecided alone gives false, and so does an
// empty list.
bool isAccomplished(const kv_InformationGroupInfoType& group) {
  bool anyMet = false;
  for (const kv_InformationGroupOpenType& qualification : group.m_vecOpenQualification) {
    const std::optional<bool> met = decide(qualification);
    if (met && !*met) return false;
    // A false value has already returned above, so having a value here means that it was met.
    anyMet |= met.has_value();
  }
  return anyMet;
}

}  // namespace

void kv_InformationModel::dispose() {
  m_groupStates.clear();
  m_stepStates.clear();
  m_stepsByGroup.clear();
  kv_DataModelBase::dispose();
}

void kv_InformationModel::RecvInitInformationGroup(const CPacket_INFORMATION_INFO_RES& answer) {
  // Both resets come before the loop, since they would wipe the complete states that it sets.
  InitInformationGroup();
  InitInformation();
  for (const CInformationData& seen : answer.m_InfoDataVec)
    m_groupStates[seen.m_GroupCID] = kv_EInformationGroupState::E_COMPLETE;
  InitFlagOn();
  DispatchEventWith(Event::INIT_INFORMATION_GROUP);
}

void kv_InformationModel::InitInformationGroup() {
  m_groupStates.clear();
  for (const auto& group : kv_DataFactory::InformationGroup())
    m_groupStates[group.m_cidKey] = kv_EInformationGroupState::E_NONE;
}

void kv_InformationModel::InitInformation() {
  m_stepStates.clear();
  m_stepsByGroup.clear();
  for (const auto& step : kv_DataFactory::Information()) {
    // A step whose group is not in the table gets no state, so UpdateInformationState ignores it.
    // The others keep the table's order within their group.
    if (!kv_DataFactory::InformationGroup().has(step.m_cidGroup)) continue;
    m_stepsByGroup[step.m_cidGroup].push_back(step.m_cidKey);
    m_stepStates[step.m_cidKey] = kv_EInformationState::E_NONE;
  }
}

void kv_InformationModel::GetInformationList(int group, std::vector<int>& steps) const {
  // An unknown group leaves the caller's list untouched.
  if (const auto* held = kv_ValueAt(m_stepsByGroup, group)) kv_WriteOverFront(steps, *held);
}

void kv_InformationModel::UpdateInfoGroupState(int group, int next) {
  // The earlier state is not checked, so setting the same state twice raises its event twice.
  m_groupStates[group] = next;
  if (next == kv_EInformationGroupState::E_NONE) ResetInformationState(group);
  if (next == kv_EInformationGroupState::E_OPEN) DispatchEventWith(Event::OPEN_GROUP, group);
  if (next == kv_EInformationGroupState::E_COMPLETE) DispatchEventWith(Event::COMPLETE_GRUOP, group);
}

void kv_InformationModel::ResetInformationState(int group) {
  // The steps go back silently, whatever state they were in.
  if (const auto* steps = kv_ValueAt(m_stepsByGroup, group))
    for (int step : *steps) m_stepStates[step] = kv_EInformationState::E_NONE;
}

void kv_InformationModel::UpdateInformationState(int step, int next, int expected) {
  // The step moves only from the expected state. Going from E_OPEN to E_COMPLETE raises the event
  // once; the same call again finds E_COMPLETE and does nothing.
  if (!CheckInformationState(step, expected)) return;
  m_stepStates[step] = next;
  if (next == kv_EInformationState::E_OPEN) DispatchEventWith(Event::OPEN_INFORMATION, step);
  if (next == kv_EInformationState::E_COMPLETE) DispatchEventWith(Event::COMPLETE_INFORMATION, step);
}

bool kv_InformationModel::CheckGroupState(int group, int state) const { return hasState(m_groupStates, group, state); }

bool kv_InformationModel::CheckInformationState(int step, int state) const {
  return hasState(m_stepStates, step, state);
}

void kv_InformationModel::CheckAccomplishedInformation(std::vector<int>& groups) const {
  // The state is tested first, so the other models are not asked about complete groups. Ids are
  // appended in table order, without a look at what the list already holds.
  for (const auto& group : kv_DataFactory::InformationGroup())
    if (!CheckGroupState(group.m_cidKey, kv_EInformationGroupState::E_COMPLETE) && isAccomplished(group))
      groups.push_back(group.m_cidKey);
}
