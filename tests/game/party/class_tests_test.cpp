/*
 * Checks the three tests that decide about a class change: whether the town gives notice, whether
 * the class screen counts the conditions as met, and whether the change itself is allowed. Each
 * case puts a player straight into the client's models, alters the pikewoman's table row if
 * needed, and compares the names of the passed tests as one text. A second test follows the
 * history of former classes through two updates.
 */
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "game/party/classes/class_change_helper.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "protocol/messages/login_messages.h"
#include "support/changed_row.h"
#include "support/sample_items.h"
#include "support/stages/player_stage.h"

namespace {

using namespace UserClassChangeHelper;
using Row = kv_PCClassChangeInfoType;
using Active = PCClassActiveQualificationType;

int classNamed(const char* name) { return ClassCID::names().value(name); }

// Like the veteran: a swordsman of class level 3, formerly a ruffian, who has cleared the first mission.
struct Player {
  // These defaults meet every condition of the sample row, so a case names just what it changes.
  int level = 5;
  const char* now = "swordsman";
  int classLevel = 3;
  // The present class is listed here too, with its level. Some cases empty the list to show which
  // test relies on it.
  kv_List<CClassData> former{{classNamed("ruffian"), 2, 0}, {classNamed("swordsman"), 3, 0}};
  bool hasCleared = true, hasCompleted = false;
};

struct ClassTests : testing::Test {
  // Replaces everything the tests look at. The models outlive a case, so missions and quests are
  // cleared before new ones are entered; otherwise a success from an earlier case would count in
  // the next.
  void become(const Player& player) {
    CLoginUserData user;
    user.m_UserBasicInfo.m_sLevel = player.level;
    user.m_UserBasicInfo.m_nClass = classNamed(player.now);
    user.m_UserBasicInfo.m_sClassLevel = player.classLevel;
    kv_UserDB::UserStatusModel().InitUserData(user);
    kv_UserDB::UserStatusModel().setFormerClasses(player.former);
    kv_UserDB::MissionModel().ClearAll();
    if (player.hasCleared) kv_UserDB::MissionModel().RecvMissionSuccess(MissionCID::names().value("forest_01"));
    CPacket_QUEST_INFO_RES quests;
    if (player.hasCompleted) quests.m_QuestDataVec = {{QuestCID::names().value(QUEST), QuestStatusType::Complete}};
    kv_UserDB::QuestManager().ClearAll();
    kv_UserDB::QuestManager().RecvInitQuestData(quests);
  }

  static constexpr const char* QUEST = "Shadow_System_T00_M01";
  PlayerStage stage;
};

// Which tests are passed for the pikewoman: of the notice, the class screen and the change. The sample asks for level
// 5, a swordsman of class level 3 and the first mission.
TEST_F(ClassTests, TheThreeDifferOnPurpose) {
  ASSERT_TRUE(stage.logIn());
  // Puts the quest first and the mission second; the order matters to the class screen, which
  // passes here with neither done.
  const auto quest = [](Row& row) {
    row.m_vecActive_Qualification = {{Active::Quest, QUEST}, {Active::Mission, "forest_01"}};
  };
  // The entry with item 0 holds nobody up. The player owns 12 fangs: asking for 12 passes the
  // change, asking for 13 stops it, while notice and screen ignore the items.
  const auto fangs = [](int count) {
    return [count](Row& row) { row.m_vecConsume_Item = {{0, 5}, {itemNamed("wolf_fang"), count}}; };
  };
  // At level 4 the screen still passes, as it does not look at the player's level. A present
  // ruffian passes it through "swordsman 3" in his history and fails once that is empty, while the
  // change passes both times. An unknown mission stops notice and screen but not the change.
  const struct {
    const char* what;
    Player player;
    std::function<void(Row&)> change;
    const char* passed;
  } cases[] = {
      {"all is met", {}, {}, "notice screen change "},
      {"the player's level", {.level = 4}, {}, "screen "},
      {"the class level", {.classLevel = 2, .former = {}}, {}, ""},
      {"another class now", {.now = "ruffian"}, {}, "screen change "},
      {"never that class", {.now = "ruffian", .former = {}}, {}, "change "},
      {"a history without the present class", {.former = {}}, {}, "screen change "},
      {"the mission", {.hasCleared = false}, {}, ""},
      {"a mission that nobody knows",
       {},
       [](Row& row) {
         row.m_vecActive_Qualification = {{Active::Mission, "nowhere"}};
       },
       "change "},
      {"a quest before the mission", {.hasCleared = false}, quest, "screen "},
      {"that quest completed", {.hasCompleted = true}, quest, "notice screen change "},
      {"enough items", {}, fangs(12), "notice screen change "},
      {"too few items", {}, fangs(13), "notice screen "},
      {"nothing asked",
       {.level = 1, .classLevel = 1, .former = {}, .hasCleared = false},
       [](Row& row) { row = {}; },
       "notice screen change "},
  };
  for (const auto& [what, player, change, passed] : cases) {
    become(player);
    ChangedRow<Row> row(kv_DataFactory::PCClassChangeInfo().Get(classNamed("pikewoman")));
    // Most cases leave the function empty, and calling an empty std::function throws.
    if (change) change(*row.operator->());
    const Row* const asked = row.operator->();
    // Each name ends with a space, so the expected texts do too.
    EXPECT_EQ(std::string(isCanUserClassChange(asked) ? "notice " : "") + (IsCompleteActive(asked) ? "screen " : "") +
                  (isCanClassJobChange(asked) ? "change " : ""),
              passed)
        << what;
  }
  EXPECT_FALSE(isCanUserClassChange(nullptr) || IsCompleteActive(nullptr) || isCanClassJobChange(nullptr));
}

TEST_F(ClassTests, TheHistoryKeepsTheLevelOfTheClassThatIsLeft) {
  // The history still says swordsman 3 while the player has reached 4. The update must correct
  // that entry in place and add no second one.
  become({.classLevel = 4});
  UpdateClassPrevInfoData();
  // Hands on the history from the first update, because become() would otherwise replace it with
  // the default. The witch is new to it and goes to the end.
  become({.now = "witch", .classLevel = 2, .former = kv_UserDB::UserStatusModel().formerClasses()});
  UpdateClassPrevInfoData();
  std::string history;
  for (const CClassData& each : kv_UserDB::UserStatusModel().formerClasses())
    history += std::string(ClassCID::names().name(each.m_ClassCID)) + ' ' + std::to_string(each.m_sClassLevel) + ' ';
  EXPECT_EQ(history, "ruffian 2 swordsman 4 witch 2 ");
}

}  // namespace
