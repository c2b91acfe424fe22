/*
 * Follows the player from the list of party missions through a mission's brief to the waiting
 * room. The first fixture goes there by way of the city on a sample server, where events have to
 * be announced before the list is opened. Its tests check the order of the rows, what the brief
 * shows, and the questions asked on the way into a room. The second fixture opens the brief alone
 * and changes the mission history and a table row directly, to see how rewards and events are
 * drawn.
 */
#include <array>

#include "base/time/utc_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/menu/navi_handler.h"
#include "game/multiplayer/match_brief_screen.h"
#include "game/multiplayer/match_list_screen.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "render/color_matrix.h"
#include "support/changed_row.h"
#include "support/journeys/city_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto LIST = UIFileCID::MultiMatch, BRIEF = UIFileCID::MultiMissionBrief, ROOM = UIFileCID::MultiReady;

const kv_MissionExInfoType& missionCalled(std::string_view key) {
  return *kv_DataFactory::MissionEx().Get(MissionCID::names().value(key));
}

struct MatchList : testing::Test {
  // Fills in what the events have in common, so a test gives just the title and flags. They end
  // 7500 seconds after the sample's date, and the ids count up from 1 with the size of the list.
  void announce(std::string_view mission, CGameEventData event) {
    event.m_sEventType = GameEventType::MULTI_MISSION;
    event.m_EventCID = MissionCID::names().value(mission);
    event.m_nExpiredDate = SampleServer::DATE + 2 * 3600 + 300;
    auto& events = robot.server->world().m_vecGameEvent;
    event.m_unEventDBID = std::uint32_t(events.size()) + 1;
    events.push_back(event);
  }
  void open() {
    // Signs in just when the city is not showing yet, so a test may prepare the account or the
    // events beforehand.
    if (!isInCity()) robot.signIn(), robot.goToCity();
    robot.tapHud(HudItemId::MISSIONS);
    robot.until([&] { return robot.isOpen(LIST); });
    robot.wait(300);
  }
  static bool isInCity() { return TownRobot::hudSet() == HUDCID::Metropolis_Stage; }

  // Their titles and names, in their order.
  std::string missions() {
    // One line a row, as "title: name", so a single comparison covers the order, the texts and the
    // number of rows.
    std::string text;
    for (int row = 0; row < list().control().DataProvider().length(); ++row)
      text +=
          robot.text(list().row(row, "ID_event_title")) + ": " + robot.text(list().row(row, "ID_mission_name")) + '\n';
    return text;
  }
  ListHand list() { return {robot, {LIST, "ID_list_mission"}}; }
  void choose(const std::string& mission) {
    list().tapInSelected(mission, "ID_btn_challenge");
    robot.until([&] { return robot.isOpen(BRIEF); });
    robot.wait(300);
  }

  CityRobot robot;
};

TEST_F(MatchList, TellsOfEventsFirstAndOfNoneThatIsClosedOrOver) {
  // The emergency comes first although it is announced second. The closed event and the one for
  // "forest_01" are left out, and the night watch appears again at the end, without an event, as
  // open at all times.
  announce("long_drought", {.m_wstrTitle = "Dry week"});
  announce("night_watch", {.m_wstrTitle = "Alarm", .m_bIsEmergency = true});
  announce("night_watch", {.m_wstrTitle = "Closed", .m_bIsClosed = true});
  announce("forest_01", {.m_wstrTitle = "For one"});
  open();
  robot.picture("list");
  EXPECT_EQ(missions(), "Alarm: The night watch\nDry week: The long drought\nOpen at all times: The night watch\n");
}

TEST_F(MatchList, TheBriefShowsWhatTheMissionHasGivenAndWhatItMayGive) {
  open();
  choose("The night watch");
  // Chat opens over the brief, and the back key must return to the brief and not to the list.
  robot.tapHud(HudItemId::CHAT);
  robot.until([&] { return robot.isOpen(UIFileCID::ChattingMain); });
  robot.back();
  robot.until([&] { return robot.isOpen(BRIEF); });
  robot.wait(300);
  robot.picture("brief");
  EXPECT_EQ(robot.text(BRIEF, "txt_mission_name"), "Lv 3 The night watch");
  EXPECT_EQ(robot.text(BRIEF, "ID_MissionInput"), "4");
  EXPECT_FALSE(robot.sees(BRIEF, "ID_GameEvent_Goup"));

  // A slot shows its item on a tap, and the back key closes the item alone. The next round needs
  // the brief to be still open.
  for (const auto& [slot, name] : {std::pair{"btn_reward_4", "Tamsin"}, {"btn_reward_0", "Ash bow"}}) {
    robot.tap(BRIEF, slot);
    robot.until([&] { return robot.sees(name); });
    robot.back();
    robot.until([&] { return !robot.sees(name); });
  }
  robot.tap(BRIEF, "btn_reward_preview");
  robot.until([&] { return robot.isOpen(UIFileCID::RewardPreview); });
  robot.tap(UIFileCID::RewardPreview, "btn_confirm");
  robot.until([&] { return !robot.isOpen(UIFileCID::RewardPreview); });
  robot.wait(300);
  robot.back();
  robot.until([&] { return !robot.isOpen(BRIEF); });
  EXPECT_TRUE(robot.isOpen(LIST));
  // The list is still open here, so the HUD has not gone back to the set of the city itself.
  EXPECT_EQ(TownRobot::hudSet(), HUDCID::Metropolis_Content);
}

// Who wears something blunt and has no partner is asked for both, and may say no each time.
TEST_F(MatchList, TheWayIntoARoomAsksForSharpGearAndAPartner) {
  // The account is changed before open() signs in. No partner and no sharpness on any gear bring
  // up both questions.
  Account& account = robot.server.account("veteran");
  account.m_unPartnerUID = 0;
  for (CItemWData& gear : account.m_vecGear) gear.m_nsharpness = 0;
  open();
  const std::string blunt = "Something that you wear is blunt. Set out all the same?";
  const std::string partner = "Nobody of yours goes along yet. Choose a partner first?";
  const auto answer = [&](const std::string& question, const std::string& button) {
    robot.until([&] { return robot.sees(question); });
    robot.tap(button);
    // Waiting until the question has gone keeps the next step from tapping into a window that is
    // still closing.
    robot.until([&] { return !robot.sees(question); });
  };
  // Turning down the blunt gear or the partner closes the brief without opening a room, so the
  // mission is chosen anew after each refusal.
  const auto isBack = [&] { return !robot.isOpen(BRIEF) && !robot.isOpen(ROOM); };

  choose("The night watch");
  robot.tap("Find company");
  robot.until([&] { return robot.sees("Look for company on all platforms?"); });
  robot.back();
  // Half a second gives a wrongly continued flow time to ask about the gear before its absence is
  // checked.
  robot.wait(500);
  EXPECT_FALSE(robot.sees(blunt)) << "the back key goes nowhere";
  robot.tap("Find company");
  answer("Look for company on all platforms?", "Only mine");
  answer(blunt, "Cancel");
  robot.until(isBack);
  choose("The night watch");
  robot.tap("Invite friends");
  answer(blunt, "OK");
  answer(partner, "Not now");
  robot.until(isBack);

  choose("The night watch");
  robot.tap("Find company");
  answer("Look for company on all platforms?", "Only mine");
  answer(blunt, "OK");
  answer(partner, "OK");
  robot.wait(500);
  // The log is read here and the result dropped, so the request to create the room has to come
  // after the partner is chosen and not from an earlier step.
  robot.server.log();
  robot.tap("Choose");
  robot.until([&] { return robot.isOpen(ROOM); });
  robot.wait(500);
  robot.picture("room");
  EXPECT_FALSE(robot.isOpen(BRIEF));
  EXPECT_NE(robot.server.log().find("CREATE_MISSION_V3_REQ"), std::string::npos);

  // Closing the list leaves the room.
  NaviHandler::INSTANCE().OnUI_Root();
  robot.until([&] { return !robot.isOpen(ROOM) && !robot.isOpen(LIST); });
  robot.wait(300);
  const std::string log = robot.server.log();
  // The first and the last place being equal means that the request was sent at most once. The
  // next line is needed too, since both searches also agree when it was not sent at all.
  EXPECT_EQ(log.find("WAITINGROOM_EXIT_REQ"), log.rfind("WAITINGROOM_EXIT_REQ"));
  EXPECT_NE(log.find("WAITINGROOM_EXIT_REQ"), std::string::npos);
  EXPECT_EQ(TownRobot::hudSet(), HUDCID::Metropolis_Stage);
}

// The brief by itself, over nothing.
struct MatchBrief : testing::Test {
  // There is no login and no mission at first. Each test hands one over with SetMissionInfo(),
  // which may be called again on the same open brief.
  MatchBrief() {
    robot.start();
    kv_UIMgr::INST->ckey_active(BRIEF);
    robot.wait(300);
  }
  MultiMissionBrief_UI& brief() { return *kv_AwakeScreen<MultiMissionBrief_UI>(BRIEF); }

  // A letter a slot: in colour, grey, or unknown to its table; a dot where there is none.
  std::string rewards() {
    std::string text;
    for (int slot = 0; slot < 6; ++slot) {
      kv_CoreControl& button = robot.control({BRIEF, MultiMissionBrief_UI::Get_RewardItemSlot_CustomId(slot)});
      // An unchanged colour matrix means full colour, that is a reward the player already has.
      const bool isCollected = button.LocalColor() == kv_ColorMatrix();
      // The order of the questions matters: a hidden slot is a dot whatever its other state, and a
      // slot that takes no input is "?" whatever its colour.
      text += !button.visible() ? '.' : !button.inputenable ? '?' : isCollected ? 'C' : 'g';
    }
    return text;
  }

  Robot robot;
};

TEST_F(MatchBrief, RewardsAreGreyUntilThePlayerHasThem) {
  const kv_MissionExInfoType& watch = missionCalled("night_watch");
  // Five flags give six letters. The first five follow the flags, so true, false, true, false,
  // true reads "CgCgC", and the sixth is in colour only in the case where all five are taken.
  const std::pair<std::array<bool, 5>, const char*> cases[] = {
      {{true, false, true, false, true}, "CgCgCg"}, {{true, true, true, true, true}, "CCCCCC"}, {{}, "gggggg"}};
  for (const auto& [taken, shown] : cases) {
    CPacket_MISSION_HISTORY_RES history;
    history.m_HistoryVec = {{watch.m_cidKey, taken[0], taken[1], taken[2], taken[3], taken[4]}};
    kv_UserDB::MissionModel().RecvInitMissionHistory(history);
    brief().SetMissionInfo(watch, nullptr);
    EXPECT_EQ(rewards(), shown);
  }
  // The last history has nothing taken, so the slots start out grey. An unknown reward turns slot
  // 1 into "?", and one without a category hides slot 2 while the others keep their places, which
  // gives "g?.ggg".
  const ChangedRow odd(kv_DataFactory::MissionRewardExInfo().Get(watch.m_cidMissionRewardCID));
  odd->m_vecCollectionReward.at(1).m_RewardCID = "lost";
  odd->m_vecCollectionReward.at(2).m_eReward_Category = MissionRewardCategoryType::None;
  brief().SetMissionInfo(watch, nullptr);
  robot.wait(300);
  robot.picture("odd");
  EXPECT_EQ(rewards(), "g?.ggg");
  // With an entry missing the brief shows no rewards at all, not the ones that remain.
  odd->m_vecCollectionReward.pop_back();
  brief().SetMissionInfo(watch, nullptr);
  EXPECT_EQ(rewards(), "......");
}

TEST_F(MatchBrief, AnEventShowsItsPictureAndItsTimeUntilTheNextMission) {
  // 90000 seconds are 25 hours, which the brief gives as "1 d".
  CGameEventData event{.m_nExpiredDate = int(qd_UTCHelper::RemoteUTCSeconds()) + 90000,
                       .m_wstrImageURL = "L10N/resource/jpn/imagefont/mission/banner_long_drought.png"};
  // The description gives way to the event's picture, so its absence stands for the picture being
  // shown.
  const auto shown = [&] {
    robot.wait(500);
    return std::pair(robot.sees(BRIEF, "txt_mission_desc"), robot.text(BRIEF, "ID_GameEvent_Time"));
  };
  brief().SetMissionInfo(missionCalled("long_drought"), &event);
  EXPECT_EQ(shown(), std::pair(false, std::string("1 d")));
  robot.picture("event");
  // The same brief without an event must drop both the picture and the time of the mission before.
  brief().SetMissionInfo(missionCalled("night_watch"), nullptr);
  EXPECT_EQ(shown(), std::pair(true, std::string()));
  // With "None" for a picture the description stays, and the time is left out too although the
  // event still has an end.
  event.m_wstrImageURL = "None";
  brief().SetMissionInfo(missionCalled("long_drought"), &event);
  EXPECT_EQ(shown(), std::pair(true, std::string()));
}

}  // namespace
