/*
 * Judges an interaction's table row against the player's progress. isOpen() walks the row's
 * qualifications and asks holds() about each, which reads the player's models; isClosed() looks at
 * the row's single closing condition. Nothing is stored here, so an answer is only as fresh as the
 * models are at the call.
 */
#include "game/quests/interaction_conditions.h"

#include "base/maths/numbers.h"
#include "data/tables/characters/npc_tables.h"
#include "game/quests/interaction_manager.h"
#include "player/items/item_model.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"

namespace {

bool isMissionDone(std::string_view name) {
  return kv_UserDB::MissionModel().IsCompleteMission(MissionCID::names().value(name));
}
bool isAchieved(std::string_view name) {
  return kv_UserDB::AchievementManager().IsCompleteAchievement(AchievementCID::names().value(name));
}
bool isOwned(int item) {
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  return items.GetWarehouseItem(item) || items.GetTempStorageItem(item);
}

bool holds(const kv_InteractionOpenType& qualification) {
  using Type = InteractionOpenType;
  // The target is text whose meaning depends on the kind: a number for the two levels and the
  // building, a name to look up for the others. So the number counts only in those three cases.
  const std::string& target = qualification.m_Target;
  const int number = kv_ToInt(kv_TextNumber(target));
  switch (qualification.m_eType) {
    case Type::Interaction:
      return InteractionMgr::IsCompleteInteraction(NpcInterractionCID::names().value(target));
    case Type::Quest:
      return kv_UserDB::QuestManager().GetCompleteQuestMap().contains(QuestCID::names().value(target));
    case Type::Level:
      return kv_UserDB::UserStatusModel().Level() >= number;
    case Type::HometownLevel:
      return kv_UserDB::HometownModel().Level() >= number;
    case Type::Building:
      return kv_UserDB::HometownModel().GetBuildingData(number) != nullptr;
    case Type::Item:
      return isOwned(ItemCID::names().value(target));
    case Type::Mission:
      return isMissionDone(target);
    default:
      return isAchieved(target);
  }
}

}  // namespace

bool InteractionConditions::isOpen(const kv_NPCInteractionInfoType& row) {
  bool isAsked = false;
  for (const kv_InteractionOpenType& qualification : row.m_vecQualification) {
    const int type = qualification.m_eType;
    // A kind outside the known range is skipped, which also keeps it from reaching the default of
    // holds() and being judged as an achievement. A row with nothing but such kinds stays shut,
    // since isAsked remains false.
    if (type < InteractionOpenType::Interaction || type >= InteractionOpenType::MAX) continue;
    if (!holds(qualification)) return false;
    isAsked = true;
  }
  return isAsked;
}

bool InteractionConditions::isClosed(const kv_NPCInteractionInfoType& row) {
  const kv_InteractionCloseType& end = row.m_CloseType;
  if (end.m_eType == InteractionCloseType::MissionClear) return isMissionDone(end.m_Target);
  // A closing type other than these two never closes the row.
  return end.m_eType == InteractionCloseType::AchievementClear && isAchieved(end.m_Target);
}
