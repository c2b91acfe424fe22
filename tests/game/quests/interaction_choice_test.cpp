/*
 * Pins down which of a villager's conversations the interaction manager offers, and in what order.
 * The fixture hands up to four rows of the interaction table to maud, gives the manager a list of
 * finished talks, and reads its choice back as a letter. A tap moves the choice on, so a string of
 * letters shows the order. The manager is a singleton, so each set-up resets it and fills the rows
 * before the list arrives.
 */
#include "data/tables/characters/npc_tables.h"
#include "game/quests/interaction_manager.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/town/hometown_model.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "rules/missions/mission_helper.h"
#include "rules/sample_rules.h"

namespace {

using Open = InteractionOpenType;
using Close = InteractionCloseType;

// Four conversations, a to d, which all are Maud's.
struct InteractionChoice : SampleRules {
  // Left at its defaults, a talk has rank 1, opens at level 1 and has no closing condition set, so
  // {} in the cases stands for one that can be had at once.
  struct Talk {
    int rank = 1;
    kv_List<kv_InteractionOpenType, 4> opens = {{Open::Level, "1"}};
    kv_InteractionCloseType closes = {};
  };

  InteractionChoice() {
    changePlayer();
    kv_UserDB::HometownModel().AddNpcData({1, id<NPCCID>("maud")});
    // forest_01 is the one mission cleared here. bog_01 stays uncleared, and the closing
    // conditions below are built on that difference.
    kv_UserDB::MissionModel().RecvMissionSuccess(id<MissionCID>("forest_01"));
  }
  ~InteractionChoice() override { InteractionMgr::reset(); }

  static InteractionMgr& manager() { return InteractionMgr::INST(); }
  static kv_NPCInteractionInfoType& at(int cid) {
    return const_cast<kv_NPCInteractionInfoType&>(*kv_DataFactory::NpcInterractiveInfo().Get(cid));
  }
  // 'a' is the first key of the table and 'd' the fourth, so the table needs four rows or more.
  static int talk(char letter) { return kv_DataFactory::NpcInterractiveInfo().Keys()[std::size_t(letter - 'a')]; }

  static void begin(const std::vector<Talk>& talks, std::string_view finished = "") {
    InteractionMgr::reset();
    // Rows keep what an earlier begin wrote, so each one loses its owner first. With two talks, c
    // and d then belong to nobody.
    for (const int cid : kv_DataFactory::NpcInterractiveInfo().Keys()) at(cid).m_cidNPC = 0;
    for (char letter = 'a'; const Talk& each : talks) {
      auto& row = at(talk(letter++));
      row.m_cidNPC = id<NPCCID>("maud"), row.m_nInitiative_Rank = each.rank;
      row.m_vecQualification = each.opens, row.m_CloseType = each.closes;
    }
    visit(finished);
  }
  static void visit(std::string_view finished) {
    std::vector<CNPCInteractionData> list;
    for (const char letter : finished) list.push_back({talk(letter)});
    manager().SetInteractionInfo(list);
  }
  static char offered() {
    for (char letter = 'a'; letter <= 'd'; ++letter)
      if (manager().offeredBy(id<NPCCID>("maud")) == talk(letter)) return letter;
    return '-';
  }
  // What she offers, and then what she says to each of five taps.
  static std::string taps() {
    // The first letter is read before any tap, so five taps give six letters: two equal talks come
    // out as ababab.
    std::string all(1, offered());
    for (int tap = 0; tap < 5; ++tap) manager().BindSpecificNpcInteraction(id<NPCCID>("maud")), all += offered();
    return all;
  }
};

TEST_F(InteractionChoice, GoesByRankAndThenInTurns) {
  const kv_List<kv_InteractionOpenType, 4> never = {{Open::Level, "99"}}, nothing = {{Open::NIL, ""}};
  // The level holds but brook_1 is not completed, which shows that one true condition is not
  // enough.
  const kv_List<kv_InteractionOpenType, 4> halfTrue = {{Open::Level, "1"}, {Open::Quest, "brook_1"}};
  const kv_InteractionCloseType done = {Close::MissionClear, "forest_01"}, open = {Close::MissionClear, "bog_01"};
  // Ranks 1, 5, 5, 2 give bcdabc: b and c share the highest rank and b has the lower key, then
  // come d and a, and the round starts again at b.
  const struct {
    const char* what;
    std::vector<Talk> talks;
    const char *finished, *taps;
  } cases[] = {
      {"nothing to say", {}, "", "------"},
      {"one", {{}}, "", "aaaaaa"},
      {"two in turns", {{}, {}}, "", "ababab"},
      {"the higher rank first, then the lower key", {{1}, {5}, {5}, {2}}, "", "bcdabc"},
      {"one that is not open yet is passed over", {{}, {.opens = never}, {}}, "", "acacac"},
      {"none is open", {{.opens = never}, {.opens = never}}, "", "------"},
      {"without a qualification it never opens", {{.opens = {}}, {.opens = nothing}, {}}, "", "cccccc"},
      {"all qualifications count", {{.opens = halfTrue}, {}}, "", "bbbbbb"},
      {"closed", {{.closes = done}, {.closes = open}, {}}, "", "bcbcbc"},
      {"had before", {{}, {}, {}}, "b", "acacac"},
      {"all had", {{}, {}}, "ab", "------"},
  };
  for (const auto& test : cases) {
    begin(test.talks, test.finished);
    EXPECT_EQ(taps(), test.taps) << test.what;
  }
}

TEST_F(InteractionChoice, AsksForEachKindOfProgress) {
  CPacket_QUEST_INFO_RES quests;
  quests.m_QuestDataVec = {{id<QuestCID>("brook_1"), QuestStatusType::Complete},
                           {id<QuestCID>("brook_2"), QuestStatusType::Ongoing}};
  kv_UserDB::QuestManager().RecvInitQuestData(quests);
  kv_UserDB::HometownModel().UpdateHometownExp(2, 0);
  const int oak = id<BuildingLevelCID>("old_oak_1");
  kv_UserDB::HometownModel().AddBuildingData({.m_PropUID = 5, .m_BuildingLevelCID = oak});
  kv_UserDB::AchievementManager().AddToComplete({.m_AchievementCID = id<AchievementCID>("first_steps")});
  // The expectations put the player at level 8 and the town at level 2, so each number is tried at
  // its limit and one above. A quest has to be completed; being under way is not enough.
  const struct {
    Open type;
    std::string target;
    bool opens;
  } cases[] = {
      {Open::Interaction, std::string(NpcInterractionCID::names().name(talk('d'))), true},
      {Open::Interaction, std::string(NpcInterractionCID::names().name(talk('c'))), false},
      {Open::Quest, "brook_1", true},
      {Open::Quest, "brook_2", false},
      {Open::Quest, "no_such_quest", false},
      {Open::Level, "8", true},
      {Open::Level, "9", false},
      {Open::Level, "no number", true},
      {Open::HometownLevel, "2", true},
      {Open::HometownLevel, "3", false},
      {Open::Building, std::to_string(oak), true},
      {Open::Building, std::to_string(oak + 1), false},
      {Open::Item, "fat_worm", false},
      {Open::Mission, "forest_01", true},
      {Open::Mission, "bog_01", false},
      {Open::Achievement, "first_steps", true},
      {Open::Achievement, "wolf_friend", false},
      {Open(1), "8", false},
  };
  for (const auto& test : cases) {
    // A single talk has the condition, so the answer is a or a dash. d is listed as finished for
    // the row that asks for a finished conversation.
    begin({{.opens = {{test.type, test.target}}}}, "d");
    EXPECT_EQ(offered() == 'a', test.opens) << test.type << " " << test.target;
  }
}

// Each visit brings the whole list again.
TEST_F(InteractionChoice, TheListOfASecondVisitCountsAlone) {
  begin({{}, {}, {}});
  visit(""), visit("");
  manager().SetCompleteInteractionInfo(talk('b'));
  EXPECT_EQ(taps(), "acacac") << "no second copy is left of what she has said";
  // This list names a alone, so b, marked as finished by hand above, counts as unfinished again.
  visit("a");
  EXPECT_EQ(offered(), 'c');
  EXPECT_TRUE(manager().IsCompleteInteraction(talk('a')));
  EXPECT_FALSE(manager().IsCompleteInteraction(talk('b'))) << "the server has not heard of it";
  visit("abc");
  EXPECT_EQ(offered(), '-');
  EXPECT_EQ(manager().GetCurNpcInteractionInfo(id<NPCCID>("maud")), InteractionMgr::NONE);
}

TEST_F(InteractionChoice, WhatIsNewIsOfferedOnceTheGameHasItAndWhatIsOverIsNot) {
  begin({{.closes = {Close::MissionClear, "bog_01"}}, {.opens = {{Open::HometownLevel, "2"}}}});
  EXPECT_EQ(offered(), 'a');
  kv_UserDB::MissionModel().RecvMissionSuccess(id<MissionCID>("bog_01"));
  // bog_01 is cleared now, which closes a, yet an update with MAX leaves the offer as it was. The
  // change shows after BUILD_COMPLETE, so the offer is a stored choice and not worked out on each
  // question.
  manager().UpdateInteraction(EInteractionUpdateType::MAX);
  EXPECT_EQ(offered(), 'a');
  manager().UpdateInteraction(EInteractionUpdateType::BUILD_COMPLETE);
  EXPECT_EQ(offered(), '-');
  kv_UserDB::HometownModel().UpdateHometownExp(2, 0);
  manager().UpdateInteraction(EInteractionUpdateType::HOMETOWNRANK);
  EXPECT_EQ(offered(), 'b');
}

}  // namespace
