// Dialogs on layouts that the sample does not have. Those on its own are played in tests/app.

#include "ui/popups/popup_manager.h"
#include "ui_stage.h"

namespace {

// The manager is disposed in the fixture's own destructor, which runs before the members and the
// stage beneath are torn down, so its windows still have a stage to leave.
struct PopupTest : UiStage {
  static constexpr const char* LAYOUT = "media/ui/bin/common/popup_layout01.ui.xml";
  ~PopupTest() override { popups->dispose(); }

  // The row lands after the content's place, so each test decides whether the layout has a
  // group_btn_list. The content's width is odd, which makes the rounding of its half visible, and
  // the layout carries a fade for CLOSE.
  void writeLayout(const std::string& row) {
    write("content.ui.xml", uiDocument("width='101' height='50'"));
    write(LAYOUT, uiDocument("",
                             "<Component type='GROUP' customid='group_title' height='30'>"
                             "<Component type='LABEL' customid='title'/><Component type='BUTTON' customid='btn_x'/>"
                             "</Component><Component type='SKINABLE' customid='skinable_content'/>" +
                                 row,
                             "<DataForm customid='title' property='text'/>"
                             "<DataForm customid='skinable_content' property='skinres'/>" +
                                 fadeOn("CLOSE")));
  }
  kv_PopupManager::Window popup(int options = 0, const std::string& title = "") {
    return popups->Popup(0, "content.ui.xml", {.title = title}, {.options = options});
  }

  kv_Ref<kv_PopupManager> popups = kv_Make<kv_PopupManager>();
};

// Popup fails here in two stages: first the layout file is missing, then the layout is read but
// lacks group_btn_list.
TEST_F(PopupTest, AHalfMadeWindowLeavesNothingBehind) {
  EXPECT_FALSE(popup());
  EXPECT_EQ(misses->take(), std::string("file:") + LAYOUT);
  writeLayout("");
  // A failed Popup returns nothing to ask, so the id that its layer would have had is worked out
  // beforehand and looked up afterwards.
  const std::uint32_t next = kv_UIMgr::NextUILayerID(UILayerGroup::TOP) + 1;
  EXPECT_FALSE(popup());
  EXPECT_EQ(misses->take(), "control:group_btn_list");
  EXPECT_FALSE(kv_ControlFactory::FindControlInst(next));
}

TEST_F(PopupTest, OnlyTheManagersClosePlaysItsAnimation) {
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  const auto plain = popup(kv_PopupManager::E_OPT_SHOW_TITLE);  // there is none to show
  const auto titled = popup(kv_PopupManager::E_OPT_SHOW_TITLE, "Title");
  // Half of 101 is 50.5 and goes to -51. The titled window adds the title's 30 to the height of
  // 50, so it spans 80 from -40, and its content starts 30 lower, at -10.
  EXPECT_EQ(plain->GetLocalBound(), (kv_Rectangle{-51, -25, 101, 50}));
  EXPECT_EQ(titled->GetLocalBound(), (kv_Rectangle{-51, -40, 101, 80}));
  EXPECT_EQ(titled->content().Parent()->localpos(), (kv_Point{-51, -10}));

  // The key reaches the titled window, opened last, and ends it at once without the fade, so
  // IsClosed stays false.
  back();
  EXPECT_TRUE(titled->IsGone());
  EXPECT_FALSE(titled->IsClosed());
  popups->Close(plain.get());
  wait(60);
  // A second Close in the middle of the fade must not start it anew. If it did, the window would
  // be only 60 into its fade at the last check and still be there.
  popups->Close(plain.get());
  EXPECT_FALSE(plain->IsGone());
  wait(60);
  EXPECT_TRUE(plain->IsGone());
}

// One question with two handlers is followed by 50 windows with a single button. Thirty of those
// are answered and closed to make room, so the newest 20 stand beside the question.
TEST_F(PopupTest, NewsMakeRoomForNewerOnesAsIfReadAndQuestionsStay) {
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  int read = 0;
  std::vector<kv_PopupManager::Window> windows{popups->Popup(0, "content.ui.xml", {.handlers = {[] {}, [] {}}})};
  for (int news = 0; news < 50; ++news)
    windows.push_back(popups->Popup(
        0, "content.ui.xml", {.buttonNames = {"OK"}, .buttonHandlers = {[&, news] {
                                                       // Index 0 is the question, so news 0 closes
                                                       // windows[1]. The handler runs inside a later Popup
                                                       // call, when its own window has long been pushed and
                                                       // the index is valid.
                                                       ++read, popups->Close(windows[std::size_t(news) + 1].get());
                                                     }}}));
  EXPECT_EQ(read, 30);
  EXPECT_EQ(std::ranges::count_if(windows, &kv_IBase::IsGone), 30);
  EXPECT_FALSE(windows.front()->IsGone() || windows.back()->IsGone());
  misses->take();  // the layout has no buttons
}

// Closing by key or by a tap outside answers with the first of two buttons, or with the single
// one. Bare handlers are not called, since they stand for consent; a refusal is called if there is
// one.
TEST_F(PopupTest, WhoeverClosesItUnansweredHasRefused) {
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  const auto noting = [this](const char* word) { return kv_UIHandler([this, word] { log->add(word); }); };
  const struct {
    kv_PopupContent content;
    const char* answer;
  } cases[] = {{{.buttonNames = {"No", "Yes"}, .buttonHandlers = {noting("no"), noting("yes")}}, "no"},
               {{.buttonNames = {"OK"}, .buttonHandlers = {noting("ok")}}, "ok"},
               {{.handlers = {noting("yes")}}, ""},
               {{.handlers = {noting("yes")}, .refusal = noting("no")}, "no"}};
  for (const auto& [content, answer] : cases)
    for (const bool byKey : {true, false}) {
      const auto window = popups->Popup(0, "content.ui.xml", content, {.options = popups->E_OPT_CLICKOUT_CLOSE});
      wait(400);  // or the next tap at that place would be the second of a double tap
      byKey ? back() : tap(390, 190);
      EXPECT_EQ(log->take(), answer);
      EXPECT_TRUE(window->IsGone());
    }
  misses->take();  // the layout has no buttons

  kv_PopupManager::Window window;
  // The window is captured by reference because it is assigned only after the handler is made. The
  // handler closes the window it is called from, so the second key press meets one that is already
  // fading and must not ask again.
  const auto close = [&] { log->add("no"), popups->Close(window.get()); };
  window = popups->Popup(0, "content.ui.xml", {.refusal = close});
  back(), back();
  EXPECT_EQ(log->take(), "no") << "once, though it takes its time to close";
}

// The press begins before the window exists, so its release does not count as a click on it, even
// with the option to close anywhere. A whole tap afterwards does.
TEST_F(PopupTest, NewsThatComeUnderAFingerThatIsDownStay) {
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  press(300, 100);
  const auto window = popup(kv_PopupManager::E_OPT_CLICK_ANYWHERE_CLOSE);
  wait(400), release(300, 100);
  EXPECT_FALSE(window->IsGone());
  tap(300, 100);
  EXPECT_TRUE(window->IsGone());
}

// The window keeps the tap from the page below but lets the wheel through, so the page counts no
// press and one turn.
TEST_F(PopupTest, BelowAQuestionTheWheelStillTurns) {
  struct Page : kv_CoreLayerUI {
    int OnMouseDown(kv_Point, kv_Mouse&) override { return ++presses, kv_ReturnCodeType::S_OK_BREAK; }
    int OnMouseWheeling(kv_Point, kv_Mouse&) override { return ++turns, kv_ReturnCodeType::S_OK_BREAK; }
    int presses = 0, turns = 0;
  };
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  const auto page = open<Page>(uiDocument(""));
  const auto window = popup();
  tap(300, 100);
  input.wheel(1, 300, 100), frame();
  EXPECT_EQ(page->presses, 0);
  EXPECT_EQ(page->turns, 1);
}

TEST_F(PopupTest, AClickOnPaperThatTakesNoInputIsNotOutside) {
  writeLayout("<Component type='GROUP' customid='group_btn_list'/>");
  const auto window = popup(kv_PopupManager::E_OPT_CLICKOUT_CLOSE);
  // The untitled window reaches from -51 to 50 around its position, so at 200 it covers 149 to
  // 250. The tap at 200 hits it although it takes no input; the one at 260 is outside.
  window->MoveTo(200, 100), window->SetInputEnable(false);
  tap(200, 100);
  EXPECT_FALSE(window->IsGone());
  tap(260, 100);
  EXPECT_TRUE(window->IsGone());
}

}  // namespace
