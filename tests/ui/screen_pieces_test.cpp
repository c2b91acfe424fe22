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
  screen->lock->begin(), other->lock->begin();
  EXPECT_FALSE(screen->inputchildren);
  screen->close();
  wait(50);
  EXPECT_FALSE(screen->inputchildren) << "it is still there";
  wait(100);
  EXPECT_TRUE(screen->inputchildren);
  EXPECT_FALSE(other->inputchildren);

  ui->Active(screen->GetID());
  screen->lock->end();  // the late answer
  EXPECT_TRUE(screen->inputchildren);
  screen->lock->begin();
  kv_RequestLock::endAll();
  EXPECT_TRUE(screen->inputchildren && other->inputchildren) << "the connection is lost";

  screen->close();
  wait(150);
  screen->lock->begin();  // by a question that was still open
  ui->Active(screen->GetID());
  EXPECT_TRUE(screen->inputchildren);
}

struct TabbedScreen : kv_CoreLayerUI {
  void InitializedCall() override {
    for (const char* which : {"a", "b"}) tabs.add(*this, std::string("btn_") + which, std::string("group_") + which);
  }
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
  tap(120, 20), tap(20, 20);
  EXPECT_EQ(screen->look(), "aa");
}

}  // namespace
