/*
 * Tests the robot that the journeys use: when it taps and waits, how it finds controls, what its
 * failures report, how its clock runs and when it draws. Most tests share a small screen of
 * buttons that the fixture opens anew, and turn the robot's own failures into strings to compare.
 * The clock here is the game's, which the robot advances in frames, so it can stand still while
 * real time passes.
 */
#include "support/robot/robot.h"

#include <gtest/gtest-spi.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "base/debugger.h"
#include "data/constants/const_parser.h"
#include "data/enums/screen_ids.h"
#include "engine/empty_scene.h"
#include "platform/connections/http.h"
#include "platform/workers.h"
#include "render/snapshot_factory.h"
#include "ui/controls/color_panel.h"
#include "ui/controls/skinable.h"
#include "ui/popups/popup_manager.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

constexpr UIFileCID BUTTONS = 1000;
constexpr ScreenDef SCREENS[] = {{BUTTONS, "media/ui/bin/test/buttons.ui.xml", UILayerGroup::NORMAL}};

struct RobotTest : testing::Test {
  void SetUp() override { robot.start(), reopen(); }

  // Throws away all screens and opens a new one, so damage done to controls does not carry over.
  // The click handler is bound again, but the count is not reset.
  void reopen() {
    kv_UIMgr::INST->DestoryForce();
    screen = kv_UIMgr::INST->ckey_active(BUTTONS);
    screen->onClick("btn_left", [this] { ++clicks; });
    robot.step();
  }
  kv_CoreControl& control(const char* id) { return robot.control({BUTTONS, id}); }

  // What the robot reports of that; empty when nothing.
  static std::string failureOf(const std::function<void()>& act) {
    // Failures are caught in two ways: the reporter collects those raised on this thread, and the
    // catch takes those thrown as exceptions. The reporter goes out of scope before the result is
    // read, so later failures count as usual again. Only the first message is returned.
    testing::TestPartResultArray failures;
    try {
      const testing::ScopedFakeTestPartResultReporter catching(&failures);
      act();
    } catch (const testing::AssertionException&) {
    }
    return failures.size() == 0 ? "" : failures.GetTestPartResult(0).message();
  }
  static testing::AssertionResult says(const std::string& message, std::string_view part) {
    if (message.find(part) != message.npos) return testing::AssertionSuccess();
    return testing::AssertionFailure() << '"' << part << "\" is not in:\n" << message;
  }

  Robot robot{{.width = 568, .height = 320, .screens = SCREENS, .isSeen = true}};
  kv_Ref<kv_CoreLayerUI> screen;
  int clicks = 0;
};

TEST_F(RobotTest, SaysWhyItCannotTap) {
  // Puts the right button on the left one's x, so that it lies above it and takes the tap.
  const auto cover = [this] { control("btn_right").MoveTo(control("btn_left").local_x(), 0); };
  const std::pair<std::function<void()>, const char*> cases[] = {
      {cover, "misses btn_left of screen 1000: BUTTON btn_right of screen 1000 ["},
      {[&] { cover(), control("btn_right").setVisible(false); }, "lay above it, hidden but taking input"},
      {[] { kv_PopupManager::INST->PopupNoti("Hello"); }, "the dialog media/ui/bin/common/popup_layout03.ui.xml"},
      {[&] { control("btn_left").setVisible(false); }, "it is hidden"},
      {[&] { control("group_row").setVisible(false); }, "GROUP group_row of screen 1000 around it is hidden"},
      {[&] { control("btn_left").SetEnable(false); }, "btn_left of screen 1000 is disabled"},
      {[&] { control("btn_left").inputenable = false; }, "takes no input"},
      {[&] { control("btn_left").Move(-2000, 0); }, "outside the window [0,0 1136x640]"},
      {[&] {
         // With the button's top at y = 100 this moves it by -110, to 10 above the window's edge,
         // so only part of it sticks out.
         control("btn_left").Move(0, -robot.box({BUTTONS, "btn_left"}).y - 10);
       },
       "partly outside the window"},
      {[&] { control("btn_left").Move(-200, 0); }, "it lies outside GROUP group_row"},
      {[&] { control("btn_left").ClearCustomID(); }, "screen 1000 has no btn_left"},
      {[&] { control("btn_right").SetCustomID("btn_left"); }, "is there 2 times"},
      {[&] { screen->close(); }, "screen 1000 is not open"},
      {[&] { robot.client().OnLock_Input(); }, "input is locked"},
  };
  // A case spoils one thing, expects the tap to fail for that reason, and gets a new screen
  // afterwards.
  for (const auto& [spoil, reason] : cases) {
    spoil();
    EXPECT_TRUE(says(failureOf([&] { robot.tap(BUTTONS, "btn_left"); }), reason));
    robot.release(), reopen();
  }
  // The count runs on through every reopening, so zero means that no failed tap reached the
  // button.
  EXPECT_EQ(clicks, 0);
}

TEST_F(RobotTest, WaitsUntilAPersonWouldTap) {
  // The lock lasts 500 ms; the tap has to wait it out instead of failing.
  robot.client().OnLock_Input(500);
  robot.tap("Left");
  int moves = 20;
  // Shifts the screen by 5 on each of 20 polls. The hold must wait until it rests, which the zero
  // below confirms.
  robot.rig().polls.push_back([&] { moves > 0 ? --moves, screen->Move(0, 5) : void(); });
  robot.hold("Left", 100);
  EXPECT_EQ(moves, 0);
  // Ends 200 away from where it began and so is no click: the tap and the hold make the two
  // counted.
  robot.drag("Left", {0, 200});
  EXPECT_EQ(clicks, 2);
}

TEST_F(RobotTest, FindsInSkinsAndOnTheDisplayList) {
  // The markup around "here" is not part of the text the robot reads.
  screen->FindCustomId<kv_Skinable>("skin")->Content()->Set_UILabelText("label_desc", "In {#1here#}");
  EXPECT_EQ(robot.text(BUTTONS, "skin.label_desc"), "In here");
  // A label inside a skin is reached only by its path through the skin, not by its bare name.
  EXPECT_FALSE(robot.sees(BUTTONS, "label_desc"));
  EXPECT_EQ(robot.text({control("group_row"), "btn_right"}), "Right");

  // A field placed directly on the stage, outside the UI's screens, and large enough to cover the
  // whole window.
  const auto field = kv_Make<platform::EditField>();
  field->setText("Launcher");
  field->setSize(568, 320);
  robot.rig().stage().addChild(field);
  robot.tap("Launcher");
  EXPECT_EQ(robot.rig().stage().focus(), field.get());
  EXPECT_TRUE(says(failureOf([&] { robot.tap("Left"); }), "the display list's text \"Launcher\" lies above it"));
  // Now the button and the field bear the same text, and the robot refuses to choose.
  field->setText("Left");
  EXPECT_TRUE(says(failureOf([&] { robot.tap("Left"); }), "is there 2 times"));
}

TEST_F(RobotTest, AFailureShowsAnswersTroublePictureAndTreeButNoPassword) {
  EXPECT_TRUE(says(failureOf([&] { robot.type("x"); }), "no field is being edited"));
  robot.tap(BUTTONS, "input_secret");
  robot.type("sesame");
  screen->Set_UILabelText("label_note", "30");
  // Asks for a control that the screen lacks, to leave a trouble for the report.
  screen->onClick("btn_lost", [] {});
  // The label stays at "30", so the wait runs out after 100 ms and its failure carries the whole
  // report.
  const std::string message =
      failureOf([&] { robot.until([&] { return robot.text(BUTTONS, "label_note") == "40"; }, 100); });
  EXPECT_TRUE(says(message, "text of label_note of screen 1000: \"30\""));
  EXPECT_TRUE(says(message, "BUTTON btn_left ["));
  // Troubles come before the tree of controls.
  EXPECT_LT(message.find("missing control \"btn_lost\""), message.find("BUTTON btn_left ["));
  // One asterisk for each of the six letters in "sesame".
  EXPECT_TRUE(says(message, "\"******\""));
  EXPECT_FALSE(says(message, "sesame"));
  // "Picture: " is 9 characters long; the path runs from there to the end of its line.
  const std::size_t path = message.find("Picture: ") + 9;
  EXPECT_TRUE(std::filesystem::exists(message.substr(path, message.find('\n', path) - path))) << message;
}

TEST_F(RobotTest, FailsOnEachKindOfTroubleUnlessItIsExpected) {
  const std::string constant(kv_ConstParser::TIDs()[0].name);
  // Each entry provokes one kind of trouble. The last widens the label first, so that its text
  // fits and no LABEL trouble joins it.
  const struct {
    Trouble kind;
    std::string name;
    std::function<void()> provoke;
  } cases[] = {
      {Trouble::CONTROL, "btn_lost", [&] { screen->onClick("btn_lost", [] {}); }},
      {Trouble::FILE, "lost.ui.xml", [&] { screen->FindCustomId<kv_Skinable>("skin")->setSkinres("lost.ui.xml"); }},
      {Trouble::TEXT, "424242", [&] { screen->Set_UILabelText_Key("label_note", 424242); }},
      {Trouble::LABEL, "label_note", [&] { screen->Set_UILabelText("label_note", std::string(60, 'w')); }},
      {Trouble::FATAL, "broken", [] { kv_Debugger::FatalPrint(kv_BugReportCategory::System, "it is broken"); }},
      {Trouble::UNCAUGHT, "thrown", [] { platform::post([] { throw std::runtime_error("thrown"); }); }},
      {Trouble::CONSTANT, constant,
       [&] { control("label_note").setWidth(900), screen->Set_UILabelText("label_note", "a " + constant + " 3"); }},
  };
  // The step lets posted work run before the troubles are checked.
  const auto checked = [&] { return failureOf([&] { robot.step(), robot.check(); }); };
  // Three rounds for each kind: unexpected, it fails; announced beforehand, it passes; announced
  // but not provoked, it fails again.
  for (const auto& [kind, name, provoke] : cases) {
    provoke();
    EXPECT_TRUE(says(checked(), name + (kind == Trouble::LABEL ? ": www" : "\", first after the start")));
    reopen();
    robot.expect(kind, name), provoke();
    EXPECT_EQ(checked(), "");
    reopen();
    robot.expect(kind, name);
    EXPECT_TRUE(says(checked(), "expected, but never came"));
  }
}

TEST_F(RobotTest, TheClockWaitsForRealWorkUnlessAnAnswerIsHeldBack) {
  const std::int64_t before = platform::nowMs();
  std::int64_t doneAt = 0, answeredAt = 0;
  std::atomic<bool> holds = false;
  // Sleeps 60 ms of real time; the comma then yields the 0 that the background job returns.
  const auto slowly = [] { return std::this_thread::sleep_for(std::chrono::milliseconds(60)), 0; };
  HttpServer server([&](auto&) {
    for (slowly(); holds;) slowly();
    return HttpServer::Reply{};
  });
  const auto ask = [&] { platform::httpGet(server.address(), [&](auto&) { answeredAt = platform::nowMs(); }); };
  platform::inBackground<int>(slowly, [&](int) { doneAt = platform::nowMs(), ask(); });
  robot.step();
  // A single step has waited for the job and for the request it started, and the game's clock has
  // not moved for either.
  EXPECT_EQ(doneAt, before);
  EXPECT_EQ(answeredAt, before);

  // The answer is held back and the robot told not to wait for it, so the clock runs on. Released,
  // it arrives in the next step before that step's frame is added: one frame from the first step
  // plus the 1000 ms waited.
  holds = true, robot.rig().waitsForNetwork = false;
  ask(), robot.wait(1000);
  holds = false, robot.rig().waitsForNetwork = true;
  robot.step();
  EXPECT_EQ(answeredAt, before + Robot::FRAME_MS + 1000);

  const std::int64_t held = platform::nowMs();
  int polls = 0;
  robot.rig().polls.push_back([&] { ++polls; });
  // Refuses to let time pass until the third poll; the clock must not move meanwhile, and then
  // advances by just one frame.
  robot.rig().mayPass = [&](int) {
    EXPECT_EQ(platform::nowMs(), held);
    return polls >= 3;
  };
  robot.step();
  EXPECT_EQ(platform::nowMs(), held + Robot::FRAME_MS);
}

TEST_F(RobotTest, WheelAndPinchReachTheWorld) {
  struct World : kv_EmptyScene {
    int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice&) override {
      wheeled += int(mouse.Wheeling());
      // Counts an event only when two fingers are down and their distance has changed.
      pinches += touch.GetHowManyTouch() == 2 && touch.GetPinchMoved() != 0;
      return kv_ReturnCodeType::S_OK_CONTINUE;
    }
    int wheeled = 0, pinches = 0;
  };
  const auto world = kv_Make<World>();
  robot.client().Enter(world, true);
  robot.step();
  robot.wheelAt({100, 50}, -2);
  EXPECT_EQ(world->wheeled, -2);
  robot.pinch({200, 50}, 100, 300, 100);
  EXPECT_GT(world->pinches, 0);
}

TEST_F(RobotTest, OnlySnapshotsAndPicturesAreDrawn) {
  // Reads the middle of the 568x320 window as last drawn, without drawing it.
  const auto middle = [&] { return robot.rig().stage().gpuLayer()->context()->readWindow()->pixel(284, 160); };
  const std::uint32_t paper = robot.picture("open")->pixel(284, 160);
  std::uint32_t snapped = 0;
  kv_SnapshotFactory::INST->TrySnapShot(kv_ControlFactory::Create<kv_ColorPanel>(), nullptr, {0, 0, 80, 80},
                                        [&](platform::Bitmap& picture) { snapped = picture.pixel(12, 60); });
  // The snapshot's callback has to come although no picture is taken.
  robot.until([&] { return snapped != 0; }, 200);
  screen->close();
  robot.wait(100);
  // The screen is closed, yet the window still shows its old pixel, because waiting alone draws
  // nothing. The next picture does draw, and the pixel changes.
  EXPECT_EQ(middle(), paper);
  EXPECT_NE(robot.picture("closed")->pixel(284, 160), paper);
}

TEST(RobotCost, AGameMinuteOnAnIdleScreen) {
  Robot robot({.screens = SCREENS, .isSeen = true});
  robot.start();
  kv_UIMgr::INST->ckey_active(BUTTONS);
  // Measures processor time, so time spent asleep or waiting does not count towards the limit of
  // 15 s.
  const std::clock_t began = std::clock();
  robot.wait(60000);
  const double seconds = double(std::clock() - began) / CLOCKS_PER_SEC;
  RecordProperty("processor_ms", int(seconds * 1000));
  std::printf("A game minute takes %.1f s\n", seconds);
  EXPECT_LT(seconds, 15);
}

}  // namespace
