/*
 * Takes fellows and the dragon through reinforcing, combining, breakthrough, feeding, a higher
 * tier and grinding, by the same taps a player would use. The fixture prepares the account, the
 * small helpers choose fellows and watch the shows, and awaitResult() compares what the client
 * knows with what is stored. A new login at the end must bring back the same state.
 */
#include "game/growth/growth_stage.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"

namespace {

using Id = UIFileCID;

// Fellows and the dragon grow in every way, one after the other. From number 100 on there are spare Brams.
struct GrowthJourney : GrowthStage {
  GrowthJourney() {
    stored(107)->m_sLevel = 15, stored(107)->m_sClassLevel = 3;  // ready for his next form
    for (const int grownUp : {108, 109}) stored(grownUp)->m_sLevel = 20;
    auto& player = account().m_User.m_UserBasicInfo;
    // At level 19 with this experience, the two fellows of level 20 are enough for the dragon to
    // reach 20 in feedTheDragon().
    player.m_sDragonLv = 19, player.m_nDragonExp = 7100;
    account().m_vecStack.push_back({itemNamed("dragon_scale"), 99, 5});
  }

  void press(const Target& target) {
    robot.tap(target);
    robot.wait(300);
  }
  // The input button of the first row opens the picker; the chosen fellows go back to the screen
  // when the picker is confirmed.
  void choose(UIFileCID screen, const char* list, UIFileCID picker, std::initializer_list<int> fellows) {
    ListHand(robot, {screen, list}).tap(0, "btn_input");
    pick(picker, fellows);
    confirm(picker);
    robot.wait(300);
  }
  // Opens the screen itself, so it begins a new growth; a further round on the same target needs
  // choose() alone.
  void chooseTarget(UIFileCID screen, UIFileCID picker, int fellow) {
    robot.open(screen);
    press({screen, "btn_target_input"});
    pick(picker, {fellow});
    confirm(picker);
  }
  // Takes three pictures at fixed moments after the show opens. With 700 they come after about
  // 100, 800 and 1800 ms, so the argument has to suit the length of the show.
  void watch(UIFileCID show, int msToTheMiddle) {
    robot.until([&] { return robot.isOpen(show); });
    robot.wait(100);
    robot.picture("begins");
    robot.wait(msToTheMiddle);
    robot.picture("goes on");
    robot.wait(msToTheMiddle + 300);
    robot.picture("is complete");
  }
  void awaitResult(UIFileCID result) {
    robot.until([&] { return robot.isOpen(result); });
    robot.wait(400);
    robot.picture("result");
    // Checked after every result screen, so a difference between the client and the store is found
    // at the step that caused it.
    EXPECT_EQ(known(), stored());
  }

  void reinforce();
  void combine();
  void breakThrough();
  void feedTheDragon();
  void raiseItsTier();
  void grind();
};

// The party's Bram teaches Odile, and then a spare one does.
void GrowthJourney::reinforce() {
  chooseTarget(Id::Reinforce, Id::Reinforce_Target, 2);
  choose(Id::Reinforce, "list_consume_fellow", Id::Reinforce_Consume, {1, 100});
  press({Id::Reinforce, "btn_confirm"});
  answerYes();
  // Fellow 1 belongs to the party, which brings this second question; the round with the spare 101
  // is asked just once.
  EXPECT_TRUE(robot.sees("Somebody of your party, or your partner, is among them. Do you really want to part?"));
  answerYes();
  watch(Id::Reinforce_Cut, 700);
  awaitResult(Id::Reinforce_Result);
  // The spent fellow has left the formation too, and one member remains.
  EXPECT_EQ(kv_UserDB::FellowModel().CurrentFormationInfo()->size(), 1u);

  // Continuing keeps Odile as the target, so only the fellows to be spent are chosen anew.
  press({Id::Reinforce_Result, "btn_continue"});
  choose(Id::Reinforce, "list_consume_fellow", Id::Reinforce_Consume, {101});
  press({Id::Reinforce, "btn_confirm"});
  answerYes();
  awaitResult(Id::Reinforce_Result);
  press({Id::Reinforce_Result, "btn_close"});
  EXPECT_EQ(fellow(2)->m_sClassLevel, 3);
}

void GrowthJourney::combine() {
  chooseTarget(Id::Combine, Id::Combine_Target, 102);
  choose(Id::Combine, "list_consume_fellow", Id::Combine_Consume, {103, 104, 105, 106});
  press({Id::Combine, "btn_confirm"});
  answerYes();
  // The show is cut short here, so watch() with its three pictures does not fit.
  robot.until([&] { return robot.isOpen(Id::Combine_Cut); });
  robot.wait(200);
  robot.tapAt(middleOf(robot, {Id::Combine_Cut, "btn_skip"}));  // a tap by name would wait for the end
  robot.wait(100);
  robot.picture("skipped");
  awaitResult(Id::Combine_Result);
  press({Id::Combine_Result, "btn_close"});
  EXPECT_GE(fellow(102)->m_sLevel, 3);
}

void GrowthJourney::breakThrough() {
  chooseTarget(Id::Breakthrough, Id::Breakthrough_Target, 107);
  press({Id::Breakthrough, "btn_confirm"});
  answerYes();
  watch(Id::Breakthrough_Cut, 900);
  press({Id::Breakthrough_Cut, "btn_detail"});
  awaitResult(Id::Breakthrough_Result);
  press({Id::Breakthrough_Result, "btn_close"});
  // The show stays open beneath the result, so the result is closed first and then the show.
  press({Id::Breakthrough_Cut, "btn_close"});
}

void GrowthJourney::feedTheDragon() {
  robot.open(Id::DragonFarm);
  choose(Id::DragonFarm, "list_consume_fellow", Id::DragonFarm_Consume, {108, 109});
  press({Id::DragonFarm, "btn_confirm"});
  answerYes();
  watch(Id::DragonFarm_Cut, 1700);
  awaitResult(Id::DragonFarm_Result);
  press({Id::DragonFarm_Result, "btn_close"});
  EXPECT_EQ(kv_UserDB::UserStatusModel().DragonLv(), 20);
}

void GrowthJourney::raiseItsTier() {
  // The farm is still open from feedTheDragon(), which has to run directly before this step.
  press({Id::DragonFarm, "btn_tierupconfirm"});
  answerYes();
  watch(Id::DragonTierUpSucessEffect, 1500);
  press({Id::DragonTierUpSucessEffect, "btn_close"});
  EXPECT_EQ(kv_UserDB::UserStatusModel().DragonTier(), 2);
  robot.picture("its new form");
}

void GrowthJourney::grind() {
  robot.open(Id::FellowGrind);
  ListHand(robot, {Id::FellowGrind, "list_fellow"}).tap(0, "btn_input");
  robot.until([&] { return robot.isOpen(Id::FellowGrindSelect); });
  // The automatic choice takes from whatever the earlier steps have left over.
  press({Id::FellowGrindSelect, "btn_auto"});
  confirm(Id::FellowGrindSelect);
  press({Id::FellowGrind, "btn_confirm"});
  answerYes();
  awaitResult(Id::FellowGrindComplete);
  press({Id::FellowGrindComplete, "btn_close"});
}

// The steps share one account and run in this order. No fellow is named for spending twice: 1, 100
// and 101 go to Odile, 103 to 106 are combined, 108 and 109 are fed to the dragon.
TEST_F(GrowthJourney, AllIsThereAfterANewLogin) {
  reinforce();
  combine();
  breakThrough();
  feedTheDragon();
  raiseItsTier();
  grind();

  // Remembered before the client ends, so the comparison below is between two separate logins.
  const std::string before = known();
  robot.end();
  robot.open(Id::FellowGrind);
  EXPECT_EQ(known(), before);
  // The points come from grind(), so a change in which fellows are spent earlier may change this
  // number.
  EXPECT_EQ(robot.text(Id::FellowGrind, "label_fellow_point"), "148");
  robot.open(Id::DragonFarm);
  robot.wait(300);
  robot.picture("the next day");
}

}  // namespace
