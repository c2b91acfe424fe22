// Achievements, game events, guides and missions.

#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/world/quest_tables.h"
#include "files/local_storage.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "support/changed_row.h"
#include "support/stages/player_stage.h"

namespace {

using Ids = std::vector<int>;

// The sample's four need 1, 100, 1 and 3.
class Achievements : public testing::Test, public PlayerStage {
 protected:
  void open(int id, int count = 0) { deliver(CPacket_ACHIEVEMENT_OPEN_NOTIFY{{id, count}}); }
  void count(int id, int count) { deliver(CPacket_ACHIEVEMENT_UPDATE_NOTIFY{{id, count}}); }
  // The order in every expectation below is ready, new, urgent. The later checks show one
  // achievement moving between these counts, not being counted in two at once.
  Ids readyNewUrgent() const { return {model.GetReadyToCompleteCnt(), model.GetNewCnt(), model.GetEmergencyCnt()}; }
  kv_AchievementManager& model = kv_UserDB::AchievementManager();
};

// Follows achievement 4, which needs 3, through its life, while 1 is complete from the start and
// must not react.
TEST_F(Achievements, GoFromNewOverReadyToComplete) {
  using Event = kv_EventType_Achievement;
  events.hear(Event::OPEN, Event::UPDATE, Event::COMPLETE);
  // The last field of the second entry makes achievement 1 complete on arrival. What comes with
  // the load is not marked new, unlike what an open notice brings.
  deliver(CPacket_ACHIEVEMENT_INFO_RES{0, {{3}, {1, 1, 0, 99}, {2}}});
  // Opening twice is announced twice but counts as one new achievement. New ones lead the sorted
  // list and the rest follow by id, without the completed 1: hence 4, 2, 3.
  open(4), open(4);
  EXPECT_EQ(model.sortIndexList(), (Ids{4, 2, 3}));
  EXPECT_TRUE(model.IsCompleteAchievement(1));
  // The count for 1 is ignored because it is complete, which is why no update_achievement(1,5)
  // appears in the events.
  count(4, 2), count(1, 5);
  EXPECT_EQ(readyNewUrgent(), (Ids{0, 1, 0}));
  // Reaching 3 of 3 moves it from new to ready.
  count(4, 3);
  EXPECT_EQ(readyNewUrgent(), (Ids{1, 0, 0}));
  model.AddToComplete(*model.GetProgressing(4));
  EXPECT_EQ(readyNewUrgent(), (Ids{0, 0, 0}));
  EXPECT_EQ(model.sortIndexList(), (Ids{2, 3}));
  EXPECT_EQ(events.take(),
            "open_achievement(4) open_achievement(4) update_achievement(4,2) update_achievement(4,3) "
            "complete_achievement(4) ");
}

// Three ways to lose readiness, each of which has to clear the ready list as well as the
// achievement itself.
TEST_F(Achievements, NoneStaysReadyOnceItIsDeletedBegunAnewOrMissingFromTheLoad) {
  const CPacket_ACHIEVEMENT_INFO_RES threeReady{0, {{1, 1}, {3, 1}, {4, 3}}};
  deliver(threeReady);
  // The flag chooses between one and all: false removes just 3, true further down removes
  // everything. Opening 4 again resets its count from 3 to 0, so only 1 is left.
  deliver(CPacket_ACHIEVEMENT_DELETE_NOTIFY{false, 3});
  open(4);
  EXPECT_EQ(model.readyToCompleteList(), Ids{1});
  deliver(CPacket_ACHIEVEMENT_DELETE_NOTIFY{true});
  EXPECT_EQ(model.readyToCompleteList(), Ids{});
  deliver(threeReady);
  // A load replaces what was there, so an empty one leaves nothing ready.
  deliver(CPacket_ACHIEVEMENT_INFO_RES{});
  EXPECT_EQ(model.readyToCompleteList(), Ids{});
}

TEST_F(Achievements, OneThatOpensWithItsGoalReachedCanBeClaimedAtOnce) {
  // The open notice already carries the count, so the goal has to be checked here too and not only
  // on updates. It counts as ready and not as new.
  open(4, 3);
  EXPECT_EQ(readyNewUrgent(), (Ids{1, 0, 0}));
}

TEST_F(Achievements, ThoseOfEventsCountWhileTheseRunAndThoseOfOutsideServicesNever) {
  // Achievement 2 is tied to an event and 3 to an outside service. Neither counts when opened; 3
  // shows up in its own ready list once its goal of 1 is met.
  ChangedRow ofEvent(kv_DataFactory::AchievementInfo().Get(2)), outside(kv_DataFactory::AchievementInfo().Get(3));
  ofEvent->m_IsEvent = true;
  outside->m_eServiceType = AchievementServiceType::GooglePlay;
  open(2), open(3);
  EXPECT_EQ(readyNewUrgent(), (Ids{0, 0, 0}));
  count(3, 1);
  EXPECT_EQ(model.readyToCompleteListGoogle().size(), 1u);

  // Achievement 2 was opened before its event ran, so the counts must follow the events running
  // now. As an emergency it moves from new to urgent, and at 100 of 100 to ready.
  CGameEventData event{.m_sEventType = GameEventType::ACHIEVEMENT, .m_EventCID = 2};
  deliver(CPacket_GAME_EVENT_NOTIFY{{event}});
  EXPECT_EQ(readyNewUrgent(), (Ids{0, 1, 0}));
  event.m_bIsEmergency = true;
  deliver(CPacket_GAME_EVENT_NOTIFY{{event}});
  EXPECT_EQ(readyNewUrgent(), (Ids{0, 0, 1}));
  count(2, 100);
  EXPECT_EQ(readyNewUrgent(), (Ids{1, 0, 0}));
}

TEST_F(Achievements, TheirMarksSurviveARestart) {
  open(1), open(2);
  // Only 1 is unmarked, so the two answers after the reset must differ; a default for either case
  // would fail one of the checks.
  model.UnmarkNew(1);
  kv_LocalStorage::reset();
  EXPECT_FALSE(model.IsNew(1));
  EXPECT_TRUE(model.IsNew(2));
}

TEST(GameEvents, AKindIsAnnouncedOnlyWhenItHasChanged) {
  using Event = kv_EventType_GameEvent;
  PlayerStage stage;
  stage.events.hear(Event::UPDATE_SINGLE_MISSION, Event::UPDATE_MULTI_MISSION, Event::UPDATE_NPC,
                    Event::UPDATE_ACHIEVEMENT, Event::UPDATE_GAME_EVENT, Event::UPDATE_MULTI_BANNER,
                    Event::UPDATE_SINGLE_BANNER, Event::UPDATE_GACHA, Event::UPDATE_GAME_BANNER);
  // The comma delivers first and then takes the events, so each call returns just what its own
  // notice caused.
  const auto heard = [&](kv_MessageView notice) { return stage.deliver(notice), stage.events.take(); };
  const kv_GameEventModel& model = kv_UserDB::GameEventModel();

  // An event reads as database id, kind and, where given, table id. Events 3 and 4 share kind 1,
  // which is still announced once, and the general notice comes last.
  EXPECT_EQ(heard(CPacket_GAME_EVENT_NOTIFY{{{1, 3}, {2, 4}, {3, 1}, {4, 1}}}),
            "update_gameevent_singlemission update_gameevent_npc update_gameevent_achievement update_gameevent ");
  // Kind 1 changes from events 3 and 4 to 5 and 6. The kinds of 1 and 2 are the same as before,
  // only listed in another order, so they stay silent. The unknown kind 77 has no notice of its
  // own.
  EXPECT_EQ(heard(CPacket_GAME_EVENT_NOTIFY{{{5, 1, 50}, {6, 1, 60}, {2, 4}, {1, 3}, {9, 77}}}),
            "update_gameevent_singlemission update_gameevent ");
  EXPECT_EQ(model.Find_GameEventFromDBID(3), nullptr);
  EXPECT_EQ(model.Find_GameEvents(1, [](const CGameEventData& event) { return event.m_EventCID == 60; }),
            kv_GameEventModel::Events{model.Find_GameEventFromDBID(6)});

  EXPECT_EQ(heard(CPacket_GAME_BANNER_NOTIFY{{{1}, {2}, {3}}}),
            "updategamebanner_multi updategamebanner_single updategamebanner_gacha updategamebanner ");
  // A kind that vanishes has changed too: banner 3 is gone, while swapping 1 and 2 does not count.
  EXPECT_EQ(heard(CPacket_GAME_BANNER_NOTIFY{{{2}, {1}}}), "updategamebanner_gacha updategamebanner ");
  EXPECT_EQ(model.Find_GameBanner(3), nullptr);
}

TEST(GameEvents, EachLoginBringsThoseThatRunThen) {
  PlayerStage stage;
  // The second round logs in on the same stage, so anything left from the first would make two
  // events, or give the old number.
  for (std::uint32_t number : {1, 2}) {
    stage.server->world().m_vecGameEvent = {{number, GameEventType::NPC}};
    stage.server->world().m_vecBanner = {{GameBannerType::GACHA, number}};
    ASSERT_TRUE(stage.logIn());
    const auto running = kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::NPC);
    ASSERT_EQ(running.size(), 1u);
    EXPECT_EQ(running[0]->m_unEventDBID, number);
    EXPECT_EQ(kv_UserDB::GameEventModel().Find_GameBanner(GameBannerType::GACHA)->m_unEventDBID, number);
  }
}

class Guides : public testing::Test, public PlayerStage {
 protected:
  // Starts each test from an empty answer of the server, before any events are listened to.
  Guides() { deliver(CPacket_INFORMATION_INFO_RES{}); }
  kv_InformationModel& model = kv_UserDB::InformationModel();
  const int journey = InformationGroupCID::names().value("first_journey");
};

// The second state passed to an update is the one the step must be in now; the first is the one it
// gets.
TEST_F(Guides, StepsMoveOnlyFromTheExpectedStateAndStartAnewWithTheirGroup) {
  using Event = kv_EventType_Information;
  using Step = kv_EInformationState;
  events.hear(Event::INIT_INFORMATION_GROUP, Event::OPEN_GROUP, Event::OPEN_INFORMATION, Event::COMPLETE_INFORMATION);
  model.UpdateInfoGroupState(journey, kv_EInformationGroupState::E_OPEN);
  // Ignored, since step 1 is still at E_NONE and not open. The log therefore holds a single
  // completeInformation(1), from the same call made after the step has opened.
  model.UpdateInformationState(1, Step::E_COMPLETE, Step::E_OPEN);
  model.UpdateInformationState(1, Step::E_OPEN, Step::E_NONE);
  model.UpdateInformationState(1, Step::E_COMPLETE, Step::E_OPEN);
  // There is no step 99, so this passes without an event.
  model.UpdateInformationState(99, Step::E_OPEN, Step::E_NONE);
  // Putting the group back takes its steps with it: step 1 returns from complete to none, without
  // an event.
  model.UpdateInfoGroupState(journey, kv_EInformationGroupState::E_NONE);
  EXPECT_TRUE(model.CheckInformationState(1, Step::E_NONE));

  // A group named in the server's answer counts as complete, even though it was just set back.
  deliver(CPacket_INFORMATION_INFO_RES{0, {{journey}}});
  EXPECT_TRUE(model.CheckGroupState(journey, kv_EInformationGroupState::E_COMPLETE));
  EXPECT_EQ(events.take(), "opengroup(1) openinformation(1) completeInformation(1) initinformation ");
  Ids steps;
  model.GetInformationList(journey, steps);
  EXPECT_EQ(steps, (Ids{1, 2, 3}));
}

TEST_F(Guides, OneIsAccomplishedWhenAllThatCanBeDecidedIsMet) {
  using Open = InformationGroupOpenType;
  // One quest, one mission and one achievement are done, so that each kind has a met condition and
  // an unmet one to compare.
  kv_UserDB::QuestManager().RecvCompleteQuest(QuestCID::names().value("brook_1"), 0);
  kv_UserDB::MissionModel().RecvMissionSuccess(MissionCID::names().value("forest_01"));
  kv_UserDB::AchievementManager().AddToComplete({AchievementCID::names().value("first_steps")});
  // Levels, triggers and unknown names cannot be decided and are skipped. The second case passes
  // on brook_1 alone despite level 99, but the first has nothing decided and fails. The last one
  // fails on wolf_friend, and the met quest after it does not make up for that.
  const struct {
    kv_List<kv_InformationGroupOpenType, 4> qualifications;
    bool isMet;
  } cases[] = {
      {{{Open::Level, "1"}, {Open::Trigger, "Craft"}}, false},
      {{{Open::Quest_CID, "brook_1"}, {Open::Level, "99"}, {Open::Mission_CID, "no such"}}, true},
      {{{Open::QuestClear_CID, "brook_1"}, {Open::Mission_Clear, "bog_01"}}, false},
      {{{Open::Mission_Clear, "forest_01"}, {Open::AchievementClear_CID, "first_steps"}}, true},
      {{{Open::Achievement_CID, "wolf_friend"}, {Open::Quest_CID, "brook_1"}}, false},
  };
  ChangedRow group(kv_DataFactory::InformationGroup().Get(journey));
  for (const auto& [qualifications, isMet] : cases) {
    group->m_vecOpenQualification = qualifications;
    // The 77 shows that results are appended and the caller's entries are kept. The group must
    // then appear exactly once, or not at all.
    Ids groups{77};
    model.CheckAccomplishedInformation(groups);
    EXPECT_EQ(groups.at(0), 77);
    EXPECT_EQ(std::ranges::count(groups, journey), isMet ? 1 : 0) << qualifications[0].m_OpenValue;
  }
}

class Missions : public testing::Test, public PlayerStage {
 protected:
  kv_MissionModel& model = kv_UserDB::MissionModel();
};

TEST_F(Missions, TheHistoryKeepsWhichCollectionRewardsWereTaken) {
  const int forest = MissionCID::names().value("forest_01");
  events.hear(kv_EventType_Mission::SUCCESS_MISSION);
  // Both rows are for the same mission and the later one replaces the earlier: the third reward
  // flag, set only in the first row, ends at 0, while the first flag comes from the second row.
  deliver(CPacket_MISSION_HISTORY_RES{0, {{forest, false, false, true}, {forest, true}}});
  EXPECT_EQ(kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(forest)),
            "clear");
  model.RecvMissionSuccess(forest);
  EXPECT_EQ(events.take(), "missionsuccess ");

  const CMissionRewardSlotData received[] = {{MissionRewardCategoryType::Item, ItemCID::names().value("wolf_pelt")},
                                             {MissionRewardCategoryType::Coupon, ItemCID::names().value("oak_plank")},
                                             {MissionRewardCategoryType::Item, ItemCID::names().value("copper_ring")}};
  // Two more flags rise for three received rewards, the second and the fifth. The one already set
  // by the history stays.
  model.UpdatedCollectItem(forest, received);
  const auto& [mission, first, second, third, fourth, fifth] = *model.GetMissionHistory(forest);
  EXPECT_EQ((Ids{first, second, third, fourth, fifth}), (Ids{1, 1, 0, 0, 1}));

  // A success for an unknown mission still creates a history entry, so the pointer read below is
  // not null. No reward flag is raised for it.
  model.RecvMissionSuccess(9999);
  model.UpdatedCollectItem(9999, received);
  EXPECT_FALSE(model.GetMissionHistory(9999)->m_bbTakeRewardGoods2);
}

TEST_F(Missions, ARunCountsEachKillOnceAndTimesOnlyTheLoadsBehindPortals) {
  // Only loads begun as timed add up: 1200 + 800 = 2000. The 5000 of the first load and the gaps
  // of 300 are left out.
  for (const auto& [timed, ms] : {std::pair(false, 5000), {true, 1200}, {true, 800}}) {
    model.BeginMissionLoading(timed);
    clock.advance(ms);
    model.EndMissionLoading(timed);
    clock.advance(300);
  }
  // These come before the run and must be wiped by BeginMission: otherwise there would be one more
  // kill and transformation, and a record of 9. The loading time survives it.
  model.MissionMobClear(9, 5, 1), model.AddDragonTransformCount(true), model.RecordSkillConnect(9);
  model.BeginMission(1);
  EXPECT_EQ(model.ElapsedLoading(), 2000);
  model.BeginMissionLoading(true), clock.advance(100);
  // The 300 ms pass while the game clock is paused and are not loading time, so 2000 grows by 100
  // only.
  qd_TimeHelper::PauseTick(1), clock.advance(300);
  model.EndMissionLoading(true), qd_TimeHelper::ResumeTick(1);
  EXPECT_EQ(model.ElapsedLoading(), 2100) << "the game clock counts its pauses";

  // The first argument identifies the monster killed, so the repeated 2 counts once.
  for (std::uint32_t uid : {1, 2, 2}) model.MissionMobClear(uid, 5, 1);
  model.MissionMobClear(3, 6, 2);
  std::map<int, int> kills{{5, 10}};
  // Adds to the caller's map, here 10 + 2 = 12, and takes only kills whose last argument was 1, so
  // monster 6 stays out.
  model.UpdatedMobClear(kills, 1);
  EXPECT_EQ(kills, (std::map<int, int>{{5, 12}}));
  // Asking with false gives the total of 3, not the two without fever; asking with true gives the
  // one with it.
  for (bool fever : {true, false, false}) model.AddDragonTransformCount(fever);
  // The record keeps the highest value, so 3 after 5 changes nothing.
  model.RecordSkillConnect(5), model.RecordSkillConnect(3);
  EXPECT_EQ(
      (Ids{model.GetDragonTransformCount(false), model.GetDragonTransformCount(true), model.GetSkillConnectRecord()}),
      (Ids{3, 1, 5}));
}

}  // namespace
