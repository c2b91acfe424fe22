/*
 * Walks through the breakthrough of a fellow: choosing one, looking at the steps, confirming, and
 * watching the change from the old form to the new. The fixture prepares two fellows and opens the
 * page, so each test begins there with nobody chosen. Some tests choose by tapping through the
 * picker, others hand a fellow straight to the screen with InputTargetFellow.
 */
#include "data/enums/world_types.h"
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "game/growth/growth_stage.h"
#include "player/buff_models.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/shop_messages.h"
#include "support/player_events.h"
#include "support/robot/middle.h"
#include "ui/controls/slice_panel.h"
#include "ui/screens/state_monitor.h"

namespace {

using Id = UIFileCID;

struct Breakthrough : GrowthStage {
  Breakthrough() {
    // Raises fellow 1 and SPARE before the page opens, so that both are ready. SPARE + 1 is left
    // as it was and serves as the one who is too young.
    for (const int number : {1, SPARE}) stored(number)->m_sLevel = 15, stored(number)->m_sClassLevel = 3;
    robot.open(Id::Breakthrough);
    robot.wait(300);
  }
};

TEST_F(Breakthrough, AFellowIsSeenInBothFormsBeforeAndAfter) {
  robot.picture("nobody");
  // Taps the place itself, as the button has nothing to open while nobody is chosen.
  robot.tapAt(middleOf(robot, {Id::Breakthrough, "btn_detail"}));
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(Id::Breakthrough_Info));
  robot.tap(Id::Breakthrough, "btn_target_input");
  pick(Id::Breakthrough_Target, {1});
  robot.picture("picker");
  confirm(Id::Breakthrough_Target);
  robot.wait(300);
  robot.picture("chosen");
  robot.tap(Id::Breakthrough, "btn_detail");
  robot.wait(400);
  robot.picture("step");
  robot.tap(Id::Breakthrough_Info, "btn_close");
  robot.wait(400);
  robot.tap(Id::Breakthrough, "btn_confirm");
  answerYes();
  robot.until([&] { return robot.isOpen(Id::Breakthrough_Cut); });
  // Half a second in, the old form is still to be seen; the new one and its name follow after
  // another second and a half.
  robot.wait(500);
  robot.picture("old_form");
  robot.wait(1500);
  EXPECT_TRUE(robot.sees("Foreman Bram"));
  robot.picture("new_form");
  robot.tap(Id::Breakthrough_Cut, "btn_detail");
  robot.wait(500);
  robot.picture("details");
  robot.tap(Id::Breakthrough_Result, "btn_close");
  // The scene must stay open until the player closes it, however long that takes.
  robot.wait(4000);
  EXPECT_TRUE(robot.isOpen(Id::Breakthrough_Cut));
  robot.tap(Id::Breakthrough_Cut, "btn_close");
  robot.wait(400);
  EXPECT_TRUE(robot.sees(Id::Breakthrough, "btn_target_input"));
  // What the client knows of the fellow must match what is stored after the change.
  EXPECT_EQ(known(), stored());
}

TEST_F(Breakthrough, AGuideThatWaitsForThePageHearsOfIt) {
  PlayerEvents events;
  events.hear(kv_EventType_UIEventMonitor::UI_ACTIVATE);
  // The fixture has opened the page already. Leaving it first makes the next opening an event that
  // can be heard.
  robot.goToRoot();
  robot.open(Id::Breakthrough);
  // The comma and the bracket enclose the number, so a longer number that contains it does not
  // match.
  EXPECT_NE(events.take().find(fmt::format(",{})", int(Id::Breakthrough))), std::string::npos);
}

TEST_F(Breakthrough, TheWholeOfAStepsButtonTellsWhetherItIsOpen) {
  kv_CoreControl& button = robot.control({Id::Breakthrough, "btn_step_2"});
  const auto inner = kv_ControlFactory::Create<kv_Slice9Panel>();
  // Puts a panel two levels below the button's first child, to check that the state reaches nested
  // panels too.
  button.Children().front()->Children().front()->AddChild(inner);
  auto& screen = *kv_OpenScreen<Breakthrough_UI>(Id::Breakthrough);
  screen.InputTargetFellow(fellow(SPARE));
  EXPECT_EQ(inner->templateIndex, 122);
  // Without a fellow the step is closed, and the nested panel must change its template again.
  screen.InputTargetFellow(nullptr);
  EXPECT_EQ(inner->templateIndex, 238);
}

TEST_F(Breakthrough, AStepThatThePlayerLooksAtStaysWhateverElseChanges) {
  // The step that is being shown has its button disabled, so a disabled button is taken as the
  // sign for it.
  const auto isShown = [&](const char* step) { return !robot.control({Id::Breakthrough, step}).IsEnable(); };
  auto& screen = *kv_OpenScreen<Breakthrough_UI>(Id::Breakthrough);
  screen.InputTargetFellow(fellow(SPARE));
  robot.wait(200);
  robot.tap(Id::Breakthrough, "btn_step_2");
  robot.wait(200);
  EXPECT_TRUE(isShown("btn_step_2"));
  // A buff has nothing to do with the chosen step. The refresh it causes must not jump back to the
  // first one.
  robot.server.push("veteran", CPacket_UPDATE_BUFF_NOTIFY{{{kv_BuffModel::EXPERIENCE, 1000}}});
  robot.server.settle();
  robot.wait(200);
  EXPECT_TRUE(isShown("btn_step_2"));
  // Another fellow does start again at the first step.
  screen.InputTargetFellow(fellow(SPARE + 1));
  EXPECT_TRUE(isShown("btn_step_1"));
}

TEST_F(Breakthrough, WhatIsMissingIsShownAndNothingCanBegin) {
  auto& screen = *kv_OpenScreen<Breakthrough_UI>(Id::Breakthrough);
  // Chosen directly, to see the page with a fellow who does not meet the conditions.
  screen.InputTargetFellow(fellow(SPARE + 1));
  robot.wait(200);
  robot.picture("too_young");
  EXPECT_FALSE(robot.control({Id::Breakthrough, "btn_confirm"}).IsEnable());
  screen.InputTargetFellow(fellow(SPARE));
  EXPECT_TRUE(robot.control({Id::Breakthrough, "btn_confirm"}).IsEnable());
}

TEST_F(Breakthrough, ThePickersMarksFollowTheMoney) {
  robot.tap(Id::Breakthrough, "btn_target_input");
  robot.until([&] { return robot.isOpen(Id::Breakthrough_Target); });
  // The picker stays open through both rounds: with no money nobody is marked as ready, and with a
  // million the mark must appear without opening it again.
  for (const int money : {0, 1000000}) {
    robot.server.push("veteran", CPacket_UPDATE_STATUS{.m_UserUID = account().uid(),
                                                       .m_usType = std::uint32_t(UpdateStatusType::Brem),
                                                       .m_nParam1 = money});
    robot.server.settle();
    robot.wait(200);
    EXPECT_EQ(robot.sees("Ready"), money != 0);
  }
}

}  // namespace
