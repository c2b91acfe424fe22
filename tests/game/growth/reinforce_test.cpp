#include "game/growth/growth_stage.h"
#include "game/growth/reinforce_screen.h"

namespace {

using Id = UIFileCID;

struct Reinforce : GrowthStage {
  ListHand slots() { return {robot, {Id::Reinforce, "list_consume_fellow"}}; }
};

// Bram of the party teaches Odile, and two spare ones.
TEST_F(Reinforce, TheWholeWayFromTheMenuToOnceMoreAndBack) {
  robot.open(Id::Reinforce);
  robot.wait(300);
  robot.picture("nobody");
  robot.tap(Id::Reinforce, "btn_target_input");
  pick(Id::Reinforce_Target, {2});
  robot.picture("target");
  confirm(Id::Reinforce_Target);
  robot.wait(300);
  robot.picture("chosen");
  slots().tap(0, "btn_input");
  pick(Id::Reinforce_Consume, {1, 100, 101});
  robot.picture("materials");
  confirm(Id::Reinforce_Consume);
  robot.wait(300);
  robot.picture("ready");
  robot.tap(Id::Reinforce, "btn_confirm");
  robot.wait(300);
  robot.picture("question");
  answerYes();
  robot.picture("warning");
  answerYes();
  robot.until([&] { return robot.isOpen(Id::Reinforce_Cut); });
  robot.wait(100);
  robot.picture("cut_begin");
  robot.wait(700);
  robot.picture("cut_middle");
  robot.wait(1200);
  robot.picture("cut_end");
  robot.until([&] { return robot.isOpen(Id::Reinforce_Result); });
  robot.wait(400);
  robot.picture("result");
  EXPECT_EQ(known(), stored());
  EXPECT_EQ(kv_UserDB::FellowModel().CurrentFormationInfo()->size(), 1u);
  robot.tap(Id::Reinforce_Result, "btn_continue");
  robot.wait(400);
  robot.picture("continued");
}

}  // namespace
