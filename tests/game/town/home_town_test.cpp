/*
 * Leads a signed-in robot through the home town: it taps people and buildings, pushes server
 * messages, and reads the result from entities, menu nodes, effects and portraits. Most tests
 * follow one pattern: prepare the sample server's account, sign in, push or tap, let server and
 * client run on, then compare. What is prepared in the account must come before signing in. Table
 * rows and hooks are shared beyond a single test, so changes to them are confined to a scope or
 * put back.
 */
#include <nlohmann/json.hpp>
#include <set>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "effect/effect_mgr.h"
#include "files/local_storage.h"
#include "game/items/crafting/craft_openings.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/place_hooks.h"
#include "game/town/entities/event_npcs.h"
#include "game/town/entities/home_worker.h"
#include "model/equip_manager.h"
#include "player/status_model.h"
#include "protocol/login_session.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "render/texture_proxy.h"
#include "support/changed_row.h"
#include "support/journeys/home_view.h"
#include "support/journeys/ranked_player.h"
#include "support/journeys/signing_robot.h"
#include "support/journeys/speech_reader.h"
#include "support/journeys/web_view_hand.h"
#include "ui/ui_mgr.h"
#include "world/actors/equip_item_status.h"

namespace {

using namespace HomeView;

int level(std::string_view name) { return BuildingLevelCID::names().value(name); }
int person(std::string_view name) { return NPCCID::names().value(name); }
bool isMarked(const kv_FsmEntity* entity) { return kv_EffectMgr::INST->IsHasOwner(entity); }

TEST(HomeJourney, ThePlayerReadsTheNewsWalksRoundAHouseAndVisitsTheForge) {
  SigningRobot robot({.phone = true});
  robot.startAtLogin();
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until([] { return showsWebView() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(500);
  robot.picture("news");
  closeNews(robot);
  robot.wait(500);
  robot.picture("Brookhollow");
  EXPECT_FALSE(showsWebView());

  // Taps a place on the ground and follows the player until it stands. The short wait lets the
  // walk begin; otherwise the player would still count as standing and the check would end at
  // once.
  const auto walkTo = [&](const kv_Vector3D& target) {
    robot.tapAt(onScreen(target));
    robot.wait(200);
    int blocked = 0;  // corners may be cut
    robot.until([&] {
      // Counts the polls that find the player on blocked ground. Up to seven are allowed on the
      // way, but the final place must be free and less than 33 from the target.
      blocked += town().World()->CheckCollision(player().CurPos()) != 0;
      return isStanding();
    });
    EXPECT_LT(blocked, 8);
    EXPECT_EQ(town().World()->CheckCollision(player().CurPos()), 0u);
    EXPECT_LT(qd_Vector3DHelper::Dist2D(player().CurPos(), target), 33);
  };
  const Home_Npc& maud = *npc("maud");
  // Stops 64 short of her instead of tapping her, so she has to speak without having been tapped.
  walkTo(maud.CurPos() - kv_Vector3D{0, 64, 0});
  robot.until([&] { return speechBubbles().contains(maud.ID()); });
  robot.wait(500);
  robot.picture("Maud speaks");

  const kv_Vector3D forge = building("forge_1")->CurPos();
  walkTo({forge.x - 40, forge.y - 130, 0});
  robot.picture("before the forge");
  walkTo({forge.x - 200, forge.y + 60, 0});
  robot.picture("beside the forge");

  robot.tapAt(onScreen(forge, 60));
  robot.wait(200);
  robot.picture("on the way");
  robot.until([] { return qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID == level("forge_1"); });
  EXPECT_LT(qd_Vector3DHelper::Dist2D(player().CurPos(), forge), 64);
  robot.wait(300);
  robot.picture("at the forge");

  robot.back();
  robot.tap("Town");
  robot.until([&] { return robot.sees("Forge"); });
  robot.wait(300);
  robot.picture("buildings");
}

TEST(HomeTown, ADoubleTapOnSomebodyIsForThemThoughTheViewMovesOn) {
  SigningRobot robot;
  robot.signIn();
  const Home_Npc& wren = *npc("wren");
  const auto tapWren = [&] {
    // Clears what the player still has reserved, so no earlier walk pulls it away from its new
    // place. From there a tap on Wren makes the player walk, and the view moves with it.
    player().Reserve_Clear();
    player().ResetPos({wren.CurPos().x + 200, wren.CurPos().y - 150, 0});
    robot.wait(1500);
    // The point is worked out before the tap and kept. When the second touch comes, the view has
    // moved and Wren may no longer be under it.
    const kv_Point spot = onScreen(wren.CurPos(), 20);
    robot.tapAt(spot);
    robot.wait(100);
    return spot;
  };
  kv_Point spot = tapWren();
  // Begins like the second tap, 42 beside the first, but the finger then moves by 300 and stays
  // down. So it counts as a drag: the player ends more than 100 to the right of Wren and no talk
  // opens.
  robot.pressAt({spot.x + 42, spot.y});
  robot.moveTo({spot.x + 300, spot.y}, 300);
  robot.wait(1500);
  robot.release();
  EXPECT_GT(player().CurPos().x, wren.CurPos().x + 100) << "but a drag leads the player";
  EXPECT_FALSE(robot.sees("Skip"));

  spot = tapWren();
  robot.tapAt({spot.x + 42, spot.y});
  robot.until([&] { return robot.sees("Skip"); });
}

TEST(HomeTown, ATapChoosesWhoIsInFrontAndIsUsedUpByIt) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.server.account("veteran").m_vecInteraction.push_back({NpcInterractionCID::names().value("maud_praises")});
  robot.signIn();
  Home_Building& hall = *building("town_hall_1");
  Home_Npc& maud = *npc("maud");
  const auto begin = [&](double mauds, const kv_Vector3D& players) {
    player().Reserve_Clear();
    player().ResetPos(players);
    // Puts Maud at the hall's own x, shifted only in y, so that both lie under the same tap.
    maud.ResetPos({hall.CurPos().x, hall.CurPos().y + mauds, 0});
    robot.wait(1500);  // until the marks of the last tap are over
  };
  const kv_Vector3D square{864, 1020, 0};
  const auto tapMaud = [&] { robot.tapAt(onScreen(maud.CurPos(), 20)); };

  // The smaller y is in front: at -10 from the hall the tap finds Maud, at 10 it finds the hall.
  begin(-10, square);
  tapMaud();
  EXPECT_TRUE(isMarked(&maud));
  EXPECT_FALSE(isMarked(&hall));
  begin(10, square);
  tapMaud();
  EXPECT_TRUE(isMarked(&hall));

  // While the finger stays, the player goes on to her, and not to the finger.
  begin(-60, {hall.CurPos().x, hall.CurPos().y - 200, 0});
  // The press lands on her and the finger then slides away to 100,300. The touch already belongs
  // to her, so the player still ends within 80 of her.
  robot.pressAt(onScreen(maud.CurPos(), 20));
  robot.moveTo({100, 300}, 100);
  robot.wait(1500);
  robot.release();
  EXPECT_LT(qd_Vector3DHelper::Dist2D(player().CurPos(), maud.CurPos()), 80);

  robot.pinch({280, 160}, 100, 140);
  robot.wait(100);
  EXPECT_FALSE(isMarked(&hall) || isMarked(&maud));

  const kv_Vector3D stood = player().CurPos();
  // With another screen open the tap must not reach the ground. The same tap after the return to
  // the root moves the player, which proves that the point itself was a good one.
  NaviHandler::INSTANCE().OnUI_PCInfo();
  robot.tapAt({200, 250});
  robot.wait(500);
  EXPECT_EQ(player().CurPos(), stood);
  NaviHandler::INSTANCE().OnUI_Root();
  robot.wait(500);
  robot.tapAt({200, 250});
  robot.wait(300);
  EXPECT_NE(player().CurPos(), stood);
}

TEST(HomeTown, FollowsItsRecordsAndSendsThePlayerOnAfterItHasGone) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const auto tell = [&](kv_MessageView notice) {
    robot.server.push("veteran", notice);
    robot.wait(300);
  };
  const auto people = [] {
    return kv_EntityFactory::Running()->Find_All([](auto& entity) { return dynamic_cast<Home_Npc*>(&entity); }).size();
  };
  const std::size_t before = people();
  for (int twice = 0; twice < 2; ++twice) tell(CPacket_HOMETOWN_ADD_NPC_NOTIFY{.m_NPCData = {70, person("lena")}});
  EXPECT_EQ(people(), before + 1);
  tell(CPacket_HOMETOWN_DELETE_NPC_NOTIFY{.m_NPCCID = person("lena")});
  EXPECT_EQ(people(), before);

  Home_Building* const forge = building("forge_1");
  const auto workersAt = [](const Home_Building* place) {
    return HomeTown_WorkerManager::INST->GetWorkerByBuildingUId(place->ID()).size();
  };
  EXPECT_EQ(workersAt(building("town_hall_1")), 0u);
  // The level changes on the existing building: the lookup by the new level gives the same
  // pointer, and the town's forge level follows. A mark and one worker are then found at it.
  tell(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{.m_BuildingData = {forge->GetNetPropUID(), level("forge_2")}});
  EXPECT_EQ(building("forge_2"), forge);
  EXPECT_EQ(forge->BuildLevel(), 2);
  EXPECT_EQ(Step_Hometown::homeForgeLevelCID(), level("forge_2"));
  EXPECT_TRUE(isMarked(forge));
  EXPECT_EQ(workersAt(forge), 1u);
  robot.picture("a new forge");
  tell(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{.m_BuildingData = {900, 9999}});  // no such level

  // Its first free uid is taken.
  kv_HometownModel& model = kv_UserDB::HometownModel();
  // The count plus one would be the natural uid for a new building. The flower bed takes it first,
  // so with five records the bed gets 6 and the store has to get 7.
  const std::uint32_t next = model.BuildingDataCnt() + 1;
  model.AddAdornData({next, PropCID::names().value("flower_bed"), {700, 1000}});
  Step_Hometown::ArrHomebuildingLevelCIDList() = {level("weapon_store_1")};
  model.AddNpcData({});
  robot.wait(100);
  EXPECT_EQ(model.GetBuildingData(level("weapon_store_1"))->m_PropUID, next + 1);

  // Kept before the notice, since the building must not be touched once it is deleted.
  const std::uint32_t left = forge->ID();
  tell(CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{forge->GetNetPropUID()});
  EXPECT_TRUE(HomeTown_WorkerManager::INST->GetWorkerByBuildingUId(left).empty());

  const int mission = MissionCID::names().value("forest_01");
  {
    // Two demands are tried in turn, an entering value of a million and then base level 99. The
    // row has its old values again after the block, which is why the same mission can start below.
    const ChangedRow row(kv_DataFactory::MissionEx().Get(mission));
    row->m_Condition.m_nEntering_Brem = 1'000'000;
    EXPECT_FALSE(town().OnStartMission(mission));
    row->m_Condition.m_nEntering_Brem = 0;
    row->m_Condition.m_eEntering_Condition_Type = MissionConditionType::BaseLv;
    row->m_Condition.m_nEntering_Condition_Value = 99;
    EXPECT_FALSE(town().OnStartMission(mission));
    EXPECT_FALSE(town().OnStartMission(9999) || town().OnStartFishing(9999));
  }
  EXPECT_FALSE(qd_LoadingBarHelper::NowLoading());
  EXPECT_TRUE(town().OnStartMission(mission));
  // The town is left right after the mission has been started, and the request to check it must
  // still go out.
  robot.client().LeaveRunning();
  robot.until([&] { return robot.server.log().find("CHECK_REQUIRE_MISSION_EX_REQ") != std::string::npos; });
}

// A server can send any number.
TEST(HomeTown, ManyNoticesAtOncePlaceItsPeopleOnce) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  int marked = 0;  // of its people, once they are placed
  auto& mark = PlaceHooks::INST().markNpc;
  // The usual hook is put aside and restored at the end, because the instance outlives this test
  // and the lambda counts into a local.
  const auto usual = std::exchange(mark, [&](int, int) { ++marked; });
  const auto markedBy = [&](int notices) {
    marked = 0;
    for (int i = 0; i < notices; ++i) kv_UserDB::HometownModel().AddNpcData({});
    robot.wait(100);
    return marked;
  };
  // One notice gives the measure. A hundred in a row must lead to the same number of marks, so the
  // town has to place its people once for the whole batch and not once per notice.
  const int byOne = markedBy(1);
  EXPECT_GT(byOne, 0);
  EXPECT_EQ(markedBy(100), byOne);
  mark = usual;
}

TEST(HomeTown, FriendPointsAreTakenOnceAndVisitorsStandOnPlacesOfTheirOwn) {
  SigningRobot robot({.width = 568, .height = 320});
  auto& user = robot.server.account("veteran").m_User.m_UserBasicInfo;
  user.m_nReceiveFriendPoint = 30;
  user.m_usFriendPointReceiveCount = 3;
  RankedPlayer rankings;
  rankings.add(1, 3), rankings.add(2, 3), rankings.add(3, 0);
  robot.signIn();
  robot.picture("friend points");
  robot.tap("Thanks");
  EXPECT_EQ(rankings.take(), "list 1=130 2=230 ");
  EXPECT_FALSE(kv_UserDB::UserStatusModel().IsValidReceiveFP());

  // Three places, given out in turn.
  const auto place = [](std::string_view name) {
    // Only the visitor is disposed of again; the place it was given stays taken under its cid. No
    // visitor at all gives the default point, which therefore stands for no place.
    const auto visitor = EntityHelper::Create_GameEvent_HOME_NPC(0, person(name));
    const kv_Point at = visitor ? kv_Point(visitor->CurPos().x, visitor->CurPos().y) : kv_Point();
    kv_SafeDispose(visitor.get());
    return at;
  };
  EntityHelper::Clear_GameEvent_HOME_NPC_POS();
  const kv_Point first = place("maud"), second = place("ilse"), third = place("wren");
  EXPECT_TRUE(first != second && second != third && first != third && third != kv_Point());
  EXPECT_EQ(place("tobias"), kv_Point());
  // Frees the place by cid, so the next newcomer gets exactly the one Ilse had. Maud still holds
  // hers and is not given a second.
  EntityHelper::Delete_GameEvent_HOME_NPC_POS(person("ilse"));
  EXPECT_EQ(place("tobias"), second);
  EXPECT_EQ(place("maud"), kv_Point()) << "has a place";
}

TEST(HomeTown, ThreeVisitorsStandAndTheFourthWaits) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const auto visitorsAfter = [&](std::initializer_list<std::string_view> invited) {
    CPacket_GAME_EVENT_NOTIFY notice;
    for (const std::string_view name : invited)
      notice.m_GameEventDataListVec.push_back({.m_sEventType = GameEventType::NPC, .m_EventCID = person(name)});
    robot.server.push("veteran", notice);
    robot.server.settle();
    robot.wait(100);
    std::set<std::string_view> names;
    for (const auto& visitor : town().EntityFactory()->Find_All(
             [](auto& entity) { return dynamic_cast<GameEvent_Home_Npc*>(&entity) != nullptr; }))
      names.insert(NPCCID::names().name(visitor->CID()));
    return names;
  };
  // Maud is named twice but takes one place, so Wren gets the third and Tobias waits until Maud is
  // no longer invited.
  EXPECT_EQ(visitorsAfter({"maud", "ilse", "maud", "wren", "tobias"}),
            (std::set<std::string_view>{"maud", "ilse", "wren"}));
  EXPECT_EQ(visitorsAfter({"ilse", "wren", "tobias"}), (std::set<std::string_view>{"ilse", "wren", "tobias"}));
}

TEST(HomeTown, ItsMenuMarksMissionsAsSoonAsTheyOpenOrAreUrgent) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const auto marksAfter = [&](kv_MessageView notice) {
    robot.server.push("veteran", notice);
    robot.server.settle();
    robot.wait(100);
    const NaviNode &world = *NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_WORLD),
                   &city = *NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_TO_CITY);
    // The part before the bar is for the world node, the part after it for the city. An emergency
    // hides a plain alarm: a world node with both gives "!".
    return std::string(world.Emergency() ? "!" : world.Alarm() ? "new" : "") + '|' + (city.Emergency() ? "!" : "");
  };
  const auto urgent = [](int kind) {
    return CPacket_GAME_EVENT_NOTIFY{{{.m_sEventType = kind, .m_EventCID = 1, .m_bIsEmergency = true}}};
  };
  kv_UIMgr::INST->ckey_force_sleep(UIFileCID::Worldmap);  // as after a tour of many pages
  EXPECT_EQ(marksAfter(urgent(GameEventType::SINGLE_MISSION)), "!|");
  EXPECT_TRUE(NaviManager::INSTANCE().GetNode(NaviNodeId::CITY_TO_HOME)->Emergency());
  NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_WORLD)->setEmergency(false);  // the player has looked
  const NpcInterractionCID talk = NpcInterractionCID::names().value("wren_talks");
  EXPECT_EQ(marksAfter(CPacket_UPDATE_QUEST_STATUS_NOTIFY{}), "new|");
  EXPECT_EQ(marksAfter(CPacket_ADD_NPC_INTERACTION_RES{.m_InteractionCID = talk}), "new|");
  EXPECT_EQ(marksAfter(urgent(GameEventType::MULTI_MISSION)), "new|!");
  EXPECT_TRUE(NaviManager::INSTANCE().GetNode(NaviNodeId::WORLD_TO_CITY)->Emergency());

  // All have been seen but one, for which the player lacks a level.
  CPacket_LEVEL_UP next{.m_UserUID = kv_UserDB::UserStatusModel().UID()};
  next.m_LoginUserData = robot.server.account("veteran").m_User;
  // The mission is made to need the very level that the packet will bring. A player at level 10
  // gets 11 here, and the row asks for 11, so the mark must wait for the level-up.
  const int level = ++next.m_LoginUserData.m_UserBasicInfo.m_sLevel;
  const ChangedRow wood(kv_DataFactory::MissionEx().Get(MissionCID::names().value("forest_02")));
  wood->m_Condition.m_nOpen_Condition_ValueA = level;
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  for (const auto& mission : kv_DataFactory::MissionEx())
    if (mission.m_cidKey != wood->m_cidKey)
      storage.Set(kv_StorageType::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(mission.m_cidKey), "play");
  for (const auto& place : kv_DataFactory::FishingPlaceInfo())
    storage.Set(kv_StorageType::E_STORAGE_TYPE_FISHING_STATE, std::uint32_t(place.m_cidKey), "play");
  // With the others stored as played, forest_02 alone can light the mark, and it is still closed.
  EXPECT_EQ(marksAfter(CPacket_GAME_EVENT_NOTIFY{}), "|");
  EXPECT_EQ(marksAfter(next), "new|");

  wood->m_Condition.m_eOpen_Condition_TypeA = MissionConditionType::NPCInteraction;
  wood->m_Condition.m_Open_Condition_StrA = "maud_praises";
  EXPECT_EQ(marksAfter(CPacket_GAME_EVENT_NOTIFY{}), "|");
  const NpcInterractionCID praise = NpcInterractionCID::names().value("maud_praises");
  EXPECT_EQ(marksAfter(CPacket_NPC_INTERACTION_INFO_RES{.m_InteractionDataVec = {{praise}}}), "new|");
}

TEST(HomeTown, ItsMenuHasItsMarksAlsoWhenItIsMadeAnew) {
  SigningRobot robot({.width = 568, .height = 320});
  robot.server->world().m_vecGameEvent = {
      {.m_sEventType = GameEventType::SINGLE_MISSION, .m_EventCID = 1, .m_bIsEmergency = true}};
  robot.signIn();
  const auto marks = [] {
    const auto node = [](int key) -> NaviNode& { return *NaviManager::INSTANCE().GetNode(key); };
    // In order: an emergency on the way to the world, a bonus at the lottery, an alarm at the
    // forge and one on the buildings button.
    return std::array{node(NaviNodeId::HOME_WORLD).Emergency(), node(NaviNodeId::HOME_LOTTERY).Bonus(),
                      node(NaviNodeId::FORGE).Alarm(),
                      HudManager::INSTANCE().GetHUDItem(HudItemId::BUILDINGS)->Alarm()};
  };
  const auto makeAnew = [&] {  // as on the way to a host on another server
    kv_LoginSession()->restoreNavigationAndHud();
    robot.wait(100);
  };
  EXPECT_EQ(marks(), (std::array{true, true, true, true}));
  makeAnew();
  EXPECT_EQ(marks(), (std::array{true, true, true, true}));

  // The player has read of the recipes elsewhere.
  for (const auto& recipe : kv_DataFactory::CraftInfo()) CraftOpenings::markSeen(recipe.m_cidKey);
  makeAnew();
  // The last two marks depend on unseen recipes and go out; the first two have other sources and
  // stay.
  EXPECT_EQ(marks(), (std::array{true, true, false, false}));
}

TEST(HomeTown, ThePlayerAndItsPortraitsFollowItsClothes) {
  constexpr std::uint32_t FIRST = 900, SECOND = 901, FELLOWS = 902;
  SigningRobot robot({.width = 568, .height = 320});
  robot.signIn();
  const std::uint32_t uid = player().ID();
  const ItemCID dress = ItemCID::names().value("festival_dress"), hat = ItemCID::names().value("straw_hat");
  const auto tell = [&](kv_MessageView notice) {
    robot.server.push("veteran", notice);
    robot.server.settle();
    robot.wait(50);
  };
  const auto wears = [](std::uint32_t item) { return player().EquipItemStatus()->GetEquipItem(item) != nullptr; };
  robot.until([] { return player().Snapshot() && player().ConvSnapshot(); });

  // Held during the wait, so a new portrait can be told from the old one by its pointer.
  kv_Ref face = player().ConvSnapshot();
  tell(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{uid, 0, {{dress, FIRST, uid}}});
  // This hat belongs to the next uid, so the player must not put it on though the notice arrives
  // here.
  tell(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{uid, 0, {{hat, FELLOWS, uid + 1}}});
  EXPECT_TRUE(wears(FIRST) && !wears(FELLOWS));
  robot.until([&] { return player().ConvSnapshot() && player().ConvSnapshot() != face.get(); });

  // Another dress within the second is shown once all has been put on anew.
  tell(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{uid, {{dress, FIRST, uid}}});
  tell(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{uid, 0, {{dress, SECOND, uid}}});
  EXPECT_TRUE(wears(SECOND) && !wears(FIRST));
  robot.wait(400);
  // Soon after the second change the portrait is expected to rest for 200 more, and only then to
  // be replaced.
  face = player().ConvSnapshot();
  robot.wait(200);
  EXPECT_EQ(player().ConvSnapshot(), face.get());
  robot.until([&] { return player().ConvSnapshot() && player().ConvSnapshot() != face.get(); });

  // What was worn leaves nothing behind, however often it has been changed.
  constexpr std::uint32_t BLADE = 903, HAT = 904;
  const auto lookOf = [](const kv_FsmEntity& person) {
    std::string parts;
    // Joins the source paths of the material sets in use, skipping empty slots, so two looks can
    // be compared as text.
    for (const auto& set : kv_EquipManager::INST->GetEquipArgs(person.GetEquipID())->mMatsetList)
      if (set && set->core()) parts += set->core()->GetURL() + ' ';
    return parts;
  };
  const auto look = [&] { return lookOf(player()); };
  EXPECT_NE(lookOf(*npc("maud")), "");
  const CEquipItemData blade{ItemCID::names().value("brook_sword"), BLADE, uid};
  tell(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{uid, {{ItemCID::names().value("notched_sword"), 101, uid}}});
  const std::string unarmed = look();
  tell(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{uid, 0, {blade}});
  const std::string armed = look();
  EXPECT_NE(armed, unarmed);
  // A hat put on and taken off three times must leave the same parts in the same order as before.
  for (int i = 0; i < 3; ++i) {
    tell(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{uid, 0, {{hat, HAT, uid}}});
    tell(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{uid, {{hat, HAT, uid}}});
  }
  EXPECT_EQ(look(), armed);
  tell(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{uid, {blade}});
  robot.wait(200);
  EXPECT_EQ(look(), unarmed);
  robot.picture("unarmed");

  const int sword = ItemAppearanceCID::names().value("notched_sword");
  EXPECT_TRUE(player().TryToEquipItemAppearance(sword));
  ChangedRow row(kv_DataFactory::ItemBaseInfo().Get(ItemCID::names().value("notched_sword")));
  // A class other than the player's own is needed here, and its cid plus one is such.
  row->m_cidRequire_Class = kv_UserDB::UserStatusModel().ClassCID() + 1;
  EXPECT_FALSE(player().TryToEquipItemAppearance(sword));
}

}  // namespace
