/*
 * Plays gestures, wheel turns, keys and touches through a stage and checks who hears of them, and
 * in which order. Probes on the screens and the World beneath them write into one shared log; a
 * test takes its text, which also empties it, and compares it with the calls it expects. Focus,
 * hover and open layers carry over from one gesture to the next, so the lines of a test depend on
 * those before them.
 */
#include "ui/controls/group.h"
#include "ui/core/input_hold.h"
#include "ui_stage.h"

namespace {

using Event = kv_EventType_UIEvent;

// What lies under the screens.
struct World : kv_EmptyScene {
  explicit World(UiStage::Log& log) : log(log) {}
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) override {
    if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) log.add("world.press");
    if (mouse.IsWheelingOnce()) log.add("world.wheel");
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) override {
    if (keyboard.IsKeyUpOnce(kv_BackKey::KEY)) log.add("world.back");
    return kv_ReturnCodeType::S_OK_CONTINUE;
  }
  UiStage::Log& log;
};

// Writes down what happens to it: events with a dot, as they are delivered, and calls with a colon.
struct Probe : kv_Group {
  Probe(UiStage::Log& log, std::string_view name) : log(log) {
    SetCustomID(name);
    for (const auto* event : {&Event::FOCUS_IN, &Event::FOCUS_OUT, &Event::CLICK})
      addEventListener<&Probe::onEvent>(*event, this);
  }
  void onEvent(kv_Event& event) { log.add(GetCustomID() + '.' + event.type.text); }
  void OnDrag(kv_Point point) override { log.add(GetCustomID() + ":drag" + std::to_string(int(point.x))); }
  void OnMouseOverOut() override { kv_Group::OnMouseOverOut(), onOut(); }
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override {
    // The base class goes first, since holdsPress() is asked about what it has just done. onPress
    // may destroy the layer around this probe, so the answer is kept in a local and no member is
    // touched afterwards.
    const int answer = kv_Group::OnMouseDown(point, mouse);
    if (holdsPress()) onPress();
    return answer;
  }
  UiStage::Log& log;
  kv_Call<> onOut, onPress;
};

struct InputTest : UiStage {
  InputTest() { engine->Enter(kv_Make<World>(*log), true), frame(); }

  kv_Ref<kv_CoreLayerUI> screen(UILayerGroup group = UILayerGroup::NORMAL) {
    // The screen itself takes no input, so a press beside its probes goes on to the world.
    return open(uiDocument("width='400' height='200' inputenable='false'"), group);
  }
  kv_Ref<Probe> probe(kv_CoreControl& parent, std::string_view name, int x, int width = 100) {
    const auto made = kv_ControlFactory::Create<Probe>(*log, name);
    made->MoveTo(x, 0), made->setWidth(width);
    parent.AddChild(made);
    return made;
  }
  // Presses at the first place after a while, moves over the others and releases at the last.
  std::string gesture(std::initializer_list<double> places) {
    // The pause keeps this press from counting as the second tap of the gesture before it. The
    // loop begins with the first place again, so a single place gives a press, a move that goes
    // nowhere and a release.
    frame(kv_SecondTap::MOST_MS);
    press(*places.begin(), 10);
    for (const double x : places) move(x, 10);
    release(std::rbegin(places)[0], 10);
    return log->take();
  }
};

// The probe reaches from 10 to 210. A move of 20 is not yet a drag, one of 21 is (10 to 31). A
// drag still ends in a click at a distance of 86 (10 to 96), but not at 87. From 200 to 215 is too
// short for a drag, and the click is lost because 215 is off the control.
TEST_F(InputTest, AClickIsToldFromADrag) {
  probe(*screen(), "a", 10, 200);
  EXPECT_EQ(gesture({10}), "a.focusIn a.click");
  EXPECT_EQ(gesture({10, 30}), "a.focusIn a.click");
  EXPECT_EQ(gesture({10, 31, 96}), "a.focusIn a:drag31 a:drag96 a.click");
  EXPECT_EQ(gesture({10, 97}), "a.focusIn a:drag97");
  EXPECT_EQ(gesture({200, 215}), "a.focusIn") << "released outside";
  move(100, 10);
  EXPECT_EQ(log->take(), "") << "the drag has ended";
  EXPECT_EQ(gesture({300}), "world.press a.focusOut");
}

// a covers 0 to 100 and b, which lies on top, 90 to 190. A press at 50 sends b a focusOut although
// it had no focus. At 95 both lie under the pointer: b takes the press and a hears nothing.
TEST_F(InputTest, TheTopMostTakesThePressAndOnlyItsOwnPressClicksIt) {
  const auto layer = screen();
  const auto a = probe(*layer, "a", 0), b = probe(*layer, "b", 90);
  EXPECT_EQ(gesture({50}), "b.focusOut a.focusIn a.click");
  EXPECT_EQ(gesture({95, 85}), "b.focusIn") << "a still has its focus, and the release is over it";
  EXPECT_TRUE(a->IsFocused());

  b->SetEnable(false);
  EXPECT_EQ(gesture({95}), "b.focusOut a.focusIn a.click");
  a->setVisible(false);
  EXPECT_EQ(gesture({95}), "b.focusOut a.focusIn a.click") << "hidden controls take input";
  layer->inputchildren = false;
  EXPECT_EQ(gesture({95}), "world.press");
}

TEST_F(InputTest, WhatAHeldScreenCoversStaysCovered) {
  const auto layer = screen();
  probe(*layer, "a", 0)->onOut = [&] { log->add("out"); };  // of a hover that it should not have had
  kv_InputHold hold(*layer);
  // A plain hold swallows the press over the probe and leaves the place beside it to the world.
  // With WHOLE the layer counts as absent, so even the press at 50 falls through.
  EXPECT_EQ(gesture({50}), "");
  EXPECT_EQ(gesture({300}), "world.press");
  hold = kv_InputHold(*layer, kv_InputHold::WHOLE);
  EXPECT_EQ(gesture({50}), "world.press");
  hold.release();
  EXPECT_EQ(gesture({50}), "a.focusIn a.click");
}

// At a scale of 0.5 the list reaches from 100 to 200 on the screen and the row from 150 to 200.
// Each gets the drag in its parent's coordinates: 190 for the list, (190 - 100) / 0.5 = 180 for
// the row.
TEST_F(InputTest, AContainerArmsItsDragBeforeItsChildTakesThePress) {
  const auto list = probe(*screen(), "list", 100, 200);
  list->setScale_x(0.5);
  probe(*list, "row", 100);
  EXPECT_EQ(gesture({160, 190}), "list.focusIn row.focusIn list:drag190 row:drag180 row.click list.click");
  EXPECT_EQ(gesture({110}), "row.focusOut row.focusOut list.focusIn list.click");
}

TEST_F(InputTest, ADragEndsWhoeverTakesTheRelease) {
  const auto list = probe(*screen(), "list", 0);
  const auto above = screen(UILayerGroup::TOP);
  probe(*above, "hud", 200);
  EXPECT_EQ(gesture({10, 250}), "hud.focusOut list.focusIn list:drag250");
  EXPECT_FALSE(list->IsDragReady());

  press(10, 10), input.leave(), frame();
  EXPECT_FALSE(list->IsDragReady()) << "the pointer has left the window";
  release(10, 10);

  // The release falls into the lock and cannot end the drag, so the next press, here on the hud,
  // has to have done it.
  press(10, 10), engine->OnLock_Input(), release(10, 10), engine->OnUnLock_Input();
  press(250, 10);
  EXPECT_FALSE(list->IsDragReady()) << "its release was dropped";
  release(250, 10);

  press(10, 10), engine->InputDevice()->clear(), frame();
  EXPECT_FALSE(list->IsDragReady()) << "the window has lost the focus";
}

TEST_F(InputTest, AClassWithItsOwnMoveHearsEveryMove) {
  class Tracker : public kv_Group {
   public:
    int moves = 0;

   private:
    int OnMouseMove(kv_Point, kv_Mouse&) override { return ++moves, kv_ReturnCodeType::S_OK_BREAK; }
  };
  const auto tracker = kv_ControlFactory::Create<Tracker>();
  const auto inner = probe(*probe(*screen(), "outer", 0), "inner", 0);
  inner->AddChild(tracker);
  // Neither a disabled parent nor a pointer far outside keeps moves from the tracker. The tap
  // happens where the pointer already is and adds none, hence 2.
  inner->SetEnable(false);
  move(300, 150);
  tap(300, 150);
  move(310, 150);
  EXPECT_EQ(tracker->moves, 2);
}

TEST_F(InputTest, AModalLayerKeepsPressesAndTheWheelFromWhatIsBelow) {
  probe(*screen(), "below", 200);
  const auto modal = screen(UILayerGroup::TOP);
  modal->setWidth(100), modal->modeless = false;
  probe(*modal, "ok", 0);
  EXPECT_EQ(gesture({250}), "ok.focusOut");
  input.wheel(1, 350, 10), frame();
  EXPECT_EQ(log->take(), "");
  EXPECT_FALSE(ui->IsSkipNextRendering());

  modal->SetEnable(false);
  input.wheel(1, 350, 10), frame();
  EXPECT_EQ(log->take(), "world.wheel");
}

TEST_F(InputTest, TheHoverSaysWhetherAPressFallsThrough) {
  const auto layer = screen();
  const auto frameOnly = probe(*layer, "frame", 0, 200), button = probe(*frameOnly, "button", 0, 50);
  frameOnly->inputenable = false;
  button->onOut = [&] { log->add("out"); };
  const auto isOver = [&](double x) { return move(x, 10), ui->IsOveredLeaf(); };
  EXPECT_TRUE(isOver(10));
  EXPECT_TRUE(isOver(20));
  EXPECT_EQ(log->take(), "");
  EXPECT_FALSE(isOver(100));
  EXPECT_EQ(log->take(), "out");

  const auto page = screen();
  page->SetFullScreen(true), page->setWidth(1);
  EXPECT_TRUE(isOver(300));
  page->close();
  EXPECT_FALSE(ui->IsOveredLeaf()) << "though the pointer has not moved";
}

TEST_F(InputTest, TabGoesRoundTheFocusableChildren) {
  const auto layer = screen();
  for (const char* name : {"a", "plain", "b"}) probe(*layer, name, 0)->SetFocusEnable(name[0] != 'p');
  for (const char* expected : {"a.focusIn", "a.focusOut b.focusIn", "b.focusOut a.focusIn"}) {
    key(9);
    EXPECT_EQ(log->take(), expected);
  }
  screen(UILayerGroup::TOP)->modeless = false;
  key(9);
  EXPECT_EQ(log->take(), "") << "a window wants an answer first";
}

TEST_F(InputTest, TheBackKeyGoesDownUntilAHandlerStopsIt) {
  struct Page : kv_CoreLayerUI {};
  const auto page = open<Page>(uiDocument(""));
  const auto hud = screen(UILayerGroup::TOP);
  const auto pressed = [&] { return back(), log->take(); };
  EXPECT_EQ(pressed(), "") << "a screen swallows it";
  page->SetBackKey(std::nullopt);
  EXPECT_EQ(pressed(), "world.back") << "a plain layer passes it on";

  // The handler replaces itself while it runs. It still uses its captures afterwards, and its
  // continue still holds for this press, which goes on to the page and deactivates it.
  hud->SetBackKey(BackKeyHelper::BackKeyContinueFunction([&] {
    hud->SetBackKey(BackKeyHelper::BackKeyBreakNone());
    log->add("hud");
  }));
  page->SetBackKey(BackKeyHelper::BackKeyBreakDeActive(page->GetID()));
  EXPECT_EQ(pressed(), "hud");
  EXPECT_FALSE(page->IsActivated());
}

TEST_F(InputTest, HandlersMayEndWhatIsBeingWalked) {
  const auto below = screen();
  probe(*below, "below", 0);
  {
    const auto layer = screen();
    // The press lands on b, whose handler destroys the layer while the press is still being handed
    // out there.
    probe(*layer, "a", 0), probe(*layer, "b", 0)->onPress = [this, owner = layer.get()] { ui->Destroy(owner); };
  }
  gesture({10});
  EXPECT_EQ(ui->ActivatedUIs().size(), 1u);

  probe(*screen(UILayerGroup::TOP), "leave", 0)->setEvt_click([&](kv_CoreControl& sender) {
    ui->DestoryForce();
    log->add(sender.IsGone() ? "gone" : "there");
  });
  EXPECT_EQ(gesture({10}), "leave.focusIn leave.click gone");
  EXPECT_EQ(gesture({10}), "world.press");
}

TEST_F(InputTest, TwoFingersPinchOnlyWhileTheirDistanceChanges) {
  struct Map : kv_CoreLayerUI {
    int OnPinchZoom(kv_Touch&) override { return ++pinches, kv_ReturnCodeType::S_OK_BREAK; }
    int pinches = 0;
  };
  const auto map = open<Map>(uiDocument(""));
  // Two frames see a distance of 40 and the next two one of 80, so there is a single change to
  // report.
  input.fingerDown(1, 10, 10), input.fingerDown(2, 50, 10), frame(), frame();
  EXPECT_EQ(map->pinches, 0);
  input.fingerMove(2, 90, 10), frame(), frame();
  EXPECT_EQ(map->pinches, 1);
}

}  // namespace
