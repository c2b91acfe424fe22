#include "game/party/cut_in.h"

#include "effect/effect_mgr.h"
#include "support/item_stage.h"
#include "ui/screens/popup_ui.h"

namespace {

// Three effects on the figure and the mark, and a result that opens behind it.
struct CutScreen : Popup_UI {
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
  bool isOpen() const { return kv_UIMgr::INST->IsExistActivated(screen->GetID()); }

  ItemStage robot;
  kv_Ref<CutScreen> screen =
      kv_UIMgr::INST->CreateUI_Immediately<CutScreen>("media/ui/bin/test/cut_in.ui.xml", UILayerGroup::TOP);
  kv_CoreControl& figure = *screen->FindCustomId("entity_model");
};

TEST_F(CutInStage, ItFillsItsGaugeHoldsAndEndsOnce) {
  start();
  robot.wait(760);
  EXPECT_EQ(robot.text({*screen, "label_progress"}), "50%");
  EXPECT_TRUE(kv_EffectMgr::INST->IsHasOwner(&figure));
  robot.wait(900);
  EXPECT_EQ(screen->log, "complete ");
  robot.picture("held");
  robot.wait(2700);
  EXPECT_TRUE(isOpen());
  robot.wait(400);
  EXPECT_EQ(screen->log, "complete end ");
  EXPECT_FALSE(isOpen());
  EXPECT_FALSE(kv_EffectMgr::INST->IsHasOwner(&figure));
}

}  // namespace
