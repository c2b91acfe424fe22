/*
 * Plays made-up mouse, finger and key events onto a stage and checks what the game's input device
 * makes of them. Mouse and finger events wait in the device until frame() runs one game frame:
 * Begin, a handler pass for each NextBuffer(), End. The once-queries speak of the event fetched
 * last, so describe() must run inside that loop, while keys can be asked between frames. Positions
 * are halved and cut on their way to the game: 30,20 on the stage is read as 15,10.
 */
#include <gtest/gtest.h>

#include "engine/input_device.h"
#include "platform/clock.h"
#include "platform/loop.h"

namespace {

using platform::MouseButton;

// A stage of 800 x 600 with the game's surface on its left half and a text field on that.
struct InputTest : testing::Test {
  // Takes hits in a box of 50 x 20 from its own corner. Standing at 100,100 it covers 110,110, a
  // point the game would otherwise get.
  struct TextField : platform::DisplayObject {
    DisplayObject* targetAt(double px, double py) override {
      return px >= 0 && py >= 0 && px < 50 && py < 20 ? this : nullptr;
    }
  };
  InputTest() {
    auto surface = kv_Make<platform::DisplayContainer>();
    surface->fillRect(400, 600, 0);
    auto text = kv_Make<TextField>();
    text->x = 100;
    text->y = 100;
    root->addChild(surface);
    root->addChild(text);
    stage->addChild(root);
    device->Start();
  }
  ~InputTest() override { device->dispose(); }

  // A frame whose handler says what it sees after each event.
  std::string frame(bool locked = false) {
    // An idle frame still gets one NextBuffer(), hence "-" and not an empty text. When locked, no
    // event is fetched, but Begin and End still run and have to settle the state.
    std::string seen;
    mouse.Begin();
    touch.Begin();
    while (!locked && touch.NextBuffer()) {
    }
    while (!locked && mouse.NextBuffer()) {
      if (!seen.empty()) seen += ' ';
      seen += describe();
    }
    keyboard.End();
    mouse.End();
    touch.End();
    return seen;
  }
  std::string describe() const {
    std::string text;
    const auto at = [](kv_Point p) { return std::to_string(int(p.x)) + ',' + std::to_string(int(p.y)); };
    for (int button = 1; button <= 3; ++button) {
      if (mouse.IsKeyDownOnce(button))
        text += (mouse.IsDblKeyDownOnce(button) ? "double" : "down") + std::to_string(button);
      if (mouse.IsKeyUpOnce(button)) text += (mouse.IsDragOnce(button) ? "drag" : "up") + std::to_string(button);
    }
    if (mouse.IsMovingOnce()) text += "move";
    if (mouse.IsWheelingOnce()) text += "wheel" + std::to_string(mouse.Wheeling());
    if (mouse.IsLeaveOut()) text += "out";
    return text.empty() ? "-" : text + "@" + at(mouse.CurPos());
  }

  // Members are built in this order: the stage before the input and the device that take it, the
  // device before the three references into it.
  platform::TestClock clock;
  kv_Ref<platform::Stage> stage = kv_Make<platform::Stage>(800, 600);
  kv_Ref<platform::DisplayContainer> root = kv_Make<platform::DisplayContainer>();
  platform::Input input{stage};
  kv_Ref<kv_InputDevice> device = kv_Make<kv_InputDevice>(stage, root.get(), [](kv_Point p) {
    return kv_Point{std::trunc(p.x / 2), std::trunc(p.y / 2)};
  });
  kv_Mouse& mouse = device->Mouse();
  kv_Touch& touch = device->Touch();
  kv_Keyboard& keyboard = device->Keyboard();
};

TEST_F(InputTest, EveryMouseEventOfAFrameIsSeenOnce) {
  input.move(10, 10);
  input.move(20, 20);
  input.press(MouseButton::Left, 20, 20);
  input.move(30, 20);
  input.release(MouseButton::Left, 30, 20);
  // Neighbouring moves melt into the newest, so the one to 5,5 is gone. The press ends that run,
  // and the move after it is an event of its own.
  EXPECT_EQ(frame(), "move@10,10 down1@10,10 move@15,10 up1@15,10");
  EXPECT_EQ(frame(), "-");
  for (int step = 0; step < 3; ++step) input.wheel(1, 30, 20);
  input.leave();
  // Three wheel steps add up in one event. Being out is a lasting state, so the next frame reports
  // it again without new input.
  EXPECT_EQ(frame(), "wheel3@15,10 out@15,10");
  EXPECT_EQ(frame(), "out@15,10");
  input.move(500, 10);                        // beside the game
  input.press(MouseButton::Right, 110, 110);  // on the text
  EXPECT_EQ(frame(), "out@15,10");
}

TEST_F(InputTest, DragsAndDoubleClicks) {
  const auto press = [&](double x) { input.press(MouseButton::Left, x, 0); };
  const auto release = [&](double x, double y) { input.release(MouseButton::Left, x, y); };
  press(0);
  release(40, 0);  // 20 units, the limit
  press(0);
  // Becomes 12,17, about 20.8 units from the press at 0,0 and so past the limit of 20.
  release(24, 34);
  EXPECT_EQ(frame(), "down1@0,0 up1@20,0 double1@0,0 drag1@12,17");
  // A press 481 after the last one is too late for a double click, one after 480 is in time. 8
  // units away still counts as the same place; the press at 17, another 9 units on, comes as a
  // plain down.
  clock.advance(481);
  press(0);
  release(0, 0);
  clock.advance(480);
  press(16);  // 8 units
  release(16, 0);
  press(34);
  EXPECT_EQ(frame(), "down1@0,0 up1@0,0 double1@8,0 up1@8,0 down1@17,0");
}

TEST_F(InputTest, ADoubleTapThatIsPassedOverEndsWithItsRelease) {
  int looks = 0;
  mouse.setLook([&](kv_Point finger) {  // after each tap something else lies there
    return kv_Sight{finger, {{.box = {0, 0, 400, 300}, .look = std::to_string(++looks)}}};
  });
  const auto tap = [&] { input.press(MouseButton::Left, 10, 10), input.release(MouseButton::Left, 10, 10); };
  tap();
  EXPECT_EQ(frame(), "down1@5,5 up1@5,5");
  tap();
  input.move(300, 10);  // all in one slow frame
  // The second tap is quick and near enough for a double, but the look has changed. Its press and
  // release come through as moves at 5,5, and the passing over ends there, so the move to 150,5 is
  // seen too.
  EXPECT_EQ(frame(), "move@5,5 move@5,5 move@150,5");
}

TEST_F(InputTest, ReleasesAlwaysArrive) {
  const auto press = [&] { input.press(MouseButton::Left, 10, 10); };
  press();
  EXPECT_EQ(frame(), "down1@5,5");
  input.release(MouseButton::Left, 700, 100);  // outside the game
  EXPECT_EQ(frame(), "drag1@350,50");

  press();
  frame();
  input.release(MouseButton::Left, 10, 10);
  frame(true);
  EXPECT_TRUE(mouse.IsKeyUp(1));
  EXPECT_EQ(frame(), "-");  // nobody saw it

  press();
  frame();
  // Eighty alternating moves and wheel steps crowd the queue. Only the last entry is compared: it
  // has to be the release, whatever became of the others.
  for (int i = 0; i < 40; ++i) {
    input.move(i, 0);
    input.wheel(1, i, 0);
  }
  input.release(MouseButton::Left, 10, 10);
  const std::string seen = frame();
  EXPECT_EQ(seen.substr(seen.rfind(' ')), " up1@5,5");

  press();
  frame();
  for (int i = 0; i < 40; ++i) {
    input.press(MouseButton::Right, i, 0);
    input.release(MouseButton::Right, i, 0);
  }
  input.release(MouseButton::Left, 10, 10);
  frame();
  EXPECT_TRUE(mouse.IsKeyUp(1));
}

TEST_F(InputTest, TwoFingersPinchAndTheFirstIsTheMouse) {
  std::string log;
  const auto next = [&] {
    log += frame();
    log += " " + std::to_string(touch.GetHowManyTouch()) + ":" + std::to_string(int(touch.GetPinchMoved())) + "\n";
  };
  // This id does not fit into 32 bits. The fingers stand 100 units apart, then 90: closing gives
  // 10, opening again -10, a frame without movement 0.
  input.fingerDown(70000000001, 0, 200);
  input.fingerDown(9, 200, 200);
  next();
  input.fingerMove(9, 180, 200);
  next();
  next();
  input.fingerMove(9, 200, 200);
  next();
  // The finger that stays does not take over the mouse, so even its own release brings no mouse
  // event.
  input.fingerUp(70000000001, 0, 200);
  next();
  input.fingerUp(9, 700, 200);  // outside the game
  next();
  EXPECT_EQ(log,
            "move@0,100 down1@0,100 2:0\n"
            "- 2:10\n"
            "- 2:0\n"
            "- 2:-10\n"
            "up1@0,100 1:0\n"
            "- 0:0\n");
}

TEST_F(InputTest, FingersAreLiftedDuringALockAndBesideTheGame) {
  input.fingerDown(1, 0, 0);
  frame();
  input.fingerUp(1, 0, 0);
  frame(true);
  EXPECT_EQ(touch.GetHowManyTouch(), 0);
  input.fingerDown(1, 0, 0);
  input.fingerDown(2, 50, 0);
  frame();
  EXPECT_TRUE(touch.IsMultiTouch());
  // Beside the game's surface a finger stops counting, though it is still down.
  input.fingerMove(2, 700, 0);
  frame();
  EXPECT_FALSE(touch.IsMultiTouch());
}

TEST_F(InputTest, KeysKeepATapAndRememberHowLongTheyAreHeld) {
  input.key('A', true);
  input.key('A', false);
  EXPECT_TRUE(keyboard.IsKeyUpOnce('A'));
  EXPECT_FALSE(keyboard.IsKeyDownOnce('A'));
  frame();
  EXPECT_FALSE(keyboard.IsAnyKeyUpOnce());

  // Codes from 0x1000000 up are moved to 256 and on: 0x1000016 is 256 + 22 = 278.
  input.key(0x1000016, true);
  input.key(0x1000000 + 200, true);  // has no slot
  EXPECT_TRUE(keyboard.IsKeyDownOnce(278));
  // A fresh press is only down-once; it counts as held after the frame has ended.
  EXPECT_FALSE(keyboard.IsAnyKeyDown());
  frame();
  clock.advance(70);
  EXPECT_TRUE(keyboard.IsKeyDown(278));
  EXPECT_FALSE(keyboard.IsAnyKeyDownOnce());
  EXPECT_EQ(keyboard.KeyDownDelay(278), 70);
  // The lost focus already lets the key go, so the key-up that follows must not be reported a
  // second time.
  input.loseFocus();
  EXPECT_TRUE(keyboard.IsKeyUpOnce(278));
  frame();
  input.key(278, false);
  EXPECT_FALSE(keyboard.IsAnyKeyUpOnce());
}

TEST_F(InputTest, PauseAndAnInactiveApplicationLetEverythingGo) {
  // Presses one of each kind and tells whether all are held a frame later. During a pause or while
  // inactive such input is dropped, and the answer is false.
  const auto hold = [&] {
    input.key(13, true);
    input.press(MouseButton::Left, 0, 0);
    input.fingerDown(1, 0, 0);
    frame();
    return keyboard.IsKeyDown(13) && mouse.IsKeyDown(1) && touch.GetHowManyTouch() == 1;
  };
  const auto allUp = [&] { return keyboard.IsKeyUp(13) && mouse.IsKeyUp(1) && touch.GetHowManyTouch() == 0; };
  EXPECT_TRUE(hold());
  device->setPause(true);
  EXPECT_TRUE(allUp());
  EXPECT_FALSE(hold());
  device->setPause(false);
  EXPECT_TRUE(hold());
  platform::setActive(false);
  EXPECT_TRUE(allUp());
  EXPECT_FALSE(hold());
  platform::setActive(true);
  EXPECT_TRUE(hold());
}

TEST_F(InputTest, ADigitCountsTheHighestThatWentDownAndWhatIsHeldWithIt) {
  // Key 16 adds ten, 16 and 17 together thirty. Of several digits the highest counts, and without
  // a digit the result is -1.
  const std::pair<std::vector<int>, int> cases[] = {{{16, '3'}, 13}, {{16, 17, '0'}, 30}, {{'0', '5'}, 5}, {{16}, -1}};
  for (const auto& [keys, number] : cases) {
    keyboard.clear();
    for (const int key : keys) input.key(key, true);
    EXPECT_EQ(EtcHelper::GetTestInput(keyboard), number);
  }
}

}  // namespace
