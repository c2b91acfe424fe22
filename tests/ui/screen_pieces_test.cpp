#include "ui/controls/bitmap_button.h"
#include "ui/screens/page_tabs.h"
#include "ui/screens/screen_part.h"
#include "ui_stage.h"

namespace {

using ScreenPieces = UiStage;

// A screen that asks the server, and may be closed before the answer comes.
struct AskingScreen : kv_CoreLayerUI {
  const kv_Ref<kv_RequestLock> lock = kv_Make<kv_RequestLock>(*this);
};

TEST_F(ScreenPieces, AScreenThatClosesBeforeTheAnswerTakesInputAgain) {
  const auto screen = open<AskingScreen>(uiDocument("width='400' height='200'", "", fadeOn("INACTIVE")));
  const auto other = open<AskingScreen>(uiDocument("width='400' height='200'"));
  // Both screens wait, so the end of one can be told from the end of all.
  screen->lock->begin(), other->lock->begin();
  EXPECT_FALSE(screen->inputchildren);
  screen->close();
  // The fade is still running after 50 and over after 150. The hold is dropped when the screen has
  // really gone, not when close is called.
  wait(50);
  EXPECT_FALSE(screen->inputchildren) << "it is still there";
  wait(100);
  EXPECT_TRUE(screen->inputchildren);
  EXPECT_FALSE(other->inputchildren);

  ui->Active(screen->GetID());
  // The request was given up with the close, so this end has no hold left to take away and must
  // not upset the screen that is open again.
  screen->lock->end();  // the late answer
  EXPECT_TRUE(screen->inputchildren);
  screen->lock->begin();
  kv_PendingRequest::endAll();
  EXPECT_TRUE(screen->inputchildren && other->inputchildren) << "the connection is lost";

  screen->close();
  wait(150);
  // A hold taken while the screen is closed must not outlast its next opening, or the screen would
  // come back without input.
  screen->lock->begin();  // by a question that was still open
  ui->Active(screen->GetID());
  EXPECT_TRUE(screen->inputchildren);
}

// A guide puts the screen out of use while it waits for an answer, which comes first or last.
TEST_F(ScreenPieces, EachHoldOnAScreenIsLetGoOfByItself) {
  for (const bool isAnswerFirst : {true, false}) {
    const auto screen = open<AskingScreen>(uiDocument("width='400' height='200'"));
    // Two requests need two answers. The guide's hold covers the screen itself and its children,
    // while a request blocks the children alone.
    screen->lock->begin(), screen->lock->begin();
    auto guide = kv_InputHold(*screen, kv_InputHold::WHOLE);
    EXPECT_FALSE(screen->inputenable);
    EXPECT_TRUE(screen->lock->end());
    EXPECT_TRUE(screen->lock->isHeld()) << "of two requests one is still under way";
    // The casts give both branches the type void. If the answer comes first, the guide still
    // blocks everything; if the guide goes first, the screen takes input again but its children
    // wait for the answer.
    isAnswerFirst ? void(screen->lock->end()) : guide.release();
    EXPECT_FALSE(screen->inputchildren);
    EXPECT_EQ(screen->inputenable, !isAnswerFirst);
    isAnswerFirst ? guide.release() : void(screen->lock->end());
    EXPECT_TRUE(screen->inputenable && screen->inputchildren);
    EXPECT_FALSE(screen->lock->end()) << "nobody has waited for this one";
  }
}

// The number from shownData is what is compared between frames; redraw only counts its calls.
struct DataPage : kv_CoreLayerUI {
  unsigned shownData() const override { return data; }
  void redraw() override { ++redraws; }
  unsigned data = 1;
  int redraws = 0;
};

TEST_F(ScreenPieces, APageRedrawsOnceInAFrameInWhichItsDataHaveChanged) {
  const auto page = open<DataPage>(uiDocument("width='400' height='200'"));
  frame();
  EXPECT_EQ(page->redraws, 0) << "it has just drawn all";
  // Two changes before a frame make one redraw, and the second frame, without a change, adds none.
  page->data = 2, page->data = 3;
  frame(), frame();
  EXPECT_EQ(page->redraws, 1);
  page->data = 0;  // they come anew
  frame();
  EXPECT_EQ(page->redraws, 1);
  page->data = 4;
  frame();
  EXPECT_EQ(page->redraws, 2);

  int redrawsAtClick = -1;
  page->setEvt_click([&] { redrawsAtClick = page->redraws; });
  // Click and new data meet in one frame. The handler has to run before the redraw, so it still
  // sees the count of 2.
  input.press(platform::MouseButton::Left, 10, 10), input.release(platform::MouseButton::Left, 10, 10);
  page->data = 5;
  frame();
  EXPECT_EQ(redrawsAtClick, 2) << "a click acts on what the player has seen";
  frame();
  EXPECT_EQ(page->redraws, 3);
}

struct TabbedScreen : kv_CoreLayerUI {
  void InitializedCall() override {
    for (const char* which : {"a", "b"}) tabs.add(*this, std::string("btn_") + which, std::string("group_") + which);
  }
  // Each tab adds its letter once if its button is disabled and once if its page is shown and
  // takes input. "aa" thus means that button and page agree and the other pair is off.
  std::string look() const {
    std::string text;
    for (const char* which : {"a", "b"}) {
      if (!FindCustomId(std::string("btn_") + which)->IsEnable()) text += which;
      const kv_CoreControl& page = *FindCustomId(std::string("group_") + which);
      if (page.visible() && page.inputchildren) text += which;
    }
    return text;
  }
  kv_PageTabs tabs;
};

TEST_F(ScreenPieces, ATapOnATabOpensItsPageAlone) {
  std::string controls;
  for (const char* page : {"a", "b"})
    controls += std::string("<Component type='GROUP' customid='group_") + page + "' inputenable='false'/>";
  for (const auto& [id, x] : {std::pair("a", "0"), {"b", "100"}})
    controls +=
        std::string("<Component type='BUTTON' customid='btn_") + id + "' tx='" + x + "' width='50' height='50'/>";
  const auto screen = open<TabbedScreen>(uiDocument("width='400' height='200'", controls));
  screen->tabs.show(0);
  EXPECT_EQ(screen->look(), "aa");
  tap(120, 20);
  EXPECT_EQ(screen->look(), "bb");
  EXPECT_EQ(screen->tabs.shown(), 1);
  // The first tap hits the button of the page already shown and changes nothing; the second
  // returns to the other page.
  tap(120, 20), tap(20, 20);
  EXPECT_EQ(screen->look(), "aa");
}

}  // namespace
