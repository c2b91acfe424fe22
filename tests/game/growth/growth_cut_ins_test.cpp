/*
 * Ends the shows of combining, reinforcing and feeding in different ways and looks at what
 * remains. A table describes each show by its page, its cut and its result, and the parameterised
 * test goes through the endings for each of them with the page open beneath. The shows are started
 * directly with invented results, so no request is made. A last test checks that the page under a
 * show can't be tapped.
 */
#include "effect/effect_mgr.h"
#include "game/growth/combine/combine_cut_screens.h"
#include "game/growth/dragon/dragon_farm_cut_screens.h"
#include "game/growth/reinforce/reinforce_cut_screens.h"
#include "game/party/own_fellows.h"
#include "support/robot/middle.h"

// The shows after a growth step and their results. Whatever ends one, its result opens at most once, and no effect is
// left.
namespace {

struct Show {
  const char* name;
  UIFileCID main, cut, result;
  // A plain function pointer, so the lambdas in the table can't capture anything.
  void (*start)();  // as the main screen does
};

template <class Cut, class F>
void start(int cut, F begin) {
  // The show begins in the callback, where its layer is at hand. The cast to a reference throws if
  // the screen is of another class, so a wrong row in the table can't pass unnoticed. begin is
  // copied into the callback and doesn't depend on this call's variables.
  kv_UIMgr::INST->ckey_active(cut, [begin](int, kv_CoreLayerUI* layer) { begin(dynamic_cast<Cut&>(*layer)); });
}

const Show SHOWS[] = {
    {"Combine", UIFileCID::Combine, UIFileCID::Combine_Cut, UIFileCID::Combine_Result,
     [] {
       start<Combine_Cut_UI>(UIFileCID::Combine_Cut, [](Combine_Cut_UI& cut) {
         cut.StartCut({.fellow = OwnFellows::uid(2), .isExpectBigSuccess = true});
       });
     }},
    {"Reinforce", UIFileCID::Reinforce, UIFileCID::Reinforce_Cut, UIFileCID::Reinforce_Result,
     [] {
       start<Reinforce_Cut_UI>(UIFileCID::Reinforce_Cut, [](Reinforce_Cut_UI& cut) {
         cut.StartCut({.fellow = OwnFellows::uid(2), .isExpectBigSuccess = true, .bonusStat = 2});
       });
     }},
    {"Feed", UIFileCID::DragonFarm, UIFileCID::DragonFarm_Cut, UIFileCID::DragonFarm_Result,
     [] {
       start<DragonFarm_Cut_UI>(UIFileCID::DragonFarm_Cut,
                                [](DragonFarm_Cut_UI& cut) { cut.StartCut({.exp = 10, .level = 1}); });
     }},
};

struct GrowthShows : OwnFellows, testing::WithParamInterface<Show> {
  const Show& show = GetParam();

  bool hasEffects() const {
    // A cut that can't be found or lacks one of these controls counts as having no effect there,
    // so the same check serves all shows, before and after their end.
    const auto* const cut = kv_UIMgr::INST->ckey_find(show.cut);
    for (const char* const owner : {"entity_model", "img_success", "img_complete"})
      if (auto* const control = cut ? cut->FindCustomId(owner) : nullptr)
        if (kv_EffectMgr::INST->IsHasOwner(control)) return true;
    return false;
  }
  void tapSkip() {  // the robot would wait for the end of the show
    robot.tapAt(middleOf(robot, {show.cut, "btn_skip"}));
  }
};

TEST_P(GrowthShows, EndOnceWhateverThePlayerDoes) {
  // Milliseconds: 700 falls into the running show and 4000 into its later part, where it is still
  // open. 9000 is enough for a show to end by itself, and for anything left over to appear.
  constexpr int RUNNING = 700, HOLDING = 4000, OVER = 9000;
  const struct {
    const char* how;
    int afterMs;
    // Whether the result opens afterwards. Going to the menu is the one ending that leads to none.
    bool leadsOn;
  } ends[] = {{"back", RUNNING, true},  {"back", HOLDING, true}, {"menu", RUNNING, false},
              {"menu", HOLDING, false}, {"skip", RUNNING, true}, {"nothing", 0, true}};
  open(show.main);
  for (const auto& [how, afterMs, leadsOn] : ends) {
    SCOPED_TRACE(how + std::to_string(afterMs));
    show.start();
    robot.wait(afterMs);
    EXPECT_TRUE(robot.isOpen(show.cut));
    EXPECT_TRUE(hasEffects());
    robot.picture(how);
    if (how == std::string("back")) robot.back();
    if (how == std::string("menu")) kv_UIMgr::INST->ckey_deActive(show.cut);
    // A show without this button is left alone here. It then ends by itself within the wait below,
    // and its result is expected all the same.
    if (how == std::string("skip") && kv_UIMgr::INST->ckey_find(show.cut)->FindCustomId("btn_skip")) tapSkip();
    robot.wait(OVER);
    EXPECT_FALSE(robot.isOpen(show.cut));
    EXPECT_FALSE(hasEffects());
    EXPECT_EQ(robot.isOpen(show.result), leadsOn);
    if (leadsOn) robot.picture("result"), robot.back();
    // The second long wait is for a result that would open once more after it was closed.
    robot.wait(OVER);
    EXPECT_FALSE(robot.isOpen(show.result));
  }
}

INSTANTIATE_TEST_SUITE_P(Of, GrowthShows, testing::ValuesIn(SHOWS),
                         [](const auto& show) { return std::string(show.param.name); });

TEST_F(OwnFellows, APageTakesNoTapsUnderItsShow) {
  open(UIFileCID::Reinforce);
  // Measured before the show covers the page, because the taps go to a place and not to a control.
  const kv_Point button = middleOf(robot, {UIFileCID::Reinforce, "btn_target_input"});
  const auto tapPage = [&] { robot.tapAt(button), robot.wait(300); };
  start<Reinforce_Cut_UI>(UIFileCID::Reinforce_Cut, [](Reinforce_Cut_UI& cut) { cut.StartCut({.fellow = uid(2)}); });
  robot.wait(300);
  tapPage();
  EXPECT_FALSE(robot.isOpen(UIFileCID::Reinforce_Target));
  kv_UIMgr::INST->ckey_deActive(UIFileCID::Reinforce_Cut);
  robot.wait(500);
  // The same tap works once the show is gone, which proves that it was the show that held back the
  // first one.
  tapPage();
  EXPECT_TRUE(robot.isOpen(UIFileCID::Reinforce_Target));
}

}  // namespace
