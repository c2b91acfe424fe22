/*
 * Drives the menu tree by taps and direct calls and compares which nodes are active, which marks
 * show and which events go out. NaviTree starts a Robot of its own for each test and lets Ears
 * record the BUTTON_FUNC events of the manager, while show() activates a node without such an
 * event. The nodes belong to the one NaviManager and are replaced by Restore(), so the helpers
 * look them up by key on each use. ChangedRow alters single table rows to reach locks, sorting and
 * broken data.
 */
#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/menu_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_container.h"
#include "game/menu/navi_dummy_screen.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/changed_row.h"
#include "support/journeys/living_layers.h"
#include "support/robot/robot.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using namespace NaviNodeId;
using Keys = std::vector<int>;

NaviManager& menu() { return NaviManager::INSTANCE(); }
// Only for keys that have a node: the result is dereferenced, so a test of absent keys must call
// GetNode() itself.
NaviNode& node(int key) { return *kv_Ref(menu().GetNode(key)); }
int keyOf(const char* name) { return NaviNodeCID::names().value(name); }
const kv_NaviInfoType* rowOf(int key) { return kv_DataFactory::NaviInfo().Get(key); }
// Needs a node whose layout has loaded, since ControlUI() is null where the layout file is lost.
Target part(int key, const std::string& id, Where where = Where::current()) {
  return {*kv_Ref(node(key).ControlUI()), id, where};
}

// Side bar, bottom bar, popup and button.
Keys activeKeys() {
  Keys keys;
  // The loop order is the order of the expected lists, and 0 stands for no active node of that
  // type. {0, BUILDINGS_BAR, 0, 0} is a bottom bar alone.
  for (int type = 1; type <= 4; ++type)
    keys.push_back(menu().GetActiveNode(type) ? menu().GetActiveNode(type)->key() : 0);
  return keys;
}

// As a login does, which may come after a lost connection.
void setLevel(int level) {
  // A copy is changed and handed back whole, so the rest of the user data stays as it was.
  CLoginUserData user = kv_UserDB::UserStatusModel().userData();
  user.m_UserBasicInfo.m_sLevel = level;
  kv_UserDB::UserStatusModel().InitUserData(user);
}

struct Ears : kv_IBase {
  Keys functions, alarms;
  void onFunction(int key) { functions.push_back(key); }
  // The cast is unchecked, so this may only listen to events whose target is a node.
  void onAlarm(kv_Event& event) { alarms.push_back(static_cast<NaviNode&>(event.target).key()); }
};

struct NaviTree : testing::Test {
  Robot robot;
  const kv_Ref<Ears> ears = kv_Make<Ears>();

  void SetUp() override {
    robot.start();
    menu().addEventListener<&Ears::onFunction>(kv_EventType_Navigation::BUTTON_FUNC, ears.get());
  }
  // With false the activation is not reported as BUTTON_FUNC, so ears->functions holds just what
  // taps and plain ActiveNode() calls have caused.
  void show(int key) { menu().ActiveNode(key, false), robot.wait(300); }
  void tap(int key, const char* id = "btn_navi") { robot.tap(part(key, id)), robot.wait(300); }
};

TEST_F(NaviTree, ATapOpensWhatHangsUnderTheButtonAndAnActiveOneIgnoresTaps) {
  show(HOME_BAR);
  tap(HOME_WORLD);  // it has a layout of its own
  tap(HOME_HERO);
  EXPECT_EQ(activeKeys(), (Keys{keyOf("hero"), 0, 0, HOME_HERO}));
  EXPECT_FALSE(robot.sees("World"));

  tap(EQUIPMENT);
  robot.picture("the bar of a page");
  const kv_Rectangle box = robot.box(part(EQUIPMENT, "btn_navi"));
  // Equipment is active, so this tap is missing from the list below: six taps, five entries.
  robot.tapAt({box.x + 20, box.y + 20});
  tap(HERO_INFO);
  tap(EQUIPMENT);
  EXPECT_EQ(ears->functions, (Keys{HOME_WORLD, HOME_HERO, EQUIPMENT, HERO_INFO, EQUIPMENT}));

  // Hero info is no longer active, so closing it must leave the equipment page alone. Unlike a
  // tap, ActiveNode() on an active button is reported again, which makes the sixth entry.
  menu().InactiveNode(HERO_INFO);
  menu().ActiveNode(EQUIPMENT);
  EXPECT_EQ(activeKeys(), (Keys{keyOf("hero"), 0, 0, EQUIPMENT}));
  EXPECT_EQ(ears->functions.size(), 6u);

  menu().ClearActiveNodeAll();
  robot.wait(300);
  EXPECT_EQ(activeKeys(), (Keys{0, 0, 0, 0}));
  EXPECT_TRUE(kv_UIMgr::INST->ActivatedUIs().empty());
}

TEST_F(NaviTree, APopupOpensOverItsBarAndCanBeOpenedAgain) {
  const int opener = keyOf("to_outskirts"), popup = keyOf("outskirts");
  show(BUILDINGS_BAR);
  tap(opener);
  EXPECT_TRUE(robot.sees("A short walk from the town."));
  tap(popup, "btn_close");
  EXPECT_EQ(activeKeys(), (Keys{0, BUILDINGS_BAR, 0, 0}));

  tap(opener);
  // Each step back takes away one layer, the popup first and then the bar under it.
  for (const Keys& left : {Keys{0, BUILDINGS_BAR, 0, 0}, Keys{0, 0, 0, 0}}) {
    robot.back(), robot.wait(300);
    EXPECT_EQ(activeKeys(), left);
  }

  show(BUILDINGS_BAR);
  tap(opener);
  tap(ACADEMY);
  robot.picture("popup");
  EXPECT_EQ(activeKeys(), (Keys{0, BUILDINGS_BAR, popup, ACADEMY}));
  EXPECT_TRUE(node(opener).IsOpened());
  // Closing the bar takes along the popup over it and the button active inside, so all four places
  // end up empty.
  menu().InactiveNode(BUILDINGS_BAR);
  EXPECT_EQ(activeKeys(), (Keys{0, 0, 0, 0}));
  EXPECT_FALSE(node(ACADEMY).IsOpened());
}

TEST_F(NaviTree, ALockSaysWhyAndEndsWithTheLevel) {
  setLevel(1);
  show(HOME_BAR);
  tap(HOME_FELLOWS, "btn_lock");
  EXPECT_TRUE(robot.sees("Reach level 2 first."));
  robot.tap("OK");
  EXPECT_FALSE(kv_UIMgr::INST->IsExistActivedPopupWindow());
  // A tap on the lock gives the reason but is not reported as a use of the button.
  EXPECT_EQ(ears->functions, Keys{});

  setLevel(2);
  robot.step();
  EXPECT_FALSE(robot.sees(part(HOME_FELLOWS, "btn_lock")));
  tap(HOME_FELLOWS);
  EXPECT_EQ(ears->functions, Keys{HOME_FELLOWS});
}

TEST_F(NaviTree, LocksByTableAndByFunction) {
  using Lock = NaviButtonLockType;
  // Checked at player level 3, so "3" is met and "4" is not. A parameter that cannot be resolved
  // leaves the button open, such as "4th", which is not a number as a whole, or the name
  // "nowhere". NIL ignores its parameter.
  const struct {
    Lock type;
    const char* parameter;
    bool isOpen;
  } cases[] = {{Lock::Player_Level, "3", true},
               {Lock::Player_Level, "4", false},
               {Lock::Player_Level, "4th", true},
               {Lock::HomeTown_Level, "9", false},
               {Lock::Clear_Mission, "forest_01", false},
               {Lock::Clear_Mission, "None", true},
               {Lock::Clear_Mission, "nowhere", true},
               {Lock::Unlocked_Building, "forge_1", false},
               {Lock::Unlocked_Building, "nowhere", true},
               {Lock::Unlocked_Building, "forge_2", true},
               {Lock::NIL, "99", true}};
  setLevel(3);
  const ChangedRow row(rowOf(HOME_BAG));
  const ChangedRow forge(kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value("forge_1")));
  // The required quest is what locks forge_1; the row of forge_2 is left alone and stays open.
  forge->m_cidRequire_QuestCID = 1;
  auto& button = dynamic_cast<NaviButton&>(node(HOME_BAG));
  for (const auto& [type, parameter, isOpen] : cases) {
    row->m_ButtonInfo.m_eButtonLockType = type;
    row->m_ButtonInfo.m_ButtonLockParam = parameter;
    button.UpdateLock();
    EXPECT_EQ(button.IsEnabled(), isOpen) << type << " " << parameter;
  }
  // The last case left the table's lock at NIL, so the button would be open. True from the
  // function means locked, and it counts without another UpdateLock().
  button.setLockFunc([](NaviButton&) { return true; });
  EXPECT_FALSE(button.IsEnabled());
}

TEST_F(NaviTree, MarksClimbAndClear) {
  show(HOME_BAR);
  show(BUILDINGS_BAR);
  for (const int key : {ACADEMY, FORGE, BUILDINGS_BAR})
    node(key).addEventListener<&Ears::onAlarm>(kv_EventType_Navigation::CHANGE_ALARM, ears.get());
  // Counts add up on their way to the button above, 3 + 4 = 7 on HOME_HERO, while the other marks
  // are plain flags.
  node(EQUIPMENT).setNotiCount(3);
  node(HERO_INFO).setNotiCount(4);
  node(LOTTERY).setBonus(true);
  node(HOME_WORLD).setEmergency(true);
  node(ACADEMY).setAlarm(true);
  robot.picture("marks");
  EXPECT_EQ(robot.text(part(HOME_HERO, "label_noti")), "7");
  EXPECT_TRUE(robot.sees(part(HOME_LOTTERY, "group_bonus")));
  EXPECT_TRUE(robot.sees(part(HOME_WORLD, "group_emergency")));
  EXPECT_TRUE(robot.sees(part(keyOf("to_outskirts"), "group_alarm")));
  // The exchange also empties the list for the next round. The bar is heard before the academy,
  // and once, although the alarm lies in its popup; the forge has not changed and is silent.
  EXPECT_EQ(std::exchange(ears->alarms, {}), (Keys{BUILDINGS_BAR, ACADEMY}));

  // The bottom bar's own alarm is that of its own buttons.
  EXPECT_FALSE(node(BUILDINGS_BAR).Alarm());
  node(FORGE).setAlarm(true);
  EXPECT_TRUE(node(BUILDINGS_BAR).Alarm());
  robot.step();
  ears->alarms.clear();
  // The same value again is no change, so no event may follow.
  node(FORGE).setAlarm(true);
  robot.step();
  EXPECT_EQ(ears->alarms, Keys{});

  for (const int key : {ACADEMY, FORGE}) node(key).setAlarm(false);
  for (const int key : {EQUIPMENT, HERO_INFO}) node(key).setNotiCount(0);
  EXPECT_FALSE(node(BUILDINGS_BAR).Alarm() || node(BUILDINGS_BAR).CalcAlarm());
  EXPECT_FALSE(robot.sees(part(HOME_HERO, "group_noti")));
}

TEST_F(NaviTree, ABarThatSortsRebindsItsTilesInsideTheClick) {
  const ChangedRow bar(rowOf(keyOf("fellows")));
  bar->m_ContainerInfo.m_eContainerSortType = NaviContainerSortType::ActiveFirst;
  show(FORMATION);
  for (const int key : {COMBINE, REINFORCE, FORMATION}) {
    tap(key);
    // ActiveFirst moves the tapped entry to place 0, so the tile there must now be the screen of
    // that very node. A tile still bound to its old entry would show up here.
    EXPECT_EQ(dynamic_cast<NaviContainner&>(*node(key).Parent()).ListChild()->GetItemRenderer(0), node(key).screen());
  }
  EXPECT_EQ(ears->functions, (Keys{COMBINE, REINFORCE, FORMATION}));
  EXPECT_EQ(robot.text(part(COMBINE, "btn_navi")), "Combine");
}

TEST_F(NaviTree, TwentyRestoresWithRefreshesQueuedLeaveNothingBehind) {
  const auto before = livingLayers();
  std::vector<kv_Weak<NaviNode>> nodes;
  for (int entry = 0; entry < 20; ++entry) {
    menu().ActiveNode(HOME_BAR);
    menu().ActiveNode(ACADEMY);
    // Odd entries flush what the two activations have queued, even ones carry it into Restore().
    // The forge's alarm comes after the flush, so it is set right before the restore in both
    // cases.
    if (entry % 2) qd_EventHelper::ForceFlush();
    node(FORGE).setAlarm(true);
    // Taken before Restore(), while the old nodes are still the ones that node() finds. Two per
    // entry make 40 weak references, and one that can still be locked at the end is a node that
    // something keeps alive.
    nodes.insert(nodes.end(), {&node(HOME_WORLD), &node(ACADEMY)});
    menu().Restore();
    robot.step();
    EXPECT_EQ(livingLayers(), before);
  }
  EXPECT_TRUE(std::ranges::none_of(nodes, [](const auto& old) { return bool(old.lock()); }));
  EXPECT_FALSE(node(FORGE).Alarm() || node(FORGE).IsOpened());
  // The one report per entry comes from the academy, as activating a bar sends none. It also shows
  // that the listener of SetUp() outlasts the restores.
  EXPECT_EQ(ears->functions.size(), 20u);
}

TEST_F(NaviTree, AListenerMayRestoreTheMenuInsideTheTap) {
  struct Restorer : kv_IBase {
    // Replaces the tree while the tapped node is still handling its tap, so that node has to last
    // until the tap is over.
    void restore() { menu().Restore(); }
  };
  const auto restorer = kv_Make<Restorer>();
  menu().addEventListener<&Restorer::restore>(kv_EventType_Navigation::BUTTON_FUNC, restorer.get());
  // The restore closes the bar, so it must be shown anew before the second tap.
  for (const int key : {HOME_BAG, HOME_WORLD}) show(HOME_BAR), tap(key);
  EXPECT_EQ(ears->functions, (Keys{HOME_BAG, HOME_WORLD}));
  EXPECT_TRUE(kv_UIMgr::INST->ActivatedUIs().empty());
}

TEST_F(NaviTree, BrokenRowsDoNotStopIt) {
  // Equipment hangs below HOME_BAR, so making it the parent of that bar closes a ring. CITY_BAR
  // becomes its own parent, and the parent of WORLD_BAR is a key without a node.
  const ChangedRow ring(rowOf(HOME_BAR)), ownParent(rowOf(CITY_BAR)), orphan(rowOf(WORLD_BAR));
  const ChangedRow untyped(rowOf(FORGE)), bar(rowOf(BUILDINGS_BAR)), button(rowOf(WORLD_TO_HOME));
  ring->m_cidNodeParent = EQUIPMENT;
  ownParent->m_cidNodeParent = CITY_BAR;
  orphan->m_cidNodeParent = 9999;
  untyped->m_eNodeType = NaviNodeType::NIL;
  bar->m_ContainerInfo.m_ContainerLayout = button->m_ButtonInfo.m_ButtonSpecificLayout = "media/ui/bin/lost.ui.xml";
  robot.expect(Trouble::FILE, "media/ui/bin/lost.ui.xml");

  for (const int key : {EQUIPMENT, HOME_BAG, CITY_BAG, ITEM_STORE, WORLD_TO_HOME}) {
    // Marks climb from parent to parent, so in a ring this call returns only if the climb has a
    // stop.
    node(key).setAlarm(true);
    show(key);
    EXPECT_EQ(activeKeys().back(), key);
  }
  // A lost layout costs the node its control but not its place in the tree.
  EXPECT_EQ(node(BUILDINGS_BAR).ControlUI(), nullptr);
  EXPECT_TRUE(robot.sees("Fellows"));
  // The forge has a row but no type, so it gets no node either. ActiveNode() has to pass over all
  // four keys without a report.
  for (const int key : {int(FORGE), 0, -1, 9999}) {
    EXPECT_EQ(menu().GetNode(key), nullptr);
    menu().ActiveNode(key);
  }
  EXPECT_EQ(ears->functions, Keys{});
}

TEST_F(NaviTree, EveryButtonOfTheSampleShowsAndAGuideFindsIt) {
  const auto* const searcher = kv_AwakeScreen<NaviDummy_UI>(UIFileCID::Navigation);
  ASSERT_TRUE(searcher);
  // No bar has been shown yet, so none of these names may give a control.
  for (const char* name : {"hometown_bag", "hometown", "nowhere"}) EXPECT_FALSE(searcher->InformationUISearcher(name));
  for (const kv_NaviInfoType& row : kv_DataFactory::NaviInfo()) {
    // Buttons are skipped here and visited as children instead, so each is looked for while the
    // bar that holds it is shown.
    if (row.m_eNodeType == NaviNodeType::Button) continue;
    show(row.m_cidKey);
    robot.rig().draw();
    for (const auto& child : node(row.m_cidKey).children()) {
      kv_CoreControl* const button = searcher->InformationUISearcher(NaviNodeCID::names().name(child->key()));
      EXPECT_TRUE(button && robot.sees(*button)) << child->key();
    }
  }
}

}  // namespace
