/*
 * Checks the mode in which the player builds, finishes, stops and tears down buildings, from the
 * taps to the commands that go out. The fixture prepares the account, signs in, starts recording
 * commands and enters the mode; after() then runs an action and returns what was sent. Other tests
 * push notices from the server and compare the model with the entities in the town. The scene, the
 * list and the dialogs are used both by taps and by direct calls. The last test needs no town and
 * checks the glide of the map by itself.
 */
#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "game/town/editing/build_list_screen.h"
#include "game/town/editing/linear_reducer.h"
#include "game/town/editing/step_hometown_building.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/hometown_messages.h"
#include "support/journeys/home_view.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"

namespace {

using namespace HomeView;

int level(std::string_view name) { return BuildingLevelCID::names().value(name); }

// A town without whetstone yard, and without Jasper and his hut. What the client sends stays unanswered.
struct BuildingMode : testing::Test {
  using Scene = Step_HomeTown_Building;

  BuildingMode() {
    Account& account = robot.server.account("veteran");
    std::erase_if(account.m_vecBuilding, [](auto& building) {
      return building.m_BuildingLevelCID == level("itemupgrade_1") ||
             building.m_BuildingLevelCID == level("HTown_Fishing_Trade_Lv1");
    });
    // Without its keeper the fishing hut can't be chosen in the list, which a test below relies
    // on.
    std::erase_if(account.m_vecResident,
                  [](auto& resident) { return resident.m_NPCCID == NPCCID::names().value("jasper"); });
    // The record is static and outlives a test, so what an earlier one left has to go.
    sent().clear();
    robot.signIn();
    kv_DefClientPacket::INST().onSends(note);
    enter();
  }
  void enter() {
    robot.tapHud(HudItemId::BUILD);
    robot.until([&] { return robot.isOpen(UIFileCID::HometownBuildList); });
  }

  // Static because note() is handed over as a plain function and has no fixture to write to.
  static std::vector<CPacket_HOMETOWN_COMMAND_REQ>& sent() {
    static std::vector<CPacket_HOMETOWN_COMMAND_REQ> commands;
    return commands;
  }
  static void note(CPacket_HOMETOWN_COMMAND_REQ& request) { sent().push_back(request); }

  // What it sends in the meantime, as "command cid uid x,y cash".
  template <class Act>
  std::string after(Act act) {
    // Must be set before the action, or the server would answer the request that the action sends.
    robot.server.next<CPacket_HOMETOWN_COMMAND_REQ>().ignore();
    act();
    // Leaves time for a late command, so that an empty result means that nothing was sent.
    robot.wait(200);
    std::string told;
    // The exchange empties the record for the next call. Commands are joined without a separator,
    // so a match with a single one also shows that no second one went out. Whatever was sent since
    // the record was last emptied is included, even if it came before the action.
    for (const CPacket_HOMETOWN_COMMAND_REQ& it : std::exchange(sent(), {}))
      told += fmt::format("{} {} {} {:.0f},{:.0f} {}", it.m_sCommand, int(it.m_ObjectCID), it.m_ObjectUID, it.m_vPos.x,
                          it.m_vPos.y, it.m_nCash);
    return told;
  }

  // Usable only while the mode is running, since the result of the search is dereferenced
  // unchecked.
  Scene& scene() { return *robot.client().FindFromClass<Scene>(); }
  // Hides the function of the same name in HomeView. The cast gives null for a preview that is not
  // a building, as well as for none at all.
  static Home_Building* preview() { return dynamic_cast<Home_Building*>(HomeView::preview()); }
  void awaitPreview() {
    robot.until([] { return preview() != nullptr; });
    robot.wait(100);
  }
  void dragPreview(const kv_Vector3D& to) { HomeView::dragPreview(robot, to, 20); }
  void tapOn(const Home_Building& building) {
    robot.tapAt(onScreen(building.CurPos(), 60));
    robot.wait(400);
  }

  TownRobot robot;
};

TEST_F(BuildingMode, ANewBuildingIsSentOnlyFromFreeGround) {
  EXPECT_FALSE(player().Visible() || player().Enabled());
  const int forge = Step_Hometown::homeForgeLevelCID();
  // A forge that is merely being placed must not pass for the one that stands, so the level stays
  // as it was.
  scene().CreateTempBuildingEntity(level("forge_2"));
  EXPECT_EQ(Step_Hometown::homeForgeLevelCID(), forge);
  scene().CancelCreateBuilding();
  EXPECT_FALSE(preview());

  const kv_Vector3D freeGround{800, 930, 0};
  scene().CreateTempBuildingEntity(level("old_oak_1"));
  awaitPreview();
  dragPreview(freeGround);
  robot.picture("an oak");
  EXPECT_FALSE(isRed(*preview())) << "its own ring of stones is not in its way";
  scene().CancelCreateBuilding();

  scene().CreateTempBuildingEntity(level("itemupgrade_1"));
  awaitPreview();
  dragPreview(building("alchemy_1")->CurPos());
  robot.picture("on the kitchen");
  EXPECT_TRUE(isRed(*preview()));
  // On occupied ground the confirmation sends nothing and the state stays STATE_NEW, so the same
  // preview can be dragged on to a better place.
  EXPECT_EQ(after([&] { scene().OkCreateBuilding(); }), "");
  EXPECT_EQ(scene().GetState(), Scene::STATE_NEW);
  tapOn(*building("alchemy_1"));
  EXPECT_EQ(building("alchemy_1")->mode(), Home_Building::NORMAL) << "can be chosen only while nothing is placed";

  dragPreview(freeGround);
  robot.picture("on free ground");
  EXPECT_FALSE(isRed(*preview()));
  // Read before the confirmation, which removes the preview. The command must carry the position
  // of the preview itself, with uid 0 because the building has none yet.
  const kv_Vector3D place = preview()->CurPos();
  EXPECT_EQ(after([&] { scene().OkCreateBuilding(); }),
            fmt::format("1 {} 0 {:.0f},{:.0f} 0", level("itemupgrade_1"), place.x, place.y));
  // The mode returns to normal as soon as the command is out; no answer comes here.
  EXPECT_EQ(scene().GetState(), Scene::STATE_NORMAL);
  EXPECT_FALSE(preview());
}

TEST_F(BuildingMode, TheListTellsWhatCanBeBuilt) {
  // Positions in the list; FISHING_HUT follows GREATEST_FORGE and is therefore 10.
  enum : int { TOWN_HALL, YARD = 3, GREATEST_FORGE = 9, FISHING_HUT };
  ListHand list(robot, {UIFileCID::HometownBuildList, "list_building"});
  robot.picture("list");
  EXPECT_EQ(Build_ListUI::GetBuildWith_BuildCID("town_hall"), list.control().GetItemRenderer(TOWN_HALL));
  EXPECT_FALSE(list.control().GetItemRenderer(TOWN_HALL)->IsEnable()) << "stands already";
  // A copy of the record with the next level, sent as the server would report it. The uid stays
  // the same, so it is the standing store that rises.
  CHometownBuildingData store = *kv_UserDB::HometownModel().GetBuildingData(level("general_store_1"));
  store.m_BuildingLevelCID = level("general_store_2");
  robot.server.push("veteran", CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{store});
  robot.wait(300);
  EXPECT_FALSE(Build_ListUI::GetBuildWith_BuildCID("general_store")->IsEnable()) << "its next level stands";

  list.tap(FISHING_HUT);
  robot.until(
      [&] { return robot.text(UIFileCID::HometownBuildList, "tooltip") == "Jasper's hut: fish in, stories out."; });
  robot.picture("nobody to keep it");
  EXPECT_EQ(list.control().selectedIndex(), -1);

  // Unlike the hut, a building that comes too early does open its dialog, but with the button
  // disabled and the required level shown.
  list.tap(GREATEST_FORGE);
  robot.until([&] { return robot.sees(Target::inPopup("btn_build")); });
  robot.wait(300);
  robot.picture("a level too early");
  EXPECT_FALSE(robot.control(Target::inPopup("btn_build")).IsEnable());
  EXPECT_EQ(robot.text(Target::inPopup("label_qualification_home_lv")), "30");
  robot.tap("Not now");
  robot.until([&] { return !robot.sees("Not now"); });

  list.tap(YARD);
  robot.until([&] { return robot.sees("Whetstone yard"); });
  robot.wait(300);
  robot.picture("the yard");
  // Going back must also clear the selection, so that a tap on the same entry opens the dialog
  // again.
  robot.back();
  robot.until([&] { return !robot.sees("Whetstone yard") && list.control().selectedIndex() == -1; });
  list.tap(YARD);
  robot.until([&] { return robot.sees("Whetstone yard"); });
  robot.server.push("veteran", CPacket_FISHING_CHANGE_LURE_RES{0, 0});  // any change of the status fills the list anew
  robot.wait(300);
  // The dialog has to outlive the refilled list and still know its building, or this tap would not
  // place the yard.
  robot.tap("Build");
  awaitPreview();
  EXPECT_EQ(preview()->BuildLevelCID(), level("itemupgrade_1"));
  EXPECT_FALSE(robot.isOpen(UIFileCID::HometownBuildList));
}

TEST_F(BuildingMode, WhatStandsIsFinishedStoppedAndTornDown) {
  Home_Building& kitchen = *building("alchemy_1");
  Home_Building& store = *building("general_store_1");
  tapOn(kitchen);
  robot.picture("finish");
  EXPECT_EQ(kitchen.mode(), Home_Building::EDIT);
  // Finishing is command 3 with m_nCash 1; below, stopping is 2 and tearing down is 5, both with
  // 0. Each names the building by its uid and leaves the cid and the position at zero.
  EXPECT_EQ(after([&] { robot.tap("Finish"); }), fmt::format("3 0 {} 0,0 1", kitchen.GetNetPropUID()));
  EXPECT_EQ(kitchen.mode(), Home_Building::NORMAL);

  tapOn(kitchen);
  robot.tap("Stop the work");
  robot.wait(400);
  robot.picture("stop");
  EXPECT_EQ(after([&] { robot.tap(Target::inPopup("btn_stop")); }),
            fmt::format("2 0 {} 0,0 0", kitchen.GetNetPropUID()));
  robot.wait(400);
  EXPECT_FALSE(robot.sees("Stop the work"));

  tapOn(kitchen);
  // Closing the dialog doesn't end the choice: the kitchen stays in EDIT until a tap on the store
  // takes it over.
  robot.tap(Target::inPopup("btn_x"));
  robot.wait(400);
  EXPECT_EQ(kitchen.mode(), Home_Building::EDIT);
  tapOn(store);
  EXPECT_EQ(kitchen.mode(), Home_Building::NORMAL);
  EXPECT_EQ(store.mode(), Home_Building::EDIT);
  robot.tap(Target::inPopup("btn_x"));
  robot.wait(400);

  scene().DelBuilding(store.BuildLevelCID());
  robot.wait(400);
  robot.picture("tear down");
  EXPECT_EQ(after([&] { robot.tap("Tear it down"); }), fmt::format("5 0 {} 0,0 0", store.GetNetPropUID()));
  // No building has this level, so there is nothing to choose, and neither confirmation may send a
  // command.
  scene().DelBuilding(9999);
  EXPECT_EQ(after([&] { scene().OkEditBuilding(), scene().OKDelBuild(); }), "") << "nothing is chosen";
}

// A finger rests on a building for a moment, and the dialog is there before it lifts.
TEST_F(BuildingMode, TheMapStaysWhileADialogIsOpen) {
  const auto camera = [] { return town().World()->CurPos(); };
  const kv_Vector3D before = camera();
  // Pressed without a release, so that the dialog opens while the finger is still down.
  robot.pressAt(onScreen(building("alchemy_1")->CurPos(), 60));
  robot.until([&] { return robot.sees("Finish"); });
  robot.wait(300);
  robot.release();
  const kv_Point start = onScreen(building("alchemy_1")->CurPos(), 200);
  // Would pull the map along if the dialog did not keep the touch from it.
  robot.dragAt(start, {start.x + 300, start.y - 100});
  robot.tap(Target::inPopup("btn_x"));
  robot.wait(400);
  // The pointer moves with no finger down. A drag that was begun under the dialog and not ended
  // would shift the map now.
  robot.moveTo({600, 200}, 200);
  robot.wait(200);
  EXPECT_EQ(camera(), before);
}

// By notices, by the menu and by a change of place.
TEST_F(BuildingMode, BuildingsAndTheTownMayGoMeanwhile) {
  // Kept in advance, as the entity is gone once the notice arrives.
  const std::uint32_t uid = building("alchemy_1")->GetNetPropUID();
  tapOn(*building("alchemy_1"));
  robot.server.push("veteran", CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{uid});
  robot.until([] { return !building("alchemy_1"); });
  // The dialog is still open although its building is gone; the tap must find nothing to finish.
  EXPECT_EQ(after([&] { robot.tap("Finish"); }), "");

  // The menu is used from each state in turn: with nothing chosen, with a preview, and with a
  // building in EDIT. It must always clear up the same things and give the player back. As it
  // leaves the mode, enter() prepares the next round.
  for (const int state : {Scene::STATE_NORMAL, Scene::STATE_NEW, Scene::STATE_EDIT}) {
    if (state == Scene::STATE_NEW) scene().CreateTempBuildingEntity(level("itemupgrade_1"));
    if (state == Scene::STATE_EDIT) tapOn(*building("general_store_1"));
    NaviHandler::INSTANCE().OnUI_Root();
    robot.wait(400);
    EXPECT_TRUE(player().Visible() && player().Enabled());
    EXPECT_FALSE(preview() || robot.sees("Finish") || robot.isOpen(UIFileCID::HometownBuildList));
    EXPECT_EQ(building("general_store_1")->mode(), Home_Building::NORMAL);
    enter();
  }
  scene().CreateTempBuildingEntity(level("itemupgrade_1"));
  robot.client().LeaveRunning();
  robot.wait(100);
  // Searched directly, because scene() would dereference the null that is expected here.
  EXPECT_FALSE(robot.client().FindFromClass<Scene>());
}

TEST_F(BuildingMode, TheTownFollowsEveryAnswer) {
  const kv_HometownModel& model = kv_UserDB::HometownModel();
  const int flowers = PropCID::names().value("flower_bed");
  // Delivers one message and then compares the uids in the model with those of the entities, so
  // every call below is a check even without an EXPECT after it.
  const auto tell = [&](kv_MessageView message) {
    robot.server.push("veteran", message);
    robot.server.settle();
    robot.wait(300);
    std::vector<std::uint32_t> records, standing;
    std::vector<const CHometownBuildingData*> buildings;
    std::vector<const CHometownAdornmentData*> decorations;
    model.GetBuildingDataRefList(buildings);
    model.GetAdormentDataRefList(decorations);
    for (const auto* record : buildings) records.push_back(record->m_PropUID);
    for (const auto* record : decorations) records.push_back(record->m_PropUID);
    kv_EntityFactory::Running()->ForEach_All([&](kv_IEntity& entity) {
      const auto* const owned = dynamic_cast<const Home_CoreEntity*>(&entity);
      // Ids below that of prop uid 0 don't come from a prop uid and have no record to match.
      if (owned && owned->ID() >= Home_CoreEntity::GetUIDByPropUID(0)) standing.push_back(owned->GetNetPropUID());
      return true;
    });
    // The two sides may come in different orders. Duplicates are kept, so a second entity for one
    // record shows up as a difference.
    std::ranges::sort(records);
    std::ranges::sort(standing);
    EXPECT_EQ(records, standing);
  };
  // The default vector stands for "no such entity", so a thing placed at exactly that point would
  // look absent.
  const auto place = [&](std::uint32_t uid) {
    const auto* const entity = kv_EntityFactory::GetInRunning(Home_CoreEntity::GetUIDByPropUID(uid));
    return entity ? entity->CurPos() : kv_Vector3D();
  };
  // Read before the notice, which carries no uid: the client gives the new building this number
  // itself. The kitchen's dialog is opened next and stays open through the following messages.
  const std::uint32_t next = model.nextBuildingUid();
  tapOn(*building("alchemy_1"));
  tell(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{.m_BuildingLevelCID = {level("itemupgrade_1")}});
  EXPECT_EQ(building("itemupgrade_1")->GetNetPropUID(), next);
  EXPECT_EQ(building("itemupgrade_1")->CurPos(), (kv_Vector3D{1200, 816, 0})) << "where its row says";

  for (int twice = 0; twice < 2; ++twice) tell(CPacket_HOMETOWN_ADORNMENT_SET_RES{0, {1005, {flowers}, {700, 1000}}});
  tell(CPacket_HOMETOWN_ADORNMENT_MOVE_RES{0, 1005, {720, 980}});
  EXPECT_EQ(place(1005), (kv_Vector3D{720, 980, 0}));
  tell(CPacket_HOMETOWN_ADORNMENT_MOVE_RES{0, 77, {720, 980}});
  tell(CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES{0, 1005});
  EXPECT_EQ(place(1005), kv_Vector3D());
  // The withdrawal has already removed 1005, so this delete meets a uid that is gone.
  tell(CPacket_HOMETOWN_ADORNMENT_DELETE_RES{0, 1005});

  robot.tap(Target::inPopup("btn_x"));
  // A negative result is a refusal: decoration 1001 must stay, and a message appears that has to
  // be closed.
  tell(CPacket_HOMETOWN_ADORNMENT_DELETE_RES{-29989, 1001});
  EXPECT_TRUE(model.GetAdornmentDataByUID(1001));
  robot.picture("refused");
  robot.tap("OK");
  tell(CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{building("alchemy_1")->GetNetPropUID()});
  EXPECT_FALSE(building("alchemy_1"));

  tell(CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{building("forge_1")->GetNetPropUID()});
  tell(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{.m_BuildingLevelCID = {level("forge_1")}});
  // Uid 51000 is unknown to the client, which numbered the forge itself. The notice must still
  // turn forge_1 into forge_2 and bring its uid along, instead of adding a second forge.
  tell(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{{51000, level("forge_2")}});
  EXPECT_EQ(building("forge_2")->GetNetPropUID(), 51000u) << "the server's own, which its first notice does not name";
  EXPECT_FALSE(building("forge_1"));

  // It counts buildings and decorations together, so the uid that a new building gets here may be another one's there.
  tell(CPacket_HOMETOWN_ADORNMENT_SET_RES{0, {model.nextBuildingUid(), {flowers}, {700, 1000}}});
  // The number that would be next has just gone to a flower bed, and the kitchen must appear all
  // the same.
  tell(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{.m_BuildingLevelCID = {level("alchemy_1")}});
  EXPECT_TRUE(building("alchemy_1"));
  tell(CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY{building("general_store_1")->GetNetPropUID()});
  tell(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{.m_BuildingLevelCID = {level("general_store_1")}});
  // The uid is the store's but the level is a kitchen's, so the store must not be changed into
  // one.
  tell(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{{building("general_store_1")->GetNetPropUID(), level("alchemy_1")}});
  EXPECT_TRUE(building("general_store_1"));
  // A decoration arrives under a uid that the store already has, and must not push it out.
  tell(CPacket_HOMETOWN_ADORNMENT_SET_RES{0, {building("general_store_1")->GetNetPropUID(), {flowers}, {720, 1000}}});
  EXPECT_TRUE(building("general_store_1"));
  tell(CPacket_HOMETOWN_ADD_BUILDING_NOTIFY{.m_BuildingLevelCID = {level("lottery_1")}});
  EXPECT_FALSE(building("lottery_1")) << "it stands in the metropolis";
}

TEST(LinearReducer, GlidesOnlyAfterAFlick) {
  kv_LinearReducer reducer(40, 10);
  reducer.start({100, 100});
  reducer.SetMovingPos(120, 30);
  reducer.Update();
  EXPECT_EQ(reducer.MovingDistPerTime(), kv_Point()) << "the finger is down";
  reducer.end({120, 30});
  // The finger moved by 20 and -70. Reversed that is -20 and 70, and the limit of 40 cuts the
  // second.
  EXPECT_EQ(reducer.MovingDistPerTime(), (kv_Point{-20, 40})) << "against the finger, and no faster than the limit";
  reducer.Update();
  // One update takes off a tenth, 2 from 20 and 4 from 40. The 60 that follow must end at exactly
  // zero and not at a small remainder.
  EXPECT_EQ(reducer.MovingDistPerTime(), (kv_Point{-18, 36}));
  for (int update = 0; update < 60; ++update) reducer.Update();
  EXPECT_EQ(reducer.MovingDistPerTime(), kv_Point());

  reducer.start({0, 0});
  reducer.SetMovingPos(30, 0);
  // Updates without a new position let the speed of the move die down before the finger lifts;
  // after the single update above it was still there.
  for (int update = 0; update < 60; ++update) reducer.Update();
  reducer.end({30, 0});
  EXPECT_EQ(reducer.MovingDistPerTime(), kv_Point()) << "it has rested";
}

}  // namespace
