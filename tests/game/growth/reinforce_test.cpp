/*
 * Plays the reinforcing of a fellow through its screens: choosing a target, filling the material
 * slots, confirming, and watching the cut and the result. One test goes the whole way and compares
 * client and server at the end, one leaves the material picker without confirming, and one feeds
 * the screen odd answers. The pickers work on their own selection, which reaches the screen only
 * on confirmation.
 */
#include "game/growth/growth_stage.h"
#include "game/growth/reinforce/reinforce_screen.h"
#include "protocol/messages/fellow_messages.h"
#include "ui/controls/entity_renderer.h"
#include "world/entities/fsm_entity.h"

namespace {

using Id = UIFileCID;

struct Reinforce : GrowthStage {
  ListHand materials() { return {robot, {Id::Reinforce, "list_consume_fellow"}}; }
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
  materials().tap(0, "btn_input");
  // Picks nobody; it only waits until the picker is open, for the picture.
  pick(Id::Reinforce_Consume, {});
  robot.picture("empty_slots");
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
  // Confirming takes two answers: the question first, then a warning.
  answerYes();
  robot.until([&] { return robot.isOpen(Id::Reinforce_Cut); });
  // The pictures are taken at set moments of the running cut, about 100, 800 and 2000 ms after it
  // opens, so changing one wait shifts all the later ones.
  robot.wait(100);
  robot.picture("cut_begin");
  robot.wait(700);
  robot.picture("cut_middle");
  robot.wait(1200);
  robot.picture("cut_end");
  robot.until([&] { return robot.isOpen(Id::Reinforce_Result); });
  robot.wait(400);
  robot.picture("result");
  // Compared only after the result is open, when the answer has reached the client's models.
  EXPECT_EQ(known(), stored());
  EXPECT_EQ(kv_UserDB::FellowModel().CurrentFormationInfo()->size(), 1u);
  robot.tap(Id::Reinforce_Result, "btn_continue");
  robot.wait(400);
  robot.picture("continued");
}

TEST_F(Reinforce, APickerThatIsClosedKeepsWhatTheScreenHas) {
  robot.open(Id::Reinforce);
  auto& screen = *kv_OpenScreen<Reinforce_UI>(Id::Reinforce);
  screen.InputTargetFellow(fellow(2));
  const auto& figure = screen.FindCustomId_Safety<kv_UIEntityRenderer>("entity_model");
  const kv_Ref before = figure.GetTargetEntity();
  screen.SetConsumeFellow(slots({100, 101}));
  EXPECT_EQ(figure.GetTargetEntity(), before.get()) << "it would begin its movement anew";
  const auto shown = [&] {
    std::string text;
    const auto& rows = materials().control().DataProvider();
    // Cuts the uid down to the short number: 0x10000064 % 0x1000 is 100. An empty slot shows as 0.
    for (int slot = 0; slot < rows.length(); ++slot)
      text += fmt::format("{} ", rows.getItemAt<ConsumeFellowData>(slot)->uid % 0x1000);
    return text;
  };
  robot.wait(300);
  materials().tap(1, "btn_output");
  // 101 is already in slot 1, so this tap takes it out and leaves nobody selected.
  pick(Id::Reinforce_Consume, {101});
  robot.tap(Id::Reinforce_Consume, "btn_tab02.btn_category");  // about nobody
  robot.wait(100);
  EXPECT_FALSE(robot.sees(Id::Reinforce_Consume, "skin_stat"));
  pick(Id::Reinforce_Consume, {102});
  EXPECT_TRUE(robot.sees(Id::Reinforce_Consume, "skin_role"));
  // Leaves without confirming, so neither the removal of 101 nor the choice of 102 reaches the
  // screen.
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Reinforce_Consume); });
  EXPECT_EQ(shown(), "100 101 0 0 ");

  // It opens with them again, also while it is still closing.
  materials().tap(1, "btn_output");
  pick(Id::Reinforce_Consume, {100});
  robot.tap(Id::Reinforce_Consume, "btn_close");
  // Called directly and without a wait, to catch the picker in the middle of closing.
  screen.OpenConsumeFellow(1);
  robot.wait(600);
  // The picker starts from 100 and 101 again, not from the dropped choice. Tapping 101 empties
  // slot 1, 102 takes that slot and 103 the next one, which gives "100 102 103 0".
  pick(Id::Reinforce_Consume, {101, 102, 103});
  confirm(Id::Reinforce_Consume);
  EXPECT_EQ(shown(), "100 102 103 0 ");
}

TEST_F(Reinforce, AnswersThatMakeNoSenseCrashNothing) {
  const std::uint32_t odile = FIRST + 2;
  // Announced before any answer is sent; 30000 is the class level in the third one.
  robot.expect(Trouble::LABEL, "+30000");
  robot.expect(Trouble::LABEL, "+2999");
  robot.open(Id::Reinforce);
  auto& screen = *kv_OpenScreen<Reinforce_UI>(Id::Reinforce);
  // The two answers that must stay hidden name a fellow the client lacks, or use up the target
  // itself. OnSendReinforce is called directly, so the screen waits although no request went out.
  receive<CPacket_FELLOW_CLASS_LEVEL_UP_RES>(
      {{"an unknown fellow", {.m_FellowUID = 77, .m_nClassLevel = 2}, false},
       {"level 0", {.m_FellowUID = odile, .m_nClassLevel = 0, .m_sBonusStats = 99}, true},
       {"a high level", {.m_FellowUID = odile, .m_nClassLevel = 30000, .m_sBonusStats = -1}, true},
       {"it is used up itself", {.m_FellowUID = odile, .m_nClassLevel = 2, .m_RemovedFellowVec = {{odile}}}, false}},
      screen, [&] { screen.OnSendReinforce({}); }, Id::Reinforce_Cut, Id::Reinforce_Result);
}

}  // namespace
