/*
 * Interprets the rows of guide steps. A step can open in two ways: CheckInformationOpen matches an
 * event that has just been reported, and CheckInformationOpen_ByDetecting looks at how things
 * stand when the guide begins. Other functions read the command records of a step through one
 * common switch. The interval checks poll for what no event tells and raise events of the
 * information model, which come back through the first way.
 */
#include "game/story/guides/information_helper.h"

#include <algorithm>

#include "base/align_type.h"
#include "base/events/event_schedule.h"
#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "data/tables/client/guide_tables.h"
#include "engine/core_engine.h"
#include "game/places/step_core_running.h"
#include "game/story/guides/information_cmd.h"
#include "game/story/information_manager.h"
#include "player/items/item_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"
#include "world/entities/entity_helper.h"

using Step = kv_InformationOpenSituationType;
using Situation = InformationOpenSituationType;
using Place = InformationGroupOpenPlaceType;

namespace {

constexpr double LOOK_INTERVAL = 0.2;

// A cell counts as blank when it is empty or holds exactly "None".
bool isGiven(std::string_view value) { return !value.empty() && value != "None"; }

// --- What is so now ---

bool isIn(int place) { return kv_InformationManager::RunningPlace() == place; }

// Without a mission name any running mission will do.
bool isInMission(const Step& step) {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  return isIn(Place::Mission_Start) && place &&
         (!isGiven(step.m_Open_Value1) || MissionCID::names().name(place->DoingMissionCID()) == step.m_Open_Value1);
}

// Unlike isInMission, this insists on a mission name. The call to isInMission has to come before
// the sector is read, because it is what proves that running() is not null.
bool isInSector(const Step& step) {
  return isGiven(step.m_Open_Value1) && isInMission(step) &&
         (!isGiven(step.m_Open_Value2) ||
          Step_CoreRunning::running()->DoingSectorIndex() == kv_LeadingInt(step.m_Open_Value2));
}

// One matching status is enough.
bool hasQuest(const Step& step, std::initializer_list<int> statuses) {
  const int quest = QuestCID::names().value(step.m_Open_Value1);
  return std::ranges::any_of(statuses,
                             [&](int status) { return kv_UserDB::QuestManager().VerifyingQuestStatus(quest, status); });
}

// After a new login only the guides are known to be complete, not their steps.
bool isInformationComplete(const Step& step) {
  const int id = InformationCID::names().value(step.m_Open_Value1);
  const auto* const row = kv_DataFactory::Information().Get(id);
  const kv_InformationModel& model = kv_UserDB::InformationModel();
  // The step's own state serves within a session, and the state of its group serves after a login.
  // An id without a row is never complete.
  return row && (model.CheckInformationState(id, kv_EInformationState::E_COMPLETE) ||
                 model.CheckGroupState(row->m_cidGroup, kv_EInformationGroupState::E_COMPLETE));
}

bool hasItem(const Step& step) {
  return isGiven(step.m_Open_Value1) &&
         kv_UserDB::ItemModel().GetWarehouseItem(ItemCID::names().value(step.m_Open_Value1));
}

// The trigger was raised before the steps were listened for, so it is looked up among the
// qualifications of the running group. A step that names no trigger accepts any qualification of
// the Trigger type.
bool hasGuideBegunBy(const Step& step) {
  const auto* const group = kv_DataFactory::InformationGroup().Get(kv_InformationManager::RunningInfoGroup());
  return group && std::ranges::any_of(group->m_vecOpenQualification, [&](const auto& qualification) {
           return qualification.m_eOpenType == InformationGroupOpenType::Trigger &&
                  (!isGiven(step.m_Open_Value1) || qualification.m_OpenValue == step.m_Open_Value1);
         });
}

// The count is raised to at least 1, so a step asking for 0 does not open while there is no chain
// at all.
bool hasChain(const std::string& count) {
  return kv_UserDB::MissionModel().GetSkillConnectCount() >= std::max(kv_LeadingInt(count), 1);
}

// Whoever of that name is within the distance of the player, or 0.
std::uint32_t findNear(const std::string& target, const std::string& distance) {
  kv_CoreEntity* const player = kv_RunningScene() ? kv_RunningScene()->Player() : nullptr;
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  std::uint32_t found = 0;
  // A blank target has to stop here: nameOf gives an empty name for everybody but monsters and
  // NPCs, and an empty target would match them.
  if (!player || !entities || !isGiven(target)) return found;
  // Negative distances become 0 before the cast. Otherwise -1 would turn into 4294967295 and reach
  // everyone.
  const auto reach = std::uint32_t(std::max(kv_LeadingInt(distance), 0));
  entities->ForEach_All([&](kv_IEntity& entity) {
    if (qd_InformationHelper::nameOf(entity) == target && qd_EntityHelper::IsInDistWithEntity(*player, entity, reach))
      found = entity.ID();
    // False as soon as somebody is found, since one match is enough.
    return found == 0;
  });
  return found;
}

// --- The records of the commands ---

template <class Use>
auto withSettings(const Step& step, int eCmdType, Use use) {
  using Type = kv_EInformationCmdType;
  // The records have different types, so `use` must be a generic callable that returns the same
  // type for each of them. A new command type needs a case here as well as a maker.
  switch (eCmdType) {
    case Type::SPOTLIGHT_OBJECT:
      return use(step.m_SpotlightObject);
    case Type::INFO_LAYOUT:
      return use(step.m_Layout);
    case Type::ARROW:
      return use(step.m_Arrow);
    case Type::PAUSE_SWITCH:
      return use(step.m_PauseSwitch);
    case Type::SCREEN_BLACK_SWITCH:
      return use(step.m_ScreenBlackSwitch);
    case Type::MOVIE:
      return use(step.m_PlayMovie);
    case Type::SCROLL_MOVE:
      return use(step.m_ScrollMove);
    case Type::DISABLED_UI:
      return use(step.m_DisabledUI);
    default:
      // An unknown type yields an empty result: false for IsValidCmd, zeros for GetCmdOrder.
      return decltype(use(step.m_Layout)){};
  }
}

}  // namespace

namespace qd_InformationHelper {

// Only steps that wait for this type of event go further. Most types then compare the name, while
// Combo, Enter and Warehouse look at the present state.
bool CheckInformationOpen(const Step& step, int eType, std::string_view name, int sector) {
  if (step.m_eOpen_Type != eType) return false;
  switch (eType) {
    // The event carries no count, and the check of another step may have raised it. With steps for
    // 5 and 10 hits, the event at 5 reaches both, and only the first opens.
    case Situation::Combo:
      return hasChain(step.m_Open_Value1);
    case Situation::Enter:
      return findNear(step.m_Open_Value1, step.m_Open_Value2) != 0;
    // With no item named, any change of the warehouse opens the step.
    case Situation::Warehouse:
      return !isGiven(step.m_Open_Value1) || hasItem(step);
    // A wrong sector rejects the step at once; a right one still leaves the mission name to be
    // compared below.
    case Situation::Teleport:
      if (isGiven(step.m_Open_Value2) && kv_LeadingInt(step.m_Open_Value2) != sector) return false;
      break;
    default:
      break;
  }
  return !isGiven(step.m_Open_Value1) || step.m_Open_Value1 == name;
}

// Types that are a moment and not a lasting state, such as Button, Death or Combat, fall to the
// default and have to wait for their event.
bool CheckInformationOpen_ByDetecting(const Step& step) {
  switch (step.m_eOpen_Type) {
    case Situation::Hometown:
      return isIn(Place::Hometown_Start);
    case Situation::Metropolis:
      return isIn(Place::MestroPolis_Start);
    case Situation::Mission:
      return isInMission(step);
    case Situation::Teleport:
      return isInSector(step);
    case Situation::ScreenOn:
      return isGiven(step.m_Open_Value1) &&
             kv_InformationManager::IsRunningUI(UIFileCID::names().value(step.m_Open_Value1));
    // An ongoing quest counts as well, because it was opened before the guide began.
    case Situation::QuestOpen:
      return hasQuest(step, {QuestStatusType::Open, QuestStatusType::Ongoing});
    case Situation::QuestDone:
      return hasQuest(step, {QuestStatusType::Complete});
    case Situation::Information:
      return isInformationComplete(step);
    // Here an item must be named, unlike in the event check: nothing has just changed, so a blank
    // value would prove nothing.
    case Situation::Warehouse:
      return hasItem(step);
    case Situation::Trigger:
      return hasGuideBegunBy(step);
    default:
      return false;
  }
}

bool CheckInformationClose(const kv_InformationCloseSituationType& step, int eType) {
  return step.m_eClose_Type == eType;
}

std::string_view nameOf(const kv_IEntity& entity) {
  if (entity.EType() == EntityType::MONSTER) return MonsterCID::names().name(entity.CID());
  if (entity.EType() == EntityType::NPC) return NPCCID::names().name(entity.CID());
  return {};
}

// --- Commands ---

bool IsValidCmd(const Step& step, int eCmdType) {
  // The first three branches are chosen by record type at compile time. The later ones test
  // eCmdType at run time, so every remaining record type must have both m_Value01 and m_Value02 to
  // compile.
  return withSettings(step, eCmdType, [&](const auto& settings) {
    using Settings = std::remove_cvref_t<decltype(settings)>;
    if constexpr (std::is_same_v<Settings, kv_InformationLayoutType>) return settings.m_eLayoutType > 0;
    else if constexpr (std::is_same_v<Settings, kv_InformationArrowType>) return settings.m_eArrowType > 0;
    else if constexpr (std::is_same_v<Settings, kv_InformationScreenBlackSwitchType>) return true;
    else if (eCmdType == kv_EInformationCmdType::PAUSE_SWITCH) return true;
    else if (eCmdType == kv_EInformationCmdType::SCROLL_MOVE)
      return isGiven(settings.m_Value01) && isGiven(settings.m_Value02);
    else return isGiven(settings.m_Value01);
  });
}

CmdOrder GetCmdOrder(const Step& step, int eCmdType) {
  return withSettings(step, eCmdType, [](const auto& settings) {
    return CmdOrder{settings.m_eActivate, settings.m_nPriority};
  });
}

// --- Places in the view ---

int ConvInformationHAlign(int alignment) {
  using Align = InformationHAlignmentType;
  // Any value other than Center and Right becomes LEFT.
  return alignment == Align::Center  ? kv_EAlignType::CENTER
         : alignment == Align::Right ? kv_EAlignType::RIGHT
                                     : kv_EAlignType::LEFT;
}

int ConvInformationVAlign(int alignment) {
  using Align = InformationVAlignmentType;
  return alignment == Align::Middle   ? kv_EAlignType::MIDDLE
         : alignment == Align::Bottom ? kv_EAlignType::BOTTOM
                                      : kv_EAlignType::TOP;
}

// --- What nobody reports ---

kv_Ref<kv_EventSchedule> IntervalCheck_EnterTarget(const std::string& target, const std::string& distance) {
  if (!isGiven(target)) return nullptr;
  // The strings are captured by value, because the check goes on after this call has returned.
  // Whoever receives the schedule has to remove it.
  return kv_EventScheduleMgr::INST->RegistInterval(LOOK_INTERVAL, [target, distance] {
    if (const std::uint32_t found = findNear(target, distance))
      kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::ENTITY_ENTER, found);
  });
}

kv_Ref<kv_EventSchedule> IntervalCheck_ComboCount(const std::string& count) {
  return kv_EventScheduleMgr::INST->RegistInterval(LOOK_INTERVAL, [count] {
    if (hasChain(count)) kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::COMBO_COUNT);
  });
}

}  // namespace qd_InformationHelper
