// The home town, the world and the city.
#include "app/screen_tour/screen_tour.h"
#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/multiplayer/invitation_screens.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/places/mission_requests.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/metropolis/user_info_screen.h"
#include "game/town/step_hometown.h"
#include "game/worldmap/reward_preview_screen.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/peer.h"
#include "support/sample_items.h"

// Tours the places: building and decorating at home, the world map with its missions and fishing,
// and the city with its shops, matches and waiting room. It moves about as a player would, with
// taps on the map and the navigation bar, and enters data directly where another player or a
// server would have to act. The city needs the second player hazel, whom arrive() has set up. It
// also calls the guild hall's tour, and goes home at the end because the missions that follow in
// the tour start from there.
static const kv_MissionExInfoType& nightWatch() {
  return *kv_DataFactory::MissionEx().Get(MissionCID::names().value("night_watch"));
}

void ScreenTour::tourHomeTown() {
  // These six are not opened by the tour: they have to be there already when the player stands at
  // home.
  look("the home town",
       {Id::QuestIcon, Id::EnergyGauge, Id::Achievement_icon, Id::NoticeIcon, Id::DunnetIcon, Id::ChattingDefault});
  navigation().OnUI_Building();
  see(Id::HometownBuildList);
  // The step exists once the building list is open. Placing a trial building brings up the
  // selection screen, which see() then waits for.
  client().FindFromClass<Step_HomeTown_Building>()->CreateTempBuildingEntity(
      BuildingLevelCID::names().value("old_oak_1"));
  see(Id::HometownBuildSelect);
  // Going back to the root ends building before decorating begins.
  navigation().OnUI_Root();
  navigation().OnUI_Deco();
  see(Id::HometownDecoPlacement);
  client().FindFromClass<Step_HomeTown_Deco>()->CreateTempAdornEntity(itemNamed("bench"));
  see(Id::DecoCounting);
  navigation().OnUI_Root();
}

void ScreenTour::tourWorld() {
  navigation().OnUI_WorldMap();
  see(Id::Worldmap);
  OnTheWorldmap::tapSpot(*this, "wolf_wood");
  see(Id::WorldmapMissionList);
  OnTheWorldmap::choose(*this, "Wolf wood");
  see(Id::WorldmapMissionStart);
  // The preview is closed again, as the start button lies on the screen beneath it.
  tap(Id::WorldmapMissionStart, "btn_reward_preview"), visit(Id::RewardPreview);
  tap(Id::WorldmapMissionStart, "btn_start");
  tap("Go"), visit(Id::FriendSkill);
  // The screens lie on top of each other, so the start screen is left before the list.
  leave(Id::WorldmapMissionStart);
  leave(Id::WorldmapMissionList);
  // A second spot opens the same list anew, this time with fishing in it.
  OnTheWorldmap::tapSpot(*this, "mill");
  tap("Go fishing"), visit(Id::FishingConfirm);
  leave(Id::WorldmapMissionList);
  navigation().OnUI_Root(false);
  navigation().OnUI_FishingMain(), visit(Id::FishingMain);
  navigation().OnUI_FishBook(), visit(Id::FishBook);
}

void ScreenTour::tourCity() {
  tap(TownRobot::naviButton(NaviNodeId::HOME_TO_CITY));
  until([&] { return Step_MetroPolis::running() && isOpen(Id::MiniMap); });
  awaitFreeInput();
  // The title appears some time after the mini map. It is awaited so that one look finds both.
  until([&] { return isOpen(Id::MapTitle); });
  wait(500);
  look("the city", {Id::MiniMap, Id::MapTitle});
  navigation().OnUI_Map(), visit(Id::Map);
  tap(TownRobot::hudItem(HudItemId::CHANNEL)), visit(Id::ChannelUI);
  // Hazel enters the city with a request of her own. The popup dereferences her figure, so the
  // client has to know her first.
  m_hazel->ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  until([] { return bool(CityRobot::userCalled("hazel")); });
  wake<UserInfoMini_UI>(Id::UserInfoMini, [](auto& popup) { popup.SetUser(*CityRobot::userCalled("hazel")); });
  visit(Id::UserInfoMini);

  navigation().OnUI_FellowSwitch(), see(Id::FellowSwitching);
  // This screen ignores the back key and is left through the HUD.
  leave(Id::FellowSwitching, TownRobot::hudItem(HudItemId::BACK));
  const int store = BuildingLevelCID::names().value("city_store_1");
  navigation().OnUI_StoreFellowPoint(kv_DataFactory::BuildingLevelInfoData().Get(store)), visit(Id::StoreFellowPoint);

  navigation().OnUI_MultiMatch();
  see(Id::MultiMatch);
  // The brief is opened directly on the list with the mission night_watch, so no match from other
  // players is needed.
  screen<MultiMatch_UI>(Id::MultiMatch).ViewMultiBrief(nightWatch(), nullptr);
  visit(Id::MultiMissionBrief);
  leave(Id::MultiMatch);
  wake<Multi_WaitRoom_UI>(Id::MultiReady,
                          [](auto& room) { room.SetMissionInfo(nightWatch(), Multi_WaitRoom_UI::WAIT_MODE_FRIEND); });
  see(Id::MultiReady);
  tap(Id::MultiReady, "ID_btnFriend_0"), visit(Id::MultiFriend);
  kv_UIMgr::INST->ckey_deActive(Id::MultiReady);  // else whoever has led there does that
  // The invitation is filled in by hand as if hazel had sent it.
  wake<Multi_Invite>(Id::MultiInvite,
                     [](auto& icon) { icon.SetInviteInfo(nightWatch().m_cidKey, 0, 1, 1, "hazel", 0); });
  see(Id::MultiInvite);
  kv_UIMgr::INST->ckey_deActive(Id::MultiInvite);
  // This has to come before going home, since the guild hall is toured from the city.
  tourGuildHall();
  kv_MissionHelper::Send_GotoHometown();
  awaitHome();
}
