/*
 * Sends the player through the menu and compares one line of text that describes the outcome:
 * which screens are open, which nodes are active, which HUD set is shown and what kind of place it
 * is. The fixture adds three screens to the stage and offers helpers to look for running layers,
 * wait for a fade and reach a node. Calls go either through OnNavigationFunc with a button's
 * number or to the handler's own methods. Most tests build on the state that the step before has
 * left, so their order matters. Entering another town is done by the test itself, also where the
 * server was asked for it.
 */
#include "game/chat/chat_manager.h"
#include "game/chat/chat_window.h"
#include "game/menu/back_home.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/place_hooks.h"
#include "game/scenes/step_switching_screen.h"
#include "game/scenes/web/policy_tab.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "player/social/guild_model.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "support/stages/navi_stage.h"

namespace {

// The numbers in brackets are the open screens in ascending order. Then come the upper and the
// lower active node with a slash between them, the HUD set, and words such as root, over or world.
const std::string HOME_ROOT = "[] 1/0 hud 1 root", CITY_ROOT = "[] 57/0 hud 2 root";
const std::string WORLD_ROOT = "[10] 98/0 hud 10 root world";

// Full screen and with the back key that leads home, which the test of the world map relies on
// when it presses back.
struct FullScreen : kv_CoreLayerUI {
  void InitializedCall() override { SetFullScreen(true), SetBackKey(kv_BackKey_BackHome::INST()); }
};

struct Navigation : NaviStage {
  Navigation()
      : NaviStage({{UIFileCID::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<FullScreen>},
                   {UIFileCID::Formation, "None", UILayerGroup::NORMAL, makeScreen<FullScreen>},
                   {UIFileCID::ChattingMain, "media/UI/bin/chat_show_msg.ui.xml", UILayerGroup::TOP,
                    makeScreen<ChattingMain_UI>}}) {}

  template <class Layer>
  bool runs() {
    return robot.client().FindFromClass<Layer>() != nullptr;
  }
  // Looks before it waits, since a fade that is over leaves no trace. It therefore has to be
  // called right after the move it asks about.
  bool awaitFade() {  // false when none plays
    const bool fades = runs<Step_SwitchingScreen>();
    robot.until([this] { return !runs<Step_SwitchingScreen>(); });
    return fades;
  }
  static NaviNode& node(int key) { return *NaviManager::INSTANCE().GetNode(key); }
};

TEST_F(Navigation, EveryButtonLeadsToItsScreenNodeAndHudSet) {
  const struct {
    std::vector<int> buttons;
    // nodeInCity takes the value of node unless a row gives its own. Button 3, for one, opens
    // screen 17 with node 20 at home but node 168 in the metropolis.
    int screen, node, nodeInCity = node;
  } TARGETS[] = {
      {{2, 15, 58, 100}, 107, 15},
      {{16}, 107, 16},
      {{17}, 107, 0},
      {{184}, 107, 184},
      {{3, 20, 59, 101, 166, 168}, 17, 20, 168},
      {{21, 169}, 139, 21, 169},
      {{22, 170}, 151, 22, 170},
      {{23, 171}, 143, 23, 171},
      {{4, 30, 102}, 124, 30},
      {{31}, 127, 31},
      {{32}, 133, 32},
      {{33}, 138, 33},
      {{13, 34}, 156, 34},
      {{63}, 162, 63},
      {{180, 185}, 192, 180, 185},
      {{186}, 192, 186},
      {{5, 42, 62, 106}, 180, 42},
      {{43}, 108, 43},
      {{9}, 49, 0},
      {{11, 155}, 165, 155},
      {{156}, 166, 156},
      {{10, 158}, 169, 158},
      {{12}, 169, 0},
      {{159}, 173, 159},
      {{182}, 196, 182},
      {{183}, 166, 183},
      {{24, 25, 161}, 179, 161},
      {{162}, 181, 162},
      {{163}, 180, 163},
      {{164}, 169, 164},
      {{165}, 173, 165},
      {{172, 173, 174, 179}, 185, 179},
      {{177}, 183, 177},
      {{178}, 184, 178},
  };
  // Buttons that belong to a building do nothing until it stands, as the next test shows.
  for (const char* level : {"general_store_1", "forge_1", "alchemy_1", "itemupgrade_1"}) build(level);

  // Each follows the one before, which it has to close.
  const auto walk = [&](int hudSet) {
    for (const auto& target : TARGETS)
      for (const int button : target.buttons) {
        navi().OnNavigationFunc(button);
        const int active = navi().IsMetropolis() ? target.nodeInCity : target.node;
        // The bracket has to close right after the number, so no other screen may be open. For
        // button 2 the line must begin with "[107] " and have 15 as its lower node.
        EXPECT_TRUE(state().starts_with(fmt::format("[{}] ", target.screen))) << button << ": " << state();
        EXPECT_NE(state().find(fmt::format("/{} hud {} over", active, hudSet)), std::string::npos)
            << button << ": " << state();
      }
  };
  walk(HUDCID::HomeTown_Content);
  // Opens the world map, above which the same buttons must work with another HUD set.
  navi().OnNavigationFunc(6);
  walk(HUDCID::World_Content);
  navi().OnNavigationFunc(108);
  EXPECT_EQ(state(), HOME_ROOT);
  enter<Step_MetroPolis>();
  walk(HUDCID::Metropolis_Content);
  navi().OnUI_Root();
  EXPECT_EQ(state(), CITY_ROOT);
  EXPECT_TRUE(isOpen(UIFileCID::MiniMap) && isOpen(UIFileCID::ChattingDefault) && isOpen(UIFileCID::NoticeIcon));
}

TEST_F(Navigation, ButtonsWithoutATargetOrWithoutTheirBuildingChangeNothing) {
  // A static that other tests can have changed, so it is cleared before it is compared.
  qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = 0;
  for (const int button : {-1, 0, 1, 7, 9, 10, 11, 12, 14, 9999}) navi().OnNavigationFunc(button);
  navi().OnUI_Repair();
  EXPECT_EQ(state(), HOME_ROOT);
  EXPECT_EQ(qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID, 0);

  const int yard = build("itemupgrade_1");
  // Button 9 was among those without effect above; with the yard built it leads there and notes
  // the level's id.
  navi().OnNavigationFunc(9);
  EXPECT_EQ(qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID, yard);
}

TEST_F(Navigation, EachKindOfMoveClosesAndKeepsWhatItShould) {
  using N = NaviHandler;
  // Each line starts from the state before it. Friends, 58, joins 43 and 109, whereas the page 127
  // closes all three. A second call of the match screen or the chat closes it again, and a page
  // also takes the small chat window, 39, away.
  const std::pair<void (N::*)(), const char*> STEPS[] = {
      {&N::OnUI_DunnetMenu, "[109] 1/0 hud 1 root over"},
      {&N::OnUI_Achievement, "[43 109] 0/0 hud 1 root over"},
      {&N::OnUI_Friend, "[43 58 109] 0/0 hud 5 root over"},
      {&N::OnUI_Reinforce, "[127] 29/31 hud 3 over"},
      {&N::OnUI_Achievement, "[127] 29/31 hud 3 over"},
      {&N::OnUI_PostBox, "[127 161] 29/31 hud 3 over"},
      {&N::OnUI_FishingPausePopup, "[127 161 177] 29/31 hud 3 over"},
      {&N::OnUI_Map, "[62 127 161 177] 0/0 hud 5 over"},
      {&N::OnUI_LoginBonus, "[121] 0/0 hud 5 root over"},
      {&N::OnUI_MultiMatch, "[50] 0/0 hud 3 over"},
      {&N::OnUI_MultiMatch, "[] 1/0 hud 1 root"},
      {&N::OnUI_NetCafePointPopup, "[] 1/0 hud 1 root"},
      {&N::OnUI_Chat, "[39] 1/0 hud 1 root"},
      {&N::OnUI_Chat, "[] 1/0 hud 1 root"},
      {&N::OnUI_Chat, "[39] 1/0 hud 1 root"},
      {&N::OnUI_Equip, "[17] 19/20 hud 3 over"},
  };
  for (const auto& step : STEPS) {
    (navi().*step.first)();
    EXPECT_EQ(state(), step.second) << "step " << &step - STEPS;
  }
  // In this mode the call that would otherwise close the chat must leave it open.
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
  navi().OnUI_Chat();
  EXPECT_EQ(state(), "[17 40] 19/20 hud 3 over") << "what is being typed stays";
}

TEST_F(Navigation, TheRootClosesWhateverBelongsToAPage) {
  constexpr UIFileCID GUIDE = UIFileCID::InformationLayout, GAUGE = UIFileCID::EnergyGauge;
  // Two different marks keep a window from being closed: one outlives pages, the other belongs to
  // the place. The windows below carry neither.
  kv_UIMgr::INST->ckey_active(GUIDE)->outlivesPages = true;
  kv_UIMgr::INST->ckey_active(GAUGE)->belongToPlace();
  const auto windows = {UIFileCID::StoreBuy,     UIFileCID::StoreBuy_Confirm, UIFileCID::GuildInvite,
                        UIFileCID::UserInfoMini, UIFileCID::MiniMap,          UIFileCID::QuestIcon};
  for (const UIFileCID window : windows) kv_UIMgr::INST->ckey_active(window);
  navi().OnInactiveAll();
  for (const UIFileCID window : windows) EXPECT_FALSE(isOpen(window)) << int(window);
  EXPECT_TRUE(isOpen(GUIDE) && isOpen(GAUGE));
}

TEST_F(Navigation, TheWorldMapIsARootOfItsOwn) {
  node(6).setEmergency(true);
  navi().OnNavigationFunc(6);
  EXPECT_TRUE(awaitFade());
  EXPECT_EQ(state(), WORLD_ROOT);
  // Using the button has answered its alarm.
  EXPECT_FALSE(node(6).Emergency());

  navi().OnUI_Friend();
  EXPECT_EQ(state(), "[10 58] 0/0 hud 12 root over world");
  navi().OnUI_Root();
  EXPECT_EQ(state(), WORLD_ROOT);
  navi().OnUI_Formation();
  EXPECT_EQ(state(), "[124] 29/30 hud 11 over world");
  navi().OnUI_Root();
  EXPECT_EQ(state(), WORLD_ROOT);
  // Coming back from a page to the map is no change of place, so nothing fades.
  EXPECT_FALSE(awaitFade());

  kv_UIMgr::INST->ckey_active(UIFileCID::WorldmapMissionList);
  // The flag and the open list go together: returning to the root must keep screen 9 and leave
  // both nodes at 0.
  navi().setWorldMapMission(true);
  navi().OnUI_Formation();
  EXPECT_EQ(state(), "[9 10 124] 29/30 hud 11 over world");
  navi().OnUI_Root();
  EXPECT_EQ(state(), "[9 10] 0/0 hud 10 root world") << "no bar beside the list of missions";
  kv_UIMgr::INST->ckey_deActive(UIFileCID::WorldmapMissionList);

  navi().OnUI_Formation();
  robot.back();
  EXPECT_EQ(state(), HOME_ROOT) << "the back key leads past the world map";
  // Leaving the map also ends the state of its mission list, or the next visit would begin with
  // it.
  EXPECT_FALSE(navi().IsWorldMapMission());

  // The fade must be over before the next move, or the later check could mistake it for its own.
  awaitFade();
  navi().OnUI_WorldMap();
  awaitFade();
  // With false the map itself is left; without an argument the root would be the map again.
  navi().OnUI_Root(false);
  EXPECT_TRUE(awaitFade());
  EXPECT_EQ(state(), HOME_ROOT);
}

TEST_F(Navigation, TheWorldMapOfTheMetropolisOpensAtHomeOnce) {
  enter<Step_MetroPolis>();
  // The server keeps silent, so that the test decides when the player arrives at home.
  robot.server.next<CPacket_GOTO_HOMETOWN_REQ>().ignore();
  robot.server.settle(), robot.server.log();
  navi().OnUI_WorldMap();
  robot.server.settle();
  EXPECT_EQ(robot.server.log(), "GOTO_HOMETOWN_REQ ");
  // Returning to the city's root does not take the wish for the world map back, as the arrival
  // below shows.
  navi().OnUI_Root();
  EXPECT_EQ(state(), CITY_ROOT);

  enter<Step_Hometown>();
  EXPECT_EQ(state(), WORLD_ROOT);
  // The wish has been used up: leaving the map ends at home.
  navi().OnUI_Root(false);
  EXPECT_EQ(state(), HOME_ROOT);

  // Refused, and then just home.
  enter<Step_MetroPolis>();
  navi().OnUI_WorldMap();
  // Going home by this button replaces the wish for the map, so the arrival shows the plain root.
  navi().OnNavigationFunc(NaviNodeId::CITY_TO_HOME);
  enter<Step_Hometown>();
  EXPECT_EQ(state(), HOME_ROOT);
}

TEST_F(Navigation, TheRoadsBetweenTheTownsClearTheirMarks) {
  int journeys = 0;
  // The hook lives in a singleton and is put back at the end, or later tests would call into this
  // counter.
  const auto hook = std::exchange(PlaceHooks::INST().goToMetropolis, [&](int) { ++journeys; });
  robot.server.next<CPacket_GOTO_HOMETOWN_REQ>().ignore();
  robot.server.settle(), robot.server.log();
  kv_NetworkUtil::SwitchVirtualServer();  // the real server hears of it all the same
  for (const int road : {113, 114, 115}) {
    node(road).setEmergency(true);
    navi().OnNavigationFunc(road);
    EXPECT_FALSE(node(road).Emergency()) << road;
  }
  robot.server.settle();
  // The three roads divide up: one asks the server for the way home, and two go through the hook.
  EXPECT_EQ(robot.server.log(), "GOTO_HOMETOWN_REQ ");
  EXPECT_EQ(journeys, 2);
  PlaceHooks::INST().goToMetropolis = hook;
}

TEST_F(Navigation, TheEditingLayersReplaceEachOtherAndLeaveAtTheRoot) {
  // The second round shows that leaving at the root has cleared the way for the layers to start
  // again.
  for (int round = 0; round < 2; ++round) {
    navi().OnNavigationFunc(8);
    EXPECT_TRUE(runs<Step_HomeTown_Deco>());
    navi().OnUI_Building();
    EXPECT_TRUE(runs<Step_HomeTown_Building>() && !runs<Step_HomeTown_Deco>());
    EXPECT_TRUE(state().ends_with("] 0/0 hud 3 root")) << state();
    navi().OnUI_Root();
    EXPECT_FALSE(runs<Step_HomeTown_Building>());
  }
}

TEST_F(Navigation, TheRootLocksTheGuildsButtonsForWhoeverHasNone) {
  kv_UserDB::GuildModel().ClearAll();
  // The buttons are judged on the way to the root, so a change of the guild shows only after this
  // call.
  navi().OnUI_Root();
  for (const int button : {172, 173, 174}) EXPECT_FALSE(node(button).IsEnabled()) << button;
  kv_UserDB::GuildModel().OnRecvInfo({.m_wstrGuildName = "Herons", .m_sMemberCount = 1, .m_sMaxMemberCount = 9});
  navi().OnUI_Root();
  for (const int button : {172, 173, 174}) EXPECT_TRUE(node(button).IsEnabled()) << button;
}

TEST_F(Navigation, OutsideTheTownsNothingClosesAndTheHudStays) {
  navi().OnUI_Reinforce();
  // Without a running town the handler opens screens on top of each other: 58, 17 and 107 join 127
  // while the HUD set stays 3.
  robot.client().LeaveRunning();
  navi().OnUI_Friend();
  navi().OnUI_Equip();
  EXPECT_EQ(state(), "[17 58 127] 19/20 hud 3 over");
  navi().OnUI_DragonStoneStore();
  EXPECT_EQ(state(), "[17 58 107 127] 19/20 hud 3 over");
  navi().OnUI_Root();
  // Even the root closes nothing here; just the lower node goes back to 0.
  EXPECT_EQ(state(), "[17 58 107 127] 19/0 hud 3 over");
}

TEST_F(Navigation, TheTermsOpenAsAPageOnceTheirAddressIsKnown) {
  navi().OnUI_Terms();
  EXPECT_FALSE(WebViewHelper::IsOpenWebView());
  // Served by the test's own web server, so the page can open without the outside world.
  ItemrendererPolicyTab::OptionETC_UseAgreeMentPageUrl = robot.rig().web().address() + "/pages/terms";
  navi().OnUI_Terms();
  EXPECT_TRUE(WebViewHelper::IsOpenWebView());
  // The page lies over the root and counts neither as a screen nor as a node.
  EXPECT_EQ(state(), HOME_ROOT);
}

}  // namespace
