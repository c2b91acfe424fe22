/*
 * Runs a cut-in on a small popup and writes down its two callbacks, "complete" when the gauge is
 * full and "end" when the show is over. With a hold, the gauge takes 1500 ms and the end follows
 * by itself between 4360 and 4760 ms. The tests close, skip, destroy or cover the popup at
 * different moments and compare what was written.
 */
#include "game/party/cut_in.h"

#include "effect/effect_mgr.h"
#include "game/scenes/popup_helper.h"
#include "support/robot/middle.h"
#include "support/stages/item_stage.h"
#include "ui/screens/popup_ui.h"

namespace {

// Three effects on the figure and the mark, and a result that opens behind it.
struct CutScreen : Popup_UI {
  // Without the hold the cut-in completes but does not end until the popup is closed.
  void StartCut(bool holds = true) {
    m_cut->start({.ms = 1500,
                  .mark = "img_success",
                  .effects = {6103, 6104, 6105},
                  .progress = [this](double progress) { showCutProgress(this, progress); },
                  .complete = [this] { log += "complete "; },
                  .end = [this] { log += "end "; },
                  .holds = holds});
  }
  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
  std::string log;
};

struct CutInStage : testing::Test {
  // As the screens do: it starts before the activation.
  void start(bool holds = true) {
    screen->StartCut(holds);
    kv_UIMgr::INST->Active(screen->GetID());
  }
  void tapSkip() {  // the robot would wait for the end of the show
    robot.tapAt(middleOf(robot, {*screen, "btn_skip"}));
  }
  bool isOpen() const { return kv_UIMgr::INST->IsExistActivated(screen->GetID()); }

  // The order of these members counts: the stage comes before the screen that is created on it,
  // and the figure is looked up in that screen.
  ItemStage robot;
  kv_Ref<CutScreen> screen =
      kv_UIMgr::INST->CreateUI_Immediately<CutScreen>("media/ui/bin/test/cut_in.ui.xml", UILayerGroup::TOP);
  kv_CoreControl& figure = *screen->FindCustomId("entity_model");
};

TEST_F(CutInStage, ItFillsItsGaugeHoldsAndEndsOnce) {
  start();
  // 760 of 1500 ms is just over half of the gauge.
  robot.wait(760);
  EXPECT_EQ(robot.text({*screen, "label_progress"}), "50%");
  EXPECT_TRUE(kv_EffectMgr::INST->IsHasOwner(&figure));
  robot.wait(900);
  EXPECT_EQ(screen->log, "complete ");
  robot.picture("held");
  // At 4360 ms in all it is still held; 400 ms later it has ended, closed the popup and taken its
  // effects off the figure.
  robot.wait(2700);
  EXPECT_TRUE(isOpen());
  robot.wait(400);
  EXPECT_EQ(screen->log, "complete end ");
  EXPECT_FALSE(isOpen());
  EXPECT_FALSE(kv_EffectMgr::INST->IsHasOwner(&figure));
}

// Each leaves nothing behind that could run later, also in the next opening.
TEST_F(CutInStage, ItEndsAtMostOnceWhateverClosesIt) {
  struct Case {
    const char* how;
    int afterMs;
    std::string expected;
  };
  // Back gives the end even before completion, a skip gives both at once, and closing or
  // destroying from outside gives no end. All rounds use the same screen, so the one that destroys
  // it stands last.
  const Case cases[] = {{"back", 500, "end "},       {"back", 2000, "complete end "}, {"menu", 500, ""},
                        {"menu", 2000, "complete "}, {"skip", 300, "complete end "},  {"place", 2000, "complete "}};
  for (const auto& [how, afterMs, expected] : cases) {
    SCOPED_TRACE(how + std::to_string(afterMs));
    start();
    robot.wait(afterMs);
    if (how == std::string("back")) robot.back();
    else if (how == std::string("menu")) screen->close();
    else if (how == std::string("skip")) tapSkip();
    else kv_UIMgr::INST->Destroy(screen.get());
    robot.wait(3600);  // one that nobody skips takes longer
    EXPECT_EQ(std::exchange(screen->log, {}), expected);
    // A skipped round is now 5300 ms old, past the moment of its regular end, so a timer left
    // running would have written a second "end".
    robot.wait(1400);
    EXPECT_EQ(screen->log, "");
  }
}

TEST_F(CutInStage, WhatFollowsCoversNoQuestion) {
  start();
  robot.wait(2000);
  PopupHelper::confirm("Already?", nullptr);
  // 6000 ms have passed, well beyond the regular end, which has to wait for as long as the
  // question is open.
  robot.wait(4000);
  EXPECT_EQ(screen->log, "complete ");
  robot.tap("OK");
  robot.wait(600);
  EXPECT_EQ(screen->log, "complete end ");
}

TEST_F(CutInStage, OneWithoutAHoldStaysUntilItIsClosed) {
  start(false);
  robot.wait(6000);
  EXPECT_TRUE(isOpen());
  // There is nothing to skip without a hold.
  EXPECT_FALSE(robot.sees({*screen, "btn_skip"}));
  robot.back();
  robot.wait(100);
  EXPECT_FALSE(isOpen());
  EXPECT_EQ(screen->log, "complete end ");
}

}  // namespace
