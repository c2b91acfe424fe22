/*
 * Checks the life of screens in the layer manager: how they open, stack, cover each other, close
 * and are destroyed, and which taps are meant for them. Logged screens write their hooks and a
 * watcher writes "left:" into one log; opened, closed and destroyed do the deed and hand back what
 * was logged, while order() names the open screens from the bottom up. Further tests cover loading
 * in the background, errors in a screen's own code and the picture that results. Opened screens
 * stay for the rest of a test, so its steps build on each other.
 */
#include "data/enums/screen_ids.h"
#include "engine/vars.h"
#include "logged_screen.h"
#include "platform/loop.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/state_monitor.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"

namespace {

using LayerManagerTest = ScreenStage;

// Groups lie above each other whatever the order of opening: s at the bottom, then a and b, then
// h. Opening a screen again merely lifts it within its group and moves the focus, without opening
// hooks. Closing keeps the instance, so a can close a second time, which gives nothing but
// "left:a"; destroying closes first and makes the id useless.
TEST_F(LayerManagerTest, ScreensOpenCoverAndClose) {
  const auto hud = screen("h", UILayerGroup::TOP), a = screen("a"), b = screen("b");
  const auto bubble = screen("s", UILayerGroup::BOTTOM);
  EXPECT_EQ(opened(hud), "h.opening h.open");
  EXPECT_EQ(opened(a), "a.opening a.open a.focus");
  EXPECT_EQ(opened(bubble), "s.opening s.open");
  EXPECT_EQ(opened(b), "b.opening b.open a.blur b.focus");
  EXPECT_EQ(order(), "sabh");

  EXPECT_EQ(opened(a), "b.blur a.focus");
  EXPECT_EQ(order(), "sbah");
  EXPECT_EQ(closed(a), "a.closing a.closed left:a a.blur b.focus");
  EXPECT_EQ(closed(a), "left:a");
  EXPECT_TRUE(ui->IsExistInst(a->GetID()));

  EXPECT_EQ(destroyed(b), "b.closing b.closed left:b b.blur b.dispose");
  EXPECT_EQ(destroyed(b), "");
  EXPECT_FALSE(ui->Active(b->GetID()) || ui->Active(screen("nowhere", UILayerGroup::None)->GetID()));
  EXPECT_EQ(order(), "sh");
}

// Screens that belong to the place go below the lowest question, and the one opened last goes on
// top of its kind: h, q, t become h, i, q, t with the icon and i, h, q, t once the hud is opened
// again. isAnswerWanted(layer) asks about what lies above that layer, so the hud under the
// question gets true and the question under a modeless tip false.
TEST_F(LayerManagerTest, WhatBelongsToThePlaceNeverCoversAQuestion) {
  const auto add = [&](const char* name, bool modeless, bool fills = false) {
    const auto made = screen(name, UILayerGroup::TOP);
    made->modeless = modeless, made->SetFullScreen(fills);
    opened(made);
    return made;
  };
  const auto hud = screen("h", UILayerGroup::TOP), icon = screen("i", UILayerGroup::TOP);
  hud->belongToPlace(), icon->belongToPlace();
  opened(hud);
  EXPECT_FALSE(ui->isPageOpen() || ui->isAnswerWanted());
  const auto question = add("q", false);
  const auto tip = add("t", true);
  EXPECT_TRUE(ui->isPageOpen() && ui->isAnswerWanted());
  EXPECT_TRUE(ui->isAnswerWanted(hud.get()));
  EXPECT_FALSE(ui->isAnswerWanted(question.get()));
  opened(icon), opened(hud);
  EXPECT_EQ(order(), "ihqt");

  const auto page = add("p", false, true);
  opened(icon);
  EXPECT_EQ(order(), "hqtpi") << "nothing shows under a page";
  EXPECT_FALSE(ui->isAnswerWanted(icon.get()));
  // With page and question gone, a modeless tip is no barrier, and the hud rises over it.
  closed(page), closed(question);
  opened(hud);
  EXPECT_EQ(order(), "tih");
}

TEST_F(LayerManagerTest, OnlyWhatWantsAnAnswerEndsTheTyping) {
  const auto page = screen("p"), tip = screen("t", UILayerGroup::TOP), question = screen("q", UILayerGroup::TOP);
  question->modeless = false;
  opened(page);
  const auto input = kv_ControlFactory::Create<kv_TextInput>();
  page->AddChild(input);
  kv_CaretManager::BeginEdit(*input);
  opened(tip);
  EXPECT_TRUE(kv_CaretManager::IsEditing());
  opened(question);
  EXPECT_FALSE(kv_CaretManager::IsEditing()) << "the field would lie over it";
}

TEST_F(LayerManagerTest, AStoryOrAWebPageWantsAnAnswerWhileItIsSeen) {
  struct Story final : kv_EmptyScene {
    int EPriority() const override { return kv_EScenePriority::HIGH; }
  };
  const auto story = kv_Make<Story>();
  engine->Enter(story, true);
  EXPECT_TRUE(ui->isAnswerWanted());
  EXPECT_FALSE(ui->isPageOpen());
  story->setVisible(false);
  EXPECT_FALSE(ui->isAnswerWanted());
  engine->Leave(story.get());
}

TEST_F(LayerManagerTest, TheSecondOfADoubleTapIsNotMeantForWhatHasJustCome) {
  const auto question = [&](const std::string& name, kv_Call<> then) {
    const auto made = screen(name, UILayerGroup::TOP);
    made->modeless = false;
    made->setEvt_click([this, name, then] { log->add(name), then(); });
    return made;
  };
  const auto below = question("below", nullptr), next = question("next", nullptr);
  const auto first = question("first", [&] { ui->Active(next->GetID()); });
  ui->Active(below->GetID()), ui->Active(first->GetID());
  log->take();
  const auto clicks = [&](kv_Point point, int pauseMs) {
    wait(pauseMs), log->take();
    tap(point.x, point.y);
    const std::string calls = log->take();
    // Keeps the last word of the log, which is what the tap led to in the end. Without a space
    // rfind gives npos, and adding 1 wraps to 0, so a single word or an empty log comes back
    // whole.
    return calls.substr(calls.rfind(' ') + 1);
  };
  EXPECT_EQ(clicks({10, 10}, 0), "next.open");
  // The tap that opened next counts as the first of a series. Pauses of 140 and 140 ms are too
  // short for a screen that has just come, one of 200 is enough. Once next has taken a tap itself,
  // 50 ms will do. Distance matters too: a tap at 200 goes through after 50 ms because the one
  // before it was at 10.
  EXPECT_EQ(clicks({20, 10}, 140), "");
  EXPECT_EQ(clicks({10, 10}, 140), "") << "nor is the third of three";
  EXPECT_EQ(clicks({10, 10}, 200), "next") << "whoever goes on tapping means what lies there";
  EXPECT_EQ(clicks({10, 10}, 300), "next") << "it has been read for a while now";
  EXPECT_EQ(clicks({10, 10}, 50), "next") << "one button may be pressed as often as one likes";

  next->close();
  EXPECT_EQ(clicks({10, 10}, 50), "") << "what has come to light";
  ui->Active(next->GetID());
  EXPECT_EQ(clicks({200, 10}, 50), "next") << "quick taps elsewhere";
  next->close(), ui->Active(next->GetID());
  EXPECT_EQ(clicks({200, 10}, 50), "") << "the same screen with another question";

  next->close(), ui->Active(first->GetID());
  EXPECT_EQ(clicks({10, 10}, 300), "next.open");
  // The clock leaps without a frame, so the 900 ms do not count as time in which the new screen
  // could be seen.
  clock.advance(900);
  EXPECT_EQ(clicks({10, 10}, 0), "") << "it came while a slow frame was made";
}

TEST_F(LayerManagerTest, ASecondPressThatLastsIsForWhatHasCome) {
  const auto question = screen("q", UILayerGroup::TOP);
  question->modeless = false;
  question->setEvt_click([&] { log->add("answer"); });
  // The tap finds the question closed and the press in the same place finds it open, so the press
  // is held back at first. Let go after 400 ms it is dropped; after 510 ms it has lasted long
  // enough, and focus and click are both delivered.
  const auto pressTwice = [&] { closed(question), wait(600), tap(10, 10), opened(question), press(10, 10); };
  pressTwice(), wait(400), release(10, 10);
  EXPECT_EQ(log->take(), "");
  pressTwice(), wait(510), release(10, 10);
  EXPECT_EQ(log->take(), "q.focus answer");

  pressTwice(), clock.advance(600), input.move(12, 10), release(12, 10);
  EXPECT_EQ(log->take(), "") << "a tap during a slow frame";
  // Going to the background ends the press that is being held back. The 600 ms afterwards would be
  // long enough to deliver it if it were still waiting.
  pressTwice(), platform::setActive(false), platform::setActive(true), wait(600), move(12, 10);
  EXPECT_FALSE(engine->InputDevice()->Mouse().IsKeyDown(kv_MouseType::LBUTTON)) << "it was let go in the background";
}

TEST_F(LayerManagerTest, AButtonThatCountsEachTapLosesNoneToWhatIsSentMeanwhile) {
  struct Sender final : kv_EmptyScene {
    // A deed is noted in every update, so without countsEachTap the taps 80 ms apart would risk
    // being taken for second taps.
    void Update(double) override { kv_SecondTap::noteDeed(); }
  };
  const auto sender = kv_Make<Sender>();
  engine->Enter(sender, true);
  const auto skill = screen("s");
  skill->countsEachTap = true;
  skill->setEvt_click([&] { log->add("cast"); });
  opened(skill);
  for (int i = 0; i < 3; ++i) tap(10, 10), wait(80);
  EXPECT_EQ(log->take(), "s.focus cast s.focus cast s.focus cast");
  engine->Leave(sender.get());
}

TEST_F(LayerManagerTest, ATapOnTheWorldAndAQuickOneOnTheHudBesideItBothAct) {
  const auto hud = screen("hud", UILayerGroup::TOP, "width='50' height='50'");
  hud->belongToPlace();
  hud->setEvt_click([&] { log->add("pressed"); });
  opened(hud);
  tap(70, 10), wait(50), log->take();
  tap(40, 10);
  EXPECT_EQ(log->take(), "hud.focus pressed");
}

TEST_F(LayerManagerTest, HooksAndListenersMayOpenCloseAndDestroyTheirOwnScreen) {
  const auto below = screen("z");
  opened(below);
  // Closes a fresh screen while the action runs in the named hook, or in the watcher when the name
  // is empty. The local handle keeps the screen alive after a destroy, so that the rest of the
  // closing can still be logged.
  const auto closing = [&](const char* hook, auto action) {
    const auto a = screen("a");
    opened(a);
    (*hook ? a->once[hook] : watcher->then) = [&] { action(*a); };
    const std::string calls = closed(a) + " = " + order();
    destroyed(a);
    return calls;
  };
  const auto close = [&](LoggedScreen& a) { a.close(); };
  const auto open = [&](LoggedScreen& a) { ui->Active(a.GetID()); };
  const auto destroy = [&](LoggedScreen& a) { ui->Destroy(&a); };

  EXPECT_EQ(closing("closing", close), "a.closing a.closed left:a a.blur z.focus = z");
  // A screen opened again in its closing hook first finishes closing and then opens; in its closed
  // hook it is back before anyone is told that it left, so "left:a" is missing. A destroy in the
  // closing hook puts dispose in the place of closed.
  EXPECT_EQ(closing("closing", open), "a.closing a.closed left:a a.blur z.focus a.opening a.open z.blur a.focus = za");
  EXPECT_EQ(closing("closed", open), "a.closing a.closed a.opening a.open a.blur a.focus = za");
  EXPECT_EQ(closing("closing", destroy), "a.closing a.dispose left:a z.focus = z");
  EXPECT_EQ(closing("", destroy), "a.closing a.closed left:a left:a a.dispose z.focus = z");
  EXPECT_EQ(closing("closed", [&](LoggedScreen&) { ui->DestoryForce(); }),
            "a.closing a.closed a.dispose z.closing z.closed left:z z.dispose left:a = ");

  // The forced destroy above took z along as well, which is why nothing is left in the order here.
  // Active answers false when the screen did not survive its own hooks.
  for (const char* hook : {"opening", "open"}) {
    const auto a = screen("a");
    a->once[hook] = [&] { ui->Destroy(a.get()); };
    EXPECT_FALSE(ui->Active(a->GetID())) << hook;
    EXPECT_EQ(order(), "");
  }
}

TEST_F(LayerManagerTest, AScreenWhoseHookThrowsStillCloses) {
  const auto a = screen("a");
  opened(a);
  a->once["closing"] = [] { throw std::runtime_error("a screen's mistake"); };
  // The closed hook is skipped after the throw, but the watcher and the focus are served, and the
  // screen can open again.
  EXPECT_EQ(closed(a), "a.closing left:a a.blur");
  EXPECT_EQ(opened(a), "a.opening a.open a.focus");
}

TEST_F(LayerManagerTest, AScreenThatFailsInEachFrameLeavesTheOthersTheirs) {
  struct Broken final : kv_CoreLayerUI {
    void Update(double) override { throw std::runtime_error("a broken screen"); }
  };
  struct Whole final : kv_CoreLayerUI {
    void Update(double) override { ++updates; }
    int updates = 0;
  };
  int errors = 0;
  platform::setUncaughtHandler([&](const std::exception_ptr&) { ++errors; });
  const auto below = make<Whole>(uiDocument("", ""));
  for (const auto& layer : {kv_Ref<kv_CoreLayerUI>(below), kv_Ref<kv_CoreLayerUI>(make<Broken>(uiDocument("", "")))})
    ui->Active(layer->GetID());
  for (int frames = 0; frames < 2; ++frames) ui->Update(0.1);
  // The handler refers to a local counter and has to go before that does.
  platform::setUncaughtHandler(nullptr);
  EXPECT_EQ(below->updates, 2);
  EXPECT_EQ(errors, 2);
}

TEST_F(LayerManagerTest, AChangeOfPlaceSparesThoseMadeToStay) {
  const auto a = screen("a");
  const auto kept = ui->DontDestoryCreateUI_Immediately("None", nullptr, UILayerGroup::TOP);
  opened(a), ui->Active(kept->GetID());
  ui->DestoryForce();
  EXPECT_EQ(log->take(), "a.closing a.closed left:a a.blur a.dispose");
  EXPECT_TRUE(ui->IsExistActivated(kept->GetID()));
}

TEST_F(LayerManagerTest, ALayerMadeInTheBackgroundAnswersOnceAndOnlyLater) {
  write("good.ui.xml", uiDocument("customid='good'"));
  write("broken.ui.xml", "<kv><header>");
  write("foreign.ui.xml", "<kv/>");
  const struct {
    const char *path, *calls, *missed;
  } cases[] = {{"None", ".init 0", ""},
               {"good.ui.xml", "good.init 0", ""},
               {"lost.ui.xml", ".dispose -1", "file:lost.ui.xml"},
               {"broken.ui.xml", ".dispose -1", "file:broken.ui.xml"},
               {"foreign.ui.xml", ".dispose -1", "file:foreign.ui.xml"}};
  for (const auto& [path, calls, missed] : cases) {
    const auto layer =
        ui->CreateUI(path, makeScreen<LoggedScreen>, UILayerGroup::TOP, [&](int code, kv_CoreLayerUI* made) {
          log->add(std::to_string(code));
          EXPECT_EQ(made != nullptr, code == 0);
        });
    EXPECT_EQ(log->take(), "");
    // Runs frames until something is logged. The text is looked at without being taken, so the
    // line below still finds all of it.
    turnsUntil([&] { return frame(1), !log->text.empty(); });
    EXPECT_EQ(log->take(), calls);
    EXPECT_EQ(misses->take(), missed);
    EXPECT_EQ(ui->IsExistInst(layer->GetID()), !*missed);

    // Loading at once hands back a layer even when the file is bad; initialized() tells the
    // difference. The miss is reported a second time.
    EXPECT_EQ(ui->CreateUI_Immediately(path, nullptr, UILayerGroup::TOP)->initialized(), !*missed);
    EXPECT_EQ(misses->take(), missed);
  }

  // Neither "late" nor "replaced" may turn up in the log: the first layer is destroyed before its
  // file has arrived, and the second Load takes the place of the first. GetRes answers in lower
  // case although the path was given as GOOD.
  ui->Destroy(ui->CreateUI("good.ui.xml", nullptr, UILayerGroup::TOP, [&](int, auto) { log->add("late"); }).get());
  const auto own = kv_ControlFactory::Create<LoggedScreen>();
  own->Load("foreign.ui.xml", [&](int, kv_CoreLayerUI*) { log->add("replaced"); });
  own->Load("GOOD.ui.xml", [&](int code, kv_CoreLayerUI* layer) { log->add(layer->GetRes() + std::to_string(code)); });
  turnsUntil([&] { return frame(1), own->initialized(); });
  EXPECT_EQ(log->take(), "left: good.init good.ui.xml0");
}

TEST_F(LayerManagerTest, TheMonitorHearsOfScreensLateAndWithTheirIds) {
  struct Guide : kv_IBase {
    void onScreen(kv_Event& event, const kv_Ref<kv_CoreLayerUI>&, int id) {
      heard += event.type.text + std::to_string(id) + ' ';
    }
    std::string heard;
  };
  const auto guide = kv_Make<Guide>();
  const auto monitor = kv_Make<kv_EventDispatcher>();
  monitor->addEventListener<&Guide::onScreen>(kv_EventType_UIEventMonitor::UI_ACTIVATE, guide.get());
  monitor->addEventListener<&Guide::onScreen>(kv_EventType_UIEventMonitor::UI_DEACTIVATE, guide.get());
  kv_UIStateMonitor::setSink(monitor.get());

  const auto quests = screen("q");
  quests->screenId = UIFileCID::Quest;
  // The screen is gone by the time the frame sends the news, so the id, 8 here, must have been
  // kept apart from it.
  opened(quests), destroyed(quests);
  EXPECT_EQ(guide->heard, "");
  frame();
  EXPECT_EQ(guide->heard, "uiactivate8 uideactivate8 ");
}

TEST_F(LayerManagerTest, OnlyAFullScreenThatIsSeenHidesTheWorld) {
  const auto page = screen("p");
  page->SetFullScreen(true);
  opened(page);
  EXPECT_TRUE(ui->IsSkipNextRendering());
  EXPECT_EQ(ui->LastestFullScreenActivated(), page.get());
  page->setVisible(false);
  EXPECT_FALSE(ui->IsSkipNextRendering());
  closed(page);
  EXPECT_FALSE(ui->LastestFullScreenActivated());
}

TEST_F(LayerManagerTest, TheLowestPopupDimsWhatIsBehindItForAsLongAsItIsOpen) {
  const auto white = [](int x) {
    return uiDocument("tx='" + std::to_string(x) + "'", "<Component type='COLORPANEL' fill_color='0xFFFFFFFF'/>");
  };
  const auto reds = [&] {
    const auto shown = picture();
    return std::array{shown->pixel(50, 50) >> 16 & 255, shown->pixel(150, 50) >> 16 & 255,
                      shown->pixel(250, 50) >> 16 & 255};
  };
  using Reds = decltype(reds());
  // The panels are 100 wide, and reds() samples the middle of each. Just the lowest popup dims,
  // and just what lies behind it: 255 * 0.3 gives 77 for the plain layer, while the upper popup
  // leaves the lower one at 255. Once the lower is closed the upper takes over, and the value
  // stays 77 instead of doubling. A LIGHT popup leaves 255 * 0.7, or 179.
  const auto lower = open<Popup_UI>(white(100), UILayerGroup::TOP),
             upper = open<Popup_UI>(white(200), UILayerGroup::TOP);
  open(white(0));
  frame(2'000'000);
  EXPECT_EQ(reds(), (Reds{77, 255, 255}));
  lower->close();
  EXPECT_EQ(reds(), (Reds{77, 0, 255}));
  upper->close();
  EXPECT_EQ(reds(), (Reds{255, 0, 0}));
  struct Light final : Popup_UI {
    Light() : Popup_UI(LIGHT) {}
  };
  const auto light = open<Light>(white(100), UILayerGroup::TOP);
  frame(2'000'000);
  EXPECT_EQ(reds(), (Reds{179, 255, 0}));
  light->close();

  kv_Vars::ViewUI = false;
  EXPECT_EQ(reds(), (Reds{0, 0, 0}));
  // The switch is shared by the whole program, so it has to be set back for the tests that follow.
  kv_Vars::ViewUI = true;
}

}  // namespace
