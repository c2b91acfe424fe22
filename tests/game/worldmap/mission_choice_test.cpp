/*
 * Drives the way from a spot on the world map to a mission's start popup and checks what the list
 * and the popup show. MissionChoice joins a MissionRobot, which taps, waits and holds the server,
 * with the map helpers of OnTheWorldmap. The tests first change the account, a table row or the
 * events, then open a spot or the popup itself and read its controls. until() is used where a
 * change is expected; a fixed wait lets a screen settle for a picture, or gives an unwanted change
 * the time to show itself.
 */
#include "data/data_factory.h"
#include "data/enums/world_types.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "forged_sample.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/worldmap/mission_list_screen.h"
#include "game/worldmap/mission_start_screen.h"
#include "platform/files.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "render/texture_proxy.h"
#include "support/changed_row.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/robot/list_hand.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"
#include "ui/popups/popup_window.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto LIST = UIFileCID::WorldmapMissionList, START = UIFileCID::WorldmapMissionStart;

struct MissionChoice : testing::Test, OnTheWorldmap {
  void openSpot(const char* name) {
    robot.open(UIFileCID::Worldmap);
    tapSpot(robot, name);
  }
  ListHand missions() { return {robot, {LIST, "list_mission"}}; }

  MissionRobot robot;
};

TEST_F(MissionChoice, WhoLacksEnergyFillsItUpAndSetsOutWithAHelper) {
  // Set on the server's account before the map is first opened, so the client starts with 2.
  // Filling up adds 30 to that instead of stopping at 30, hence the 32 awaited below.
  robot.server.account("veteran").m_User.m_StatusInfo.m_sEnergy = 2;
  openSpot("wolf_wood");
  robot.wait(300);
  robot.picture("list");
  EXPECT_EQ(missions().texts().size(), 4u);

  missions().tap("Wolf wood");
  robot.until([&] { return robot.isOpen(START); });
  robot.wait(300);
  robot.picture("start");
  robot.tap(START, "btn_start");
  robot.tap("Recharge");
  robot.tap("Fill up");
  robot.until([] { return kv_UserDB::UserStatusModel().Energy() == 32; });
  robot.wait(500);
  // The first tap on this button led to the recharge, not to the mission, so it has to be tapped
  // again once the energy is there.
  robot.tap(START, "btn_start");
  robot.wait(300);
  robot.picture("confirmation");
  robot.tap("Go");
  robot.until([&] { return robot.sees("Osric"); });
  robot.wait(300);
  robot.picture("helpers");
  ListHand(robot, {UIFileCID::FriendSkill, "list_friends"}).tap("Tansy");
  robot.tap(UIFileCID::FriendSkill, "btn_confirm");
  robot.until([] { return kv_UserDB::FriendModel().GetActiveFriendSkillData(); });
  EXPECT_EQ(kv_UserDB::FriendModel().GetActiveFriendSkillData()->username, "Tansy");
}

TEST(MissionChoiceOnAPhone, TheQuestionKeepsTheHerosFaceThroughAReconnection) {
  MissionRobot robot{{.phone = true}};
  robot.open(UIFileCID::Worldmap);
  OnTheWorldmap::tapSpot(robot, "wolf_wood");
  OnTheWorldmap::choose(robot, "Wolf wood");
  robot.tap(START, "btn_start");
  // Looks for the first popup window among the active screens and then at its portrait. No popup,
  // no texture and a texture that is not valid all give false, so it can be polled before the
  // question has opened.
  const auto hasFace = [] {
    const auto isQuestion = [](const auto& layer) { return dynamic_cast<kv_PopupWindow*>(layer.get()); };
    const auto question = std::ranges::find_if(kv_UIMgr::INST->ActivatedUIs(), isQuestion);
    if (question == kv_UIMgr::INST->ActivatedUIs().end()) return false;
    const auto& picture = isQuestion(*question)->content().template FindCustomId_Safety<kv_ImageLoadable>("img_player");
    return picture.external_texture() && picture.external_texture()->valid();
  };
  robot.until(hasFace);
  const auto isReconnecting = [] { return Step_RestoreDisconnecting::DoingRestoreDisconnecting(); };
  robot.server.dropAll();
  // The break has to be seen before its end is awaited. Without this wait the next one could pass
  // at once, before the client had noticed that it was cut off.
  robot.until(isReconnecting);
  robot.until([&] { return !isReconnecting(); }, 20000);
  robot.wait(1000);
  robot.picture("after the reconnection");
  // Asked anew, not remembered: the lambda finds the popup and its texture again, so a question
  // that closed or lost its picture fails here.
  EXPECT_TRUE(hasFace());
}

TEST_F(MissionChoice, ATapBesideTheListClosesItAndOneOnALockedMissionDoesNothing) {
  openSpot("wolf_wood");
  robot.wait(300);
  ListHand list = missions();
  const Target locked = list.reach("The old pack");
  // A tap by position, 20 units inside the corner of the locked row. Neither may the list close,
  // as it does for a tap beside it, nor the start popup open.
  robot.tapAt({robot.box(locked).x + 20, robot.box(locked).y + 20});
  robot.wait(300);
  EXPECT_TRUE(robot.isOpen(LIST));
  EXPECT_FALSE(robot.isOpen(START));
  // Taken while the list is still open, when the map is zoomed in on the spot. After the list has
  // closed the scale must be smaller than this.
  const double close = map().view().scale();
  robot.tapAt({200, 400});
  robot.until([&] { return !robot.isOpen(LIST) && isAtRest(); });
  EXPECT_LT(map().view().scale(), close) << "the map goes back again";
}

TEST_F(MissionChoice, ALockedWaterNamesTheMissionThatOpensIt) {
  robot.signIn();
  const ChangedRow pond(kv_DataFactory::FishingPlaceInfo().Get(FishingPlaceCID::names().value("mill_pond")));
  kv_FishingPlaceOpenConditionType& needs = pond->m_Condition;
  // Makes the pond depend on a mission not yet won. The row holds the key dragon_01, while the
  // message has to show that mission's title, "The spring".
  needs = {.m_eOpen_Condition_TypeA = FishingConditionType::MissionClearLog, .m_Open_Condition_StrA = "dragon_01"};
  openSpot("mill");
  const std::string why = "First win this mission: ";
  robot.tap(LIST, "group_fish");
  robot.until([&] { return robot.sees(why + "The spring"); });
  robot.tap("OK");
  robot.until([&] { return !robot.sees(why + "The spring"); });

  // Of two reasons the first counts, and a level has no words.
  needs.m_eOpen_Condition_TypeB = std::exchange(needs.m_eOpen_Condition_TypeA, FishingConditionType::BaseLv);
  // The exchange has moved MissionClearLog to the second condition and left BaseLv in the first,
  // so the mission key goes to B and level 99 to A. The first condition now fails on the level,
  // and the text of the second must not be shown in its place.
  needs.m_Open_Condition_StrB = "dragon_01", needs.m_nOpen_Condition_ValueA = 99;
  robot.tap(LIST, "group_fish");
  // No message is expected, so there is nothing to poll for; the wait gives a wrong one time to
  // appear.
  robot.wait(500);
  EXPECT_TRUE(robot.isOpen(LIST));
  EXPECT_FALSE(robot.sees(why + "The spring"));
}

TEST_F(MissionChoice, TheLegendsSpotSaysWhenItHasNone) {
  robot.signIn();
  ChangedRow stones(kv_DataFactory::WorldmapSpotInfo().Get(WorldmapSpotCID::names().value("standing_stones")));
  // A condition of level 1 opens the spot, which is otherwise locked for this account. The list
  // can then be reached although it has no legend to offer.
  stones->m_eOpenConditionTypeA = MissionConditionType::BaseLv, stones->m_OpenConditionA = "1";
  openSpot("standing_stones");
  robot.wait(500);
  robot.picture("legends");
  EXPECT_EQ(robot.text(LIST, "nonlist_desc"), "The stones are silent. Their legends come and go.");
}

TEST_F(MissionChoice, AnEventThatBeginsMeanwhileIsFoundByItsBanner) {
  const auto picture =
      platform::readFile(forgedSample() + "/l10n/resource/jpn/imagefont/mission/banner_wolf_moon.png").value();
  // The handler keeps its own copy of the picture, so it can answer however often the client asks.
  robot.rig().web().on("/wolf_moon.png",
                       [picture](const WebServer::Request&) { return WebServer::Reply{.body = picture}; });
  robot.open(UIFileCID::Worldmap);
  constexpr int EVENT = 7, WITHOUT_PICTURE = 8;
  const std::string url = robot.rig().web().address();
  // The event ends 7500 seconds after the server's date. Whole hours are shown, so the 300 seconds
  // beyond two hours keep the label at "2 h" while the waits of the test go by.
  CGameEventData moon{.m_unEventDBID = EVENT,
                      .m_sEventType = GameEventType::SINGLE_MISSION,
                      .m_EventCID = MissionRobot::idOf("wolf_moon"),
                      .m_nExpiredDate = SampleServer::DATE + 2 * 3600 + 300,
                      .m_wstrImageURL = url + "/wolf_moon.png",
                      .m_wstrTitle = "Night of the wolves"};
  robot.server.push("veteran", CPacket_GAME_EVENT_NOTIFY{{moon}});
  // The banner refers to the event by its id and carries the same image address, so both must
  // agree with the packet before it.
  robot.server.push(
      "veteran",
      CPacket_GAME_BANNER_NOTIFY{{{.m_sBannerNo = 1, .m_unEventDBID = EVENT, .m_wstrImageURL = moon.m_wstrImageURL}}});
  robot.wait(1000);
  openSpot("notice_board");
  robot.wait(500);
  robot.picture("notice board");
  EXPECT_TRUE(robot.sees("Night of the wolves"));
  robot.tap(LIST, "ID_GameEvent_Image");
  robot.until([&] { return robot.isOpen(START); });
  robot.wait(300);
  robot.picture("event");
  EXPECT_EQ(robot.text(START, "ID_GameEvent_Time"), "2 h");
  EXPECT_FALSE(robot.sees(START, "txt_mission_desc"));  // the picture lies there

  // The same mission under another event id, with an address for which no picture was set up. The
  // popup then has to fall back on the description it hid before.
  moon.m_unEventDBID = WITHOUT_PICTURE, moon.m_wstrImageURL = url + "/lost.png";
  robot.server.push("veteran", CPacket_GAME_EVENT_NOTIFY{{moon}});
  map().SelectMission(moon.m_EventCID, WITHOUT_PICTURE, true);
  robot.wait(1000);
  EXPECT_TRUE(robot.sees(START, "txt_mission_desc"));
}

TEST_F(MissionChoice, TheStartPopupForgetsTheMissionBefore) {
  robot.signIn();
  // Fills the start popup directly, without the map. Each call reuses the same screen id, so
  // whatever SetMissionInfo fails to overwrite from the mission before would still be visible.
  const auto show = [&](const char* mission) {
    kv_UIMgr::INST->ckey_active<WorldMap_MissionStart_UI>(START, &robot.client(), [&](WorldMap_MissionStart_UI& popup) {
      popup.SetMissionInfo(MissionRobot::idOf(mission), 0, nullptr, nullptr);
    });
    robot.wait(300);
  };
  show("forest_01");
  EXPECT_TRUE(robot.sees(START, "btn_reward_0"));
  robot.tap(START, "btn_reward_preview");
  robot.until([&] { return robot.isOpen(UIFileCID::RewardPreview); });
  robot.back();
  robot.until([&] { return !robot.isOpen(UIFileCID::RewardPreview); });

  // A legend swaps the type text for a label of its own. The next mission, a story, has to bring
  // the type back.
  show("old_thirst");
  robot.picture("legend");
  EXPECT_EQ(robot.text(START, "label_legend"), "Legend");
  EXPECT_FALSE(robot.sees(START, "txt_mission_type"));
  const ChangedRow poor(kv_DataFactory::MissionEx().Get(MissionCID::names().value("bridge_at_dusk")));
  // Taken away before the popup is filled. The first mission did show a reward, so a slot left
  // over from it would be found in the loop below.
  poor->m_cidMissionRewardCID = 0;
  show("bridge_at_dusk");
  EXPECT_EQ(robot.text(START, "txt_mission_type"), "Story");
  for (int slot = 0; slot < 6; ++slot)
    EXPECT_FALSE(robot.sees(
        START,
        dynamic_cast<WorldMap_MissionStart_UI&>(*kv_UIMgr::INST->ckey_find(START)).Get_RewardItemSlot_CustomId(slot)));
}

}  // namespace
