/*
 * Decides whether a guide group may start, in two independent questions: whether the player's
 * progress meets all its qualifications, and whether the moment suits it. Both only read the state
 * of the player, the place and the screens, so they can be asked again at any time.
 */
#include "game/story/guides/group_qualification.h"

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"
#include "data/enums/world_types.h"
#include "data/tables/client/guide_tables.h"
#include "game/mail/login_bonus_screen.h"
#include "game/places/step_core_running.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/story/information_manager.h"
#include "player/items/item_model.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using State = kv_EInformationGroupState;
using Type = InformationGroupOpenType;

namespace {

bool isEnough(int owned, const std::string& asked) {
  // Text without a leading number asks for nothing and is met by any amount. With "500", an amount
  // of 499 is too little and 500 is enough.
  return std::isnan(kv_LeadingNumber(asked)) || owned >= kv_LeadingInt(asked);
}

bool isInMission(int mission) {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // The id -1 of an unknown name is ruled out before the comparison, so it cannot match whatever a
  // place without a mission reports.
  return mission > 0 && place && place->DoingMissionCID() == mission;
}

// Names that no table knows are the id -1, which the player can have neither done nor got.
bool holds(const kv_InformationGroupOpenType& qualification, const std::string& trigger) {
  const std::string& value = qualification.m_OpenValue;
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  switch (qualification.m_eOpenType) {
    case Type::Mission_CID:
      return isInMission(MissionCID::names().value(value));
    case Type::Mission_Clear:
      return kv_UserDB::MissionModel().IsCompleteMission(MissionCID::names().value(value));
    case Type::Quest_CID:
      return kv_UserDB::QuestManager().VerifyingQuestStatus(QuestCID::names().value(value), QuestStatusType::Ongoing);
    case Type::QuestClear_CID:
      return kv_UserDB::QuestManager().VerifyingQuestStatus(QuestCID::names().value(value), QuestStatusType::Complete);
    case Type::InformationGroup_CID:
      return kv_UserDB::InformationModel().CheckGroupState(InformationGroupCID::names().value(value),
                                                           State::E_COMPLETE);
    case Type::Item_CID:
      // Having the item is enough; its amount is not looked at.
      return kv_UserDB::ItemModel().GetWarehouseItem(ItemCID::names().value(value)) != nullptr;
    case Type::Achievement_CID:
      // Only achievements in progress count here. One that is complete is looked up in the other
      // list, by the next case.
      return kv_UserDB::AchievementManager().progressingList().contains(AchievementCID::names().value(value));
    case Type::AchievementClear_CID:
      return kv_UserDB::AchievementManager().completeList().contains(AchievementCID::names().value(value));
    case Type::Trigger:
      // A call without a trigger never meets this, whatever the table asks for.
      return !trigger.empty() && trigger == value;
    case Type::Level:
      // Does not go through isEnough, so the exemption for text without a number is not applied
      // here.
      return status.Level() >= kv_ToInt(kv_TextNumber(value));
    case Type::Cash:
      return isEnough(status.Cash(), value);
    case Type::Brem:
      return isEnough(status.Brem(), value);
    case Type::FriendPoint:
      return isEnough(status.FriendPoint(), value);
    default:
      // A type that is not listed above does not hold the group back.
      return true;
  }
}

}  // namespace

// All qualifications have to hold together, and a group without any passes. The group that is
// running and those that are complete are turned down first, so none starts twice.
bool CheckOpenQualificationForGroup(const kv_InformationGroupInfoType& group, const std::string& trigger) {
  return group.m_cidKey != kv_InformationManager::RunningInfoGroup() &&
         !kv_UserDB::InformationModel().CheckGroupState(group.m_cidKey, State::E_COMPLETE) &&
         std::ranges::all_of(group.m_vecOpenQualification, [&](const auto& one) { return holds(one, trigger); });
}

bool isTownFree(const kv_InformationGroupInfoType& group) {
  // Comes before the question of the opening place, so in the home town it holds back every group,
  // not just those that start there.
  if (EtcHelper::RecvDailyFirst() && GamePlace::here() == GamePlace::HOME_TOWN) return false;
  if (group.m_OpenPlace.m_eOpenPlaceType != InformationGroupOpenPlaceType::Hometown_Start) return true;
  // A start in the home town waits until nothing is reserved for the entry, no web view is open
  // and no answer is wanted with regard to the group's own screen.
  return !Step_CoreRunning::IsHasReserveOnEntered() && !WebViewHelper::IsOpenWebView() &&
         !kv_UIMgr::INST->isAnswerWanted(kv_UIMgr::INST->ckey_find(group.m_OpenPlace.m_cidOpenPlaceUI));
}
