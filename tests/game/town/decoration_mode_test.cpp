/*
 * Drives the decoration scene of the home town by taps and drags, and checks what leaves for the
 * server as well as what the player sees. Two send hooks turn command and placing requests into
 * text in one shared string, which `after` empties and returns once the server has settled.
 * Decorations are looked up by uid among the running entities, so a test has to wait before it can
 * see the server's answer there.
 */
#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "game/town/editing/build_select_screen.h"
#include "game/town/editing/step_hometown_deco.h"
#include "player/items/item.h"
#include "protocol/client_packets.h"
#include "protocol/messages/hometown_messages.h"
#include "support/journeys/home_view.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"

namespace {

using namespace HomeView;

constexpr UIFileCID LIST = UIFileCID::HometownDecoPlacement, BUTTONS = UIFileCID::HometownBuildSelect;
constexpr std::uint32_t FLOWER_BED = 1001, BENCH = 1002;
constexpr kv_Vector3D FREE{800, 930, 0}, ALSO_FREE{700, 900, 0};

// The veteran's town, with a flower bed in it and nine benches in the bag. The sample's server answers.
struct DecorationMode : testing::Test {
  using Scene = Step_HomeTown_Deco;

  // The bag is filled before signing in, since the client learns its contents from the server. The
  // string of requests is static and outlives a fixture, so leftovers of the previous test are
  // dropped here.
  DecorationMode() {
    robot.server.account("veteran").m_vecStack.push_back({itemNamed("bench"), 90, 9});
    sent().clear();
    robot.signIn();
    kv_DefClientPacket::INST().onSends(noteCommand);
    kv_DefClientPacket::INST().onSends(notePlacing);
    robot.open(LIST);
  }

  static std::string& sent() {
    static std::string requests;
    return requests;
  }
  static void noteCommand(CPacket_HOMETOWN_COMMAND_REQ& it) {
    // Gives command, object cid, uid, position and cash. Thus "8 0 1002 0,0 0 " is command 8 for
    // uid 1002, with the other fields at zero.
    sent() += fmt::format("{} {} {} {:.0f},{:.0f} {} ", it.m_sCommand, int(it.m_ObjectCID), it.m_ObjectUID, it.m_vPos.x,
                          it.m_vPos.y, it.m_nCash);
  }
  static void notePlacing(CPacket_HOMETOWN_ADORNMENT_SET_REQ& it) {
    sent() += fmt::format("{} {:.0f},{:.0f} ", ItemCID::names().name(it.m_AdornmentCID), it.m_vPos.x, it.m_vPos.y);
  }
  // What it sends in the meantime.
  template <class Act>
  std::string after(Act act) {
    act();
    robot.server.settle();
    robot.wait(300);
    // Whatever was sent since the last call is in here too, even from taps made before `act`.
    return std::exchange(sent(), "");
  }

  Scene& scene() { return *robot.client().FindFromClass<Scene>(); }
  static Home_DecoProp* decoration(std::uint32_t uid) {
    return dynamic_cast<Home_DecoProp*>(kv_EntityFactory::GetInRunning(Home_DecoProp::GetUIDByPropUID(uid)));
  }
  void choose(const std::string& item) {
    ListHand list(robot, {LIST, "list_building"});
    // The search stops only at a match, so the item must be in the list.
    int index = 0;
    while (list.control().GetItemRenderer(index)->dataAs<kv_ItemBase>()->itemCID() != itemNamed(item)) ++index;
    list.tap(index);
    robot.until([] { return preview() != nullptr; });
    robot.wait(100);
  }
  void dragPreview(const kv_Vector3D& to) { HomeView::dragPreview(robot, to); }
  void tapOn(std::uint32_t uid) {
    robot.tapAt(onScreen(decoration(uid)->CurPos(), 10));
    robot.wait(400);
  }

  TownRobot robot;
};

TEST_F(DecorationMode, IsPlacedMovedStoredAndDeletedByHand) {
  robot.picture("list");
  EXPECT_EQ(robot.text(LIST, "label_getdecoNumber"), "1");
  choose("bench");
  robot.picture("a bench");
  EXPECT_FALSE(robot.isOpen(LIST));
  EXPECT_FALSE(robot.control({BUTTONS, "btn_storage"}).IsEnable());

  // A building occupies this spot, so the preview turns red, and the button neither sends anything
  // nor leaves the state of a new decoration.
  dragPreview(building("alchemy_1")->CurPos());
  robot.picture("on the kitchen");
  EXPECT_TRUE(isRed(*preview()));
  EXPECT_EQ(after([&] { robot.tap(BUTTONS, "btn_move"); }), "");
  EXPECT_EQ(scene().GetState(), Scene::STATE_NEW);

  dragPreview(FREE);
  robot.picture("on free ground");
  EXPECT_FALSE(isRed(*preview()));
  // Read back from the preview, because it need not lie exactly where it was dragged to.
  const kv_Vector3D place = preview()->CurPos();
  EXPECT_EQ(after([&] { robot.tap(BUTTONS, "btn_move"); }), fmt::format("bench {:.0f},{:.0f} ", place.x, place.y));
  robot.until([&] { return decoration(BENCH) && robot.text(LIST, "label_getdecoNumber") == "2"; });
  robot.picture("placed");
  EXPECT_EQ(decoration(BENCH)->CurPos(), place);

  tapOn(BENCH);
  robot.picture("chosen");
  EXPECT_EQ(decoration(BENCH)->mode(), Home_DecoProp::EDIT);
  // Confirming an unmoved decoration sends no request. It is then tapped again before the drag, to
  // choose it anew.
  EXPECT_EQ(after([&] { robot.tap(BUTTONS, "btn_move"); }), "") << "it has not been moved";
  tapOn(BENCH);
  dragPreview(ALSO_FREE);
  const kv_Vector3D next = preview()->CurPos();
  EXPECT_EQ(after([&] { robot.tap(BUTTONS, "btn_move"); }), fmt::format("10 0 1002 {:.0f},{:.0f} 0 ", next.x, next.y));
  robot.until([&] { return decoration(BENCH)->CurPos() == next; });

  tapOn(BENCH);
  EXPECT_EQ(after([&] { robot.tap(BUTTONS, "btn_storage"); }), "8 0 1002 0,0 0 ");
  robot.until([&] { return !decoration(BENCH) && robot.text(LIST, "label_getdecoNumber") == "1"; });

  tapOn(FLOWER_BED);
  robot.tap(BUTTONS, "btn_delete");
  robot.wait(400);
  robot.picture("delete");
  EXPECT_EQ(after([&] { robot.tap("Cancel"); }), "");
  EXPECT_EQ(scene().GetState(), Scene::STATE_EDIT);
  robot.tap(BUTTONS, "btn_delete");
  EXPECT_EQ(after([&] { robot.tap("OK"); }), "9 0 1001 0,0 0 ");
  robot.until([] { return !decoration(FLOWER_BED); });
}

TEST_F(DecorationMode, NothingIsSentForADecorationThatHasGoneMeanwhile) {
  // Raised before each use, so the three rounds work on 1006, 1007 and 1008.
  std::uint32_t uid = 1005;
  for (const char* const button : {"btn_move", "btn_storage", "btn_delete"}) {
    const int flowers = PropCID::names().value("flower_bed");
    robot.server.push("veteran", CPacket_HOMETOWN_ADORNMENT_SET_RES{0, {++uid, {flowers}, {FREE.x, FREE.y}}});
    robot.until([=] { return decoration(uid) && decoration(uid)->IsModelReady(); });
    robot.wait(400);
    tapOn(uid);
    ASSERT_EQ(scene().GetState(), Scene::STATE_EDIT);
    // The decoration vanishes while it is chosen, so the button acts on something that is no
    // longer there. The tap must then end in the normal state with no preview.
    robot.server.push("veteran", CPacket_HOMETOWN_ADORNMENT_DELETE_RES{0, uid});
    robot.until([=] { return !decoration(uid); });
    robot.tap(BUTTONS, button);
    // Only deletion asks first. The tap on the button itself happened just before, yet its
    // requests would still show up here.
    EXPECT_EQ(after([&] {
                if (button == std::string("btn_delete")) robot.tap("OK");
              }),
              "");
    EXPECT_EQ(scene().GetState(), Scene::STATE_NORMAL);
    EXPECT_FALSE(preview());
  }
}

TEST_F(DecorationMode, EndsFromEachOfItsStates) {
  enum : int { IDLE, PLACING, MOVING, ASKING };
  for (const int state : {IDLE, PLACING, MOVING, ASKING}) {
    if (state == PLACING) choose("bench");
    // ASKING needs a chosen decoration as well, so it shares this step with MOVING and then opens
    // the question.
    if (state >= MOVING) tapOn(FLOWER_BED);
    if (state == ASKING) robot.tap(BUTTONS, "btn_delete"), robot.until([&] { return robot.sees("Cancel"); });
    NaviHandler::INSTANCE().OnUI_Root();
    robot.wait(400);
    EXPECT_TRUE(player().Visible() && player().Enabled());
    EXPECT_FALSE(preview() || robot.sees("Cancel"));
    for (const UIFileCID screen : {LIST, BUTTONS, UIFileCID(UIFileCID::DecoCounting)})
      EXPECT_FALSE(robot.isOpen(screen));
    EXPECT_EQ(decoration(FLOWER_BED)->mode(), Home_DecoProp::NORMAL);
    robot.open(LIST);
  }
  // Leaving the running scene with a decoration still chosen must take the decoration scene along.
  tapOn(FLOWER_BED);
  robot.client().LeaveRunning();
  robot.wait(100);
  EXPECT_FALSE(robot.client().FindFromClass<Scene>());
}

}  // namespace
