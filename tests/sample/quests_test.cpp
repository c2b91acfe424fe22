/*
 * Drives quests, talks and achievements through a client's messages against a sample server, then
 * compares the answers, the order of the traffic and the account that results. The fixture trims
 * one account before its peer logs on, and the helpers send a request and return the error code of
 * its answer. Tests also write to the account directly, to skip steps that they do not examine.
 * The server's log is a transcript that reading empties, so a test reads it once to drop earlier
 * traffic and again to compare.
 */
#include "base/lists/lookup.h"
#include "data/enums/world_types.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_missions.h"

namespace {

QuestCID questNamed(std::string_view name) { return QuestCID::names().value(name); }
AchievementCID achievementNamed(std::string_view name) { return AchievementCID::names().value(name); }

// A veteran, set back to before the first quest.
struct ServedQuests : testing::Test {
  // The account is trimmed before the peer exists, so the logon already meets the earlier state.
  // That is why the peer is an optional: a plain member would be built before this body runs.
  ServedQuests() {
    server.log();
    Account& bob = server.add("bob", "veteran");
    // Goes by the order of the ids: brook_1 and whatever has a higher id are dropped, and quests
    // with lower ids stay.
    std::erase_if(bob.m_vecQuest, [](const auto& quest) { return quest.m_QuestCID >= questNamed("brook_1"); });
    // Leftovers here would spoil the tests: a remembered talk, for one, is refused when it is held
    // again.
    bob.m_vecObjective.clear(), bob.m_vecInteraction.clear(), bob.m_vecResident.clear(),
        bob.m_vecClearedMission.clear();
    me.emplace(server, "bob");
    me->ask<CPacket_QUEST_INFO_RES>(CPacket_QUEST_INFO_REQ{});
    me->ask<CPacket_ACHIEVEMENT_INFO_RES>(CPacket_ACHIEVEMENT_INFO_REQ{});
    server.log();
  }
  Account& account() { return server.account("bob"); }
  // Settles first because some notices, such as UPDATE_QUEST_STATUS_NOTIFY, follow the answer that
  // a helper waits for; a log read at once could lack them.
  std::string sent() { return server.settle(), server.log(); }
  // Reads the server's own account, not what the client was told. Zero means that the account does
  // not hold the quest.
  int statusOf(std::string_view quest) {
    const auto* const held = kv_FirstWith(account().m_vecQuest, &CQuestData::m_QuestCID, questNamed(quest));
    return held ? held->m_sStatus : 0;
  }
  int start(std::string_view quest) {
    return me->ask<CPacket_START_QUEST_RES>(CPacket_START_QUEST_REQ{questNamed(quest)}).m_sErrorCode;
  }
  int finish(std::string_view quest) {
    return me->ask<CPacket_COMPLETE_QUEST_RES>(CPacket_COMPLETE_QUEST_REQ{questNamed(quest)}).m_sErrorCode;
  }
  int talk(std::string_view interaction) {
    return me
        ->ask<CPacket_ADD_NPC_INTERACTION_RES>(
            CPacket_ADD_NPC_INTERACTION_REQ{NpcInterractionCID::names().value(interaction)})
        .m_sErrorCode;
  }
  int claim(std::string_view achievement) {
    return me->ask<CPacket_ACHIEVEMENT_ACHIEVED_RES>(CPacket_ACHIEVEMENT_ACHIEVED_REQ{achievementNamed(achievement)})
        .m_sErrorCode;
  }
  void win(std::string_view name, kv_List<CMissionMonsterData> kills = {}) {
    // Gives each run the same energy, however many runs a test has played before.
    account().m_User.m_StatusInfo.m_sEnergy = 30;
    const MissionCID mission = missionNamed(name);
    me->ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{mission, ""});
    me->ask<CPacket_MISSION_START_RES>(CPacket_MISSION_START_REQ{mission});
    // Drops the traffic of creating and starting, so that the next log begins with the finish
    // request.
    server.settle(), server.log();
    const CPacket_FINISH_MISSION_SINGLE_REQ report{.m_Mission = mission, .m_MonsterListVec = kills};
    EXPECT_EQ(me->ask<CPacket_FINISH_MISSION_SINGLE_RES>(report).m_sErrorCode, 0);
  }

  // Declared before the peer, so that it is destroyed after the peer that refers to it.
  SampleServer server;
  std::optional<Peer> me;
};

TEST_F(ServedQuests, ATalkLeadsToAQuestThatPaysOnceAndOpensTheNext) {
  EXPECT_EQ(statusOf("brook_1"), QuestStatusType::Open);
  EXPECT_EQ(talk("maud_asks"), 0);
  EXPECT_EQ(sent(), "ADD_NPC_INTERACTION_REQ ADD_NPC_INTERACTION_RES UPDATE_QUEST_STATUS_NOTIFY ");
  // Takes the talk's notice out of the queue. Await hands out the oldest message of a type, so the
  // check after the start would otherwise meet this one.
  EXPECT_EQ(me->await<CPacket_UPDATE_QUEST_STATUS_NOTIFY>().m_QuestDataVec[0].m_sStatus, QuestStatusType::Open);

  EXPECT_EQ(start("brook_1"), 0);
  EXPECT_EQ(start("brook_1"), QUEST_CLOSED);
  EXPECT_EQ(finish("brook_1"), QUEST_NOT_DONE);
  EXPECT_EQ(sent(),
            "START_QUEST_REQ START_QUEST_RES UPDATE_QUEST_STATUS_NOTIFY START_QUEST_REQ START_QUEST_RES "
            "COMPLETE_QUEST_REQ COMPLETE_QUEST_RES ");
  EXPECT_EQ(me->await<CPacket_UPDATE_QUEST_STATUS_NOTIFY>().m_QuestDataVec[0].m_sStatus, QuestStatusType::Ongoing);

  win("forest_01");
  EXPECT_EQ(me->await<CPacket_UPDATE_QUEST_ACTION_NOTIFY>().m_QuestActionDataVec[0].m_sCount, 1);
  // Noted after the run, so that nothing the run itself paid is mixed up with the quest's 300.
  const int brem = account().m_User.m_StatusInfo.m_nBrem;
  server.settle(), server.log();
  // Send does not wait, so two requests are under way at once. The finish below takes the older
  // answer, 0, and the refusal of the second stays queued until it is awaited. A reward paid twice
  // would show as 600 instead of 300.
  me->send(CPacket_COMPLETE_QUEST_REQ{questNamed("brook_1")});
  EXPECT_EQ(finish("brook_1"), 0);
  EXPECT_EQ(sent(),
            "COMPLETE_QUEST_REQ UPDATE_STATUS UPDATE_STATUS HOMETOWN_ADD_NPC_NOTIFY COMPLETE_QUEST_RES "
            "UPDATE_QUEST_STATUS_NOTIFY COMPLETE_QUEST_REQ COMPLETE_QUEST_RES ");
  EXPECT_EQ(me->await<CPacket_COMPLETE_QUEST_RES>().m_sErrorCode, QUEST_NOT_DONE);  // the second tap's
  EXPECT_EQ(account().m_User.m_StatusInfo.m_nBrem, brem + 300);
  EXPECT_EQ(me->await<CPacket_HOMETOWN_ADD_NPC_NOTIFY>().m_NPCData.m_NPCCID, NPCCID::names().value("wren"));
  EXPECT_EQ(statusOf("brook_2"), QuestStatusType::Open);
}

TEST_F(ServedQuests, KillsCountForTheirKindAndTheTownGrows) {
  // Puts the account straight into the second quest, without playing the first.
  account().m_vecClearedMission.push_back({missionNamed("forest_01")});
  account().m_vecQuest.push_back({questNamed("brook_2"), QuestStatusType::Ongoing});
  const MonsterCID sprite = MonsterCID::names().value("bog_sprite"), wolf = MonsterCID::names().value("wolf");
  // Only the sprites count: 4 + 1 = 5, the entry with the flag included. The wolves, the negative
  // count and the unknown id -1 add nothing.
  win("bog_01", {{sprite, 4}, {wolf, 9}, {sprite, 1, true}, {sprite, -7}, {-1, 30000}});
  EXPECT_EQ(account().m_vecObjective.at(0).m_sCount, 5);
  // The objective stops at its goal: 5 + 30000 is held at 10.
  win("bog_01", {{sprite, 30000}});
  EXPECT_EQ(account().m_vecObjective.at(0).m_sCount, 10);

  server.settle(), server.log();
  EXPECT_EQ(finish("brook_2"), 0);
  EXPECT_EQ(sent(),
            "COMPLETE_QUEST_REQ UPDATE_STATUS HOMETOWN_ADD_NPC_NOTIFY HOMETOWN_BUILDING_LEVELUP_NOTIFY "
            "HOMETOWN_LEVELUP_NOTIFY COMPLETE_QUEST_RES UPDATE_QUEST_STATUS_NOTIFY ");
  const auto store = me->await<CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY>().m_BuildingData;
  EXPECT_EQ(store.m_PropUID, 2u);
  EXPECT_EQ(store.m_BuildingLevelCID, BuildingLevelCID::names().value("general_store_2"));
  EXPECT_EQ(account().m_Town.m_sLevel, 2);
  EXPECT_TRUE(account().m_vecObjective.empty());
}

TEST_F(ServedQuests, ARepeatableQuestTakesItsItemsAndBeginsAnew) {
  account().m_vecClearedMission.push_back({missionNamed("mill_01")});
  win("forest_01");
  EXPECT_EQ(statusOf("grit_for_tobias"), QuestStatusType::Open);
  // Four are held and one is left after the finish, so the quest takes three. The second round
  // then begins with a count of 1 and cannot be finished.
  account().m_vecStack.at(1).m_nstack = 4;
  server.settle(), server.log();

  EXPECT_EQ(start("grit_for_tobias"), 0);
  EXPECT_EQ(sent(), "START_QUEST_REQ START_QUEST_RES UPDATE_QUEST_STATUS_NOTIFY UPDATE_QUEST_ACTION_NOTIFY ");
  EXPECT_EQ(finish("grit_for_tobias"), 0);
  // The finished quest is first deleted and then announced again, which is why it can be started a
  // second time.
  EXPECT_EQ(sent(),
            "COMPLETE_QUEST_REQ UPDATE_ITEM_S_NOTIFY UPDATE_STATUS COMPLETE_QUEST_RES UPDATE_QUEST_DELETE_NOTIFY "
            "UPDATE_QUEST_STATUS_NOTIFY ");
  EXPECT_EQ(account().m_vecStack[1].m_nstack, 1);

  EXPECT_EQ(start("grit_for_tobias"), 0);
  EXPECT_EQ(account().m_vecObjective.at(0).m_sCount, 1);
  EXPECT_EQ(finish("grit_for_tobias"), QUEST_NOT_DONE);
}

TEST_F(ServedQuests, ATalkIsRememberedAndItsItemComesBeforeTheAnswer) {
  EXPECT_EQ(talk("jasper_gives_worm"), 0);
  EXPECT_EQ(sent(), "ADD_NPC_INTERACTION_REQ UPDATE_ITEM_S_NOTIFY ADD_NPC_INTERACTION_RES ");
  EXPECT_EQ(talk("jasper_gives_worm"), TALK_OVER);
  EXPECT_EQ(talk("nobody_says"), TALK_OVER);
  // After the restart the talk can no longer come from the old session, so a new peer logs on and
  // asks for it. Just one is expected: the fixture cleared the earlier ones, and refused talks are
  // not recorded.
  server.restart();
  Peer again(server, "bob");
  const auto answer = again.ask<CPacket_NPC_INTERACTION_INFO_RES>(CPacket_NPC_INTERACTION_INFO_REQ{});
  ASSERT_EQ(answer.m_InteractionDataVec.size(), 1u);
  EXPECT_EQ(answer.m_InteractionDataVec[0].m_InteractionCID, NpcInterractionCID::names().value("jasper_gives_worm"));
}

TEST_F(ServedQuests, AReachedAchievementPaysOnceAndOpensTheNext) {
  EXPECT_EQ(claim("wolf_friend"), NOT_ACHIEVED);
  EXPECT_EQ(claim("three_friends"), NOT_ACHIEVED);  // not open yet
  EXPECT_EQ(claim("no_such"), NOT_ACHIEVED);
  server.log();
  // The sample account already meets this one, so it can be claimed without playing. The next
  // achievement opens only after the answer.
  EXPECT_EQ(claim("one_friend"), 0);
  EXPECT_EQ(sent(), "ACHIEVEMENT_ACHIEVED_REQ UPDATE_STATUS ACHIEVEMENT_ACHIEVED_RES ACHIEVEMENT_OPEN_NOTIFY ");
  EXPECT_EQ(me->await<CPacket_ACHIEVEMENT_OPEN_NOTIFY>().m_AchievementData.m_AchievementCID,
            achievementNamed("three_friends"));
  EXPECT_EQ(claim("one_friend"), NOT_ACHIEVED);

  // The claim refused at the top succeeds once these kills have raised the count to 100.
  win("forest_01", {{MonsterCID::names().value("wolf"), 70}});
  const auto wolves = me->await<CPacket_ACHIEVEMENT_UPDATE_NOTIFY>().m_AchievementData;
  EXPECT_EQ(wolves.m_AchievementCID, achievementNamed("wolf_friend"));
  EXPECT_EQ(wolves.m_nActionCount, 100);
  EXPECT_EQ(claim("wolf_friend"), 0);
}

}  // namespace
