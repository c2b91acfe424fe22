/*
 * Checks which story scene opens at a given place, and whether a single opening condition holds
 * for the player. The fixture changes the player first; the tests then add quests and missions
 * through the global kv_UserDB, so an assertion depends on what was reported before it. Scenes are
 * compared by name, while places and conditions go straight to their own checks.
 */
#include "game/story/story_scene_choice.h"

#include "data/enums/screen_ids.h"
#include "data/tables/world/story_tables.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/town/hometown_model.h"
#include "protocol/messages/login_messages.h"
#include "rules/sample_rules.h"

namespace {

using Place = StorySceneOpenPlaceType;
using Condition = StorySceneOpenType;

struct SceneChoice : SampleRules {
  SceneChoice() { changePlayer(); }

  // A null scene becomes "", so an empty name in the table means that nothing opens.
  static std::string chosen(const StoryPlace& place) {
    const kv_StorySceneInfoType* const scene = ChooseStoryScene(place);
    return scene ? std::string(StorySceneCID::names().name(scene->m_cidKey)) : "";
  }
  static void completeQuest(std::string_view name) {
    CPacket_QUEST_INFO_RES quests;
    quests.m_QuestDataVec.push_back({.m_QuestCID = id<QuestCID>(name), .m_sStatus = QuestStatusType::Complete});
    kv_UserDB::QuestManager().RecvInitQuestData(quests);
  }
};

TEST_F(SceneChoice, GoesByThePlace) {
  const int bog = id<MissionCID>("bog_01"), dragon = id<MissionCID>("dragon_01");
  struct Case {
    StoryPlace place;
    const char* scene;
  };
  const Case cases[] = {
      {{Place::None}, ""},
      {{Place::Hometown_Start}, "dry_brook"},
      {{Place::Metropolis_Start}, ""},
      {{Place::Mission_Start, bog}, "at_the_bog"},
      {{Place::Mission_Complete, bog}, ""},
      {{Place::Mission_Start, dragon}, ""},
      {{Place::Mission_Complete, dragon}, "who_drinks"},
      {{Place::None, bog}, ""},
  };
  for (const Case& test : cases) EXPECT_EQ(chosen(test.place), test.scene) << &test - cases;

  // Has to come after the table, which still expects dry_brook at this place.
  completeQuest("arrival");
  EXPECT_EQ(chosen({Place::Hometown_Start}), "");

  // A reference into the loaded table, so the assignments below alter the row itself and not a
  // copy.
  kv_StorySceneOpenPlaceType& place = row(kv_DataFactory::StorySceneInfo(), "dry_brook").m_OpenPlace;
  const StoryPlace atTheMap{Place::None, 0, {UIFileCID::ChannelUI, UIFileCID::Worldmap}};
  // The target is looked up among the open screens, although the place's own type is None.
  // Worldmap is second in that list, so a look at the first screen alone would not do.
  place = {Place::UI_Start, "Worldmap"};
  EXPECT_TRUE(IsValidOpenPlace(place, atTheMap));
  EXPECT_FALSE(IsValidOpenPlace(place, {}));
  place.m_Target = "NoSuchScreen";
  EXPECT_FALSE(IsValidOpenPlace(place, atTheMap));
}

TEST_F(SceneChoice, GoesByEachCondition) {
  kv_UserDB::MissionModel().RecvMissionSuccess(id<MissionCID>("forest_01"));
  completeQuest("brook_1");
  // No success is reported for bog_01, so its conditions fail with the default place and hold with
  // this one.
  const StoryPlace afterTheBog{Place::Mission_Complete, id<MissionCID>("bog_01")};
  struct Case {
    kv_StorySceneOpenType condition;
    bool holds;
    StoryPlace place = {};
  };
  // An unknown type (-1) and an unreadable level ("soon") count as fulfilled, but an unknown
  // mission does not count as cleared. Repeat_No_Quest_CID holds while the quest is not complete:
  // brook_1 fails, and an unknown quest passes.
  const Case cases[] = {
      {{Condition::None}, true},
      {{Condition::Quest_CID, "brook_4"}, true},
      {{-1, "nonsense"}, true},
      {{Condition::Level, "8"}, true},
      {{Condition::Level, "9"}, false},
      {{Condition::Level, "soon"}, true},
      {{Condition::Clear_Mission_CID, "forest_01"}, true},
      {{Condition::Clear_Mission_CID, "bog_01"}, false},
      {{Condition::Clear_Mission_CID, "bog_01"}, true, afterTheBog},
      {{Condition::Clear_Mission_CID, "no_such_mission"}, false},
      {{Condition::Open_Mission_CID, "forest_01"}, true},
      {{Condition::Open_Mission_CID, "dragon_01"}, false},
      {{Condition::Open_Mission_CID, "bog_01"}, true, afterTheBog},
      {{Condition::Repeat_No_Quest_CID, "brook_1"}, false},
      {{Condition::Repeat_No_Quest_CID, "brook_2"}, true},
      {{Condition::Repeat_No_Quest_CID, "no_such_quest"}, true},
      {{Condition::Achievement_CID, "first_steps"}, false},
      {{Condition::Hometown_NPC_CID, "wren"}, false},
  };
  for (const Case& test : cases)
    EXPECT_EQ(IsValidOpenQualification(test.condition, test.place), test.holds) << &test - cases;
}

}  // namespace
