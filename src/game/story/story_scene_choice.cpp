/*
 * Picks the story scene that fits a place the player has reached. A row of the scene table is
 * chosen when its opening place matches and all its qualifications hold, which are checked against
 * the player's models and the place itself. Nothing is changed or remembered here, so the same
 * state gives the same answer.
 */
#include "game/story/story_scene_choice.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/story_tables.h"
#include "game/places/step_core_running.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "rules/missions/mission_helper.h"

using Place = StorySceneOpenPlaceType;
using Condition = StorySceneOpenType;

static bool isOpen(int screen, const StoryPlace& place) {
  return std::ranges::any_of(place.openScreens, [=](int id) { return id == screen; });
}

// A row of type None is not chosen by place at all, whereas a type without a case here fits
// everywhere.
bool IsValidOpenPlace(const kv_StorySceneOpenPlaceType& wanted, const StoryPlace& place) {
  switch (wanted.m_eType) {
    case Place::None:
      return false;
    case Place::Hometown_Start:
    case Place::Metropolis_Start:
      return place.type == wanted.m_eType;
    case Place::Mission_Start:
    case Place::Mission_Complete:
      // The row names its mission by text, so the place's id is turned into its name to compare.
      return place.type == wanted.m_eType && wanted.m_Target == MissionCID::names().name(place.mission);
    case Place::UI_Start:
      return isOpen(UIFileCID::names().value(wanted.m_Target), place);
    default:
      return true;
  }
}

// Any one of three is enough: the opening condition is met, the place is the start or end of this
// mission, or the running scene is playing it.
static bool isMissionOpen(int mission, const StoryPlace& place) {
  const kv_MissionExInfoType* const row = kv_DataFactory::MissionEx().Get(mission);
  if (row && kv_MissionHelper::CheckMissionOpeningCondition(*row) == kv_S_OK) return true;
  if (place.mission == mission && (place.type == Place::Mission_Start || place.type == Place::Mission_Complete))
    return true;
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  return scene && scene->DoingMissionCID() == mission;
}

bool IsValidOpenQualification(const kv_StorySceneOpenType& wanted, const StoryPlace& place) {
  const auto target = [&](const kv_Names& names) { return names.value(wanted.m_Target); };
  switch (wanted.m_eType) {
    case Condition::Open_Mission_CID:
      return isMissionOpen(target(MissionCID::names()), place);
    case Condition::Clear_Mission_CID: {
      const int mission = target(MissionCID::names());
      // At the mission's own completion the place alone is enough, even if the model does not list
      // it as complete yet.
      return kv_UserDB::MissionModel().IsCompleteMission(mission) ||
             (place.type == Place::Mission_Complete && place.mission == mission);
    }
    case Condition::Repeat_No_Quest_CID:
      return !kv_UserDB::QuestManager().GetCompleteQuestMap().contains(target(QuestCID::names()));
    case Condition::Level:
      // The target is a number as text: "10" holds from level 10 on.
      return kv_UserDB::UserStatusModel().Level() >= kv_ToInt(kv_TextNumber(wanted.m_Target));
    case Condition::Achievement_CID:
      return kv_UserDB::AchievementManager().completeList().contains(target(AchievementCID::names()));
    case Condition::Hometown_NPC_CID:
      return kv_UserDB::HometownModel().GetNpcData(target(NPCCID::names())) != nullptr;
    default:
      return true;
  }
}

// The first fitting row in table order wins, so the order of rows decides between several. A row
// without qualifications needs only its place, and null means that no scene fits.
const kv_StorySceneInfoType* ChooseStoryScene(const StoryPlace& place) {
  for (const kv_StorySceneInfoType& row : kv_DataFactory::StorySceneInfo()) {
    const auto holds = [&](const auto& condition) { return IsValidOpenQualification(condition, place); };
    if (IsValidOpenPlace(row.m_OpenPlace, place) && std::ranges::all_of(row.m_vecQualification, holds)) return &row;
  }
  return nullptr;
}
