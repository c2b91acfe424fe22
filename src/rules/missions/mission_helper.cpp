/*
 * Decides whether missions and spots are open to the player. Each condition, a type with a text or
 * a number, ends in meets, which asks the player's level, quests, cleared missions or
 * interactions. Missions must also lie within their event's time, which GameEventHelper judges.
 * The one thing remembered between calls is wasClearedBefore.
 */
#include "rules/missions/mission_helper.h"

#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "objects/client_state.h"
#include "objects/result.h"
#include "player/flag_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/missions/game_event_helper.h"

namespace kv_MissionHelper {
namespace {

using Condition = MissionConditionType;

// One flag for all missions, so the latest SetPrevClearMission counts. It has to be set before the
// clear is recorded, or a first clear would look like a repeated one.
bool& wasClearedBefore = kv_ClientState<bool>();

int resultOf(bool passes) { return passes ? kv_S_OK : kv_E_FAIL; }

bool isQuestComplete(int cid) { return kv_UserDB::QuestManager().GetCompleteQuestMap().contains(cid); }
bool isMissionCleared(int cid) { return kv_UserDB::MissionModel().IsCompleteMission(cid); }
bool isInteractionComplete(int cid) { return kv_UserDB::QuestManager().finishedInteractions.contains(cid); }

// Level matters only to BaseLv, and name only to the other three types. unknownNamePasses settles
// a name that the table lacks, before any of the player's data is asked.
bool meets(int type, std::string_view name, int level, bool unknownNamePasses) {
  const auto isDone = [&](const kv_Names& names, bool (*test)(int)) {
    const int cid = names.value(name);
    return cid == names.unknown() ? unknownNamePasses : test(cid);
  };
  switch (type) {
    case Condition::BaseLv:
      return kv_UserDB::UserStatusModel().Level() >= level;
    case Condition::QuestProperty:
      return isDone(QuestCID::names(), isQuestComplete);
    case Condition::MissionClearLog:
      return isDone(MissionCID::names(), isMissionCleared);
    case Condition::NPCInteraction:
      return isDone(NpcInterractionCID::names(), isInteractionComplete);
    // Any other type passes, so a condition that asks for nothing blocks nothing.
    default:
      return true;
  }
}

// The play type picks which list of events is searched. Missions that are not bound to events pass
// whatever that list holds.
bool isInEventWindow(const kv_MissionExInfoType& mission) {
  const bool isMulti = mission.m_eMultiPlay == MissionPlayType::Multi;
  return GameEventHelper::Check_MissionExpiredTime(
      isMulti ? GameEventType::MULTI_MISSION : GameEventType::SINGLE_MISSION, mission.m_cidKey);
}

}  // namespace

int GetMissionPlayType(const kv_MissionExInfoType& mission) { return mission.m_eMultiPlay; }

int CheckMissionOpeningCondition(const kv_MissionExInfoType& mission) {
  const kv_MissionOpenConditionType& needs = mission.m_Condition;
  return resultOf(isInEventWindow(mission) &&
                  meetsMissionCondition(needs.m_eOpen_Condition_TypeA, needs.m_Open_Condition_StrA,
                                        needs.m_nOpen_Condition_ValueA) &&
                  meetsMissionCondition(needs.m_eOpen_Condition_TypeB, needs.m_Open_Condition_StrB,
                                        needs.m_nOpen_Condition_ValueB));
}

// The flag overrides the event's time as well as both conditions. CheckMissionEnteringCondition
// does not look at it, so an unlocked mission can still refuse entry.
bool isUnlocked(const kv_MissionExInfoType& mission) {
  return CheckMissionOpeningCondition(mission) == kv_S_OK ||
         kv_UserDB::UserFlagModel().GetFlagValue(kv_EventType_UserFlag::MISSION_UNLOCKALL);
}

// Tests the event's time again, since it may have run out after the mission was shown, but not the
// two opening conditions.
int CheckMissionEnteringCondition(const kv_MissionExInfoType& mission) {
  const kv_MissionOpenConditionType& needs = mission.m_Condition;
  return resultOf(isInEventWindow(mission) &&
                  meetsMissionCondition(needs.m_eEntering_Condition_Type, needs.m_Entering_Condition_Str,
                                        needs.m_nEntering_Condition_Value));
}

// The event spot ignores the conditions in its row and opens when there is any single-mission
// event. The legend spot is judged by its row like the others.
int CheckSpotOpeningCondition(const kv_WorldmapSpotInfoType& spot) {
  if (spot.m_cidKey == kv_WorldmapSpotInfoType::EVENTS) return GameEventHelper::Check_GameEventSpotOpeningCondition();
  return resultOf(meetsSpotCondition(spot.m_eOpenConditionTypeA, spot.m_OpenConditionA) &&
                  meetsSpotCondition(spot.m_eOpenConditionTypeB, spot.m_OpenConditionB));
}

bool meetsMissionCondition(int type, std::string_view name, int value) { return meets(type, name, value, true); }

bool meetsSpotCondition(int type, std::string_view text) {
  // The same text serves as name and as level: "12" with BaseLv asks for level 12, while for a
  // quest or a mission the number goes unread.
  return type == Condition::NPCInteraction || meets(type, text, kv_ToInt(kv_TextNumber(text)), false);
}

void SetPrevClearMission(int missionCid) { wasClearedBefore = isMissionCleared(missionCid); }
bool CheckPrevClearMission() { return wasClearedBefore; }

}  // namespace kv_MissionHelper
