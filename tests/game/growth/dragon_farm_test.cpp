/*
 * Feeds fellows to the dragon on its farm page and raises its tier, with a robot as the player and
 * a sample server that can be told to ignore, refuse or delay the next request. begin() prepares
 * the account and opens the page, and feed() goes from there to the confirmed request. Some tests
 * then push the answers themselves to choose their order. What counts in the end is the page that
 * shows, the screens that open, and that known() equals stored().
 */
#include "game/growth/dragon/dragon_farm_screen.h"
#include "game/growth/growth_stage.h"
#include "player/social/friend_model.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/living_effects.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"

namespace {

using Id = UIFileCID;

struct DragonFarm : GrowthStage {
  // Among grown-up Brams.
  void begin(int level, int exp) {
    // Spare fellows are raised to level 20 because those who can still learn are not accepted as
    // food.
    for (CFellowData& fellow : account().m_vecFellow)
      if (fellow.m_FellowUID >= FIRST + SPARE) fellow.m_sLevel = 20;
    auto& user = account().m_User.m_UserBasicInfo;
    // Level and experience have to be set before the page opens below.
    user.m_sDragonLv = level, user.m_nDragonExp = exp;
    account().m_vecStack.push_back({itemNamed("dragon_scale"), 99, 5});
    robot.open(Id::DragonFarm);
    robot.wait(300);
  }
  // Needs the open page that begin() leaves. It returns right after the yes, so the caller waits
  // for the cut or pushes an answer.
  void feed(std::initializer_list<int> fellows) {
    ListHand(robot, {Id::DragonFarm, "list_consume_fellow"}).tap(0, "btn_input");
    pick(Id::DragonFarm_Consume, fellows);
    robot.picture("picker");
    confirm(Id::DragonFarm_Consume);
    robot.wait(300);
    robot.picture("chosen");
    robot.tap(Id::DragonFarm, "btn_confirm");
    answerYes();
  }
};

TEST_F(DragonFarm, FellowsRaiseTheLevelAndTheResultLeadsBack) {
  begin(1, 250);
  robot.picture("farm");
  feed({100, 101, 102, 103});
  robot.until([&] { return robot.isOpen(Id::DragonFarm_Cut); });
  for (const char* const name : {"cut_begins", "cut_goes_on"}) robot.wait(900), robot.picture(name);
  robot.wait(2000);
  robot.picture("cut_is_complete");
  robot.until([&] { return robot.isOpen(Id::DragonFarm_Result); });
  robot.wait(500);
  robot.picture("result");
  robot.tap(Id::DragonFarm_Result, "btn_close");
  robot.wait(400);
  EXPECT_EQ(known(), stored());
  for (const char* const page : {"btn_tab_basicinfo", "btn_tab_skillinfo"}) {
    robot.tap(Id::DragonFarm, page);
    robot.wait(300);
    robot.picture(page);
  }
}

// Other servers don't tell of each fellow.
TEST_F(DragonFarm, WhoeverIsFedLeavesWithTheAnswer) {
  begin(1, 0);
  // With the request ignored, the answer pushed below is all that the client hears, so whoever
  // leaves does so because of it.
  robot.server.next<CPacket_DRAGON_LEVEL_UP_REQ>().ignore();
  feed({100});
  EXPECT_TRUE(fellow(100));
  robot.server.push("veteran", CPacket_DRAGON_LEVEL_UP_RES{.m_sTier = 1, .m_sLevel = 2});
  robot.server.settle();
  EXPECT_FALSE(fellow(100));
}

TEST_F(DragonFarm, AFullTierBecomesTheNext) {
  // Level 20 fills a tier: the page then has the button for the tier in place of feeding.
  begin(20, 0);
  robot.picture("full");
  robot.tap("What comes next");
  robot.wait(400);
  robot.picture("next_tier");
  robot.tap("OK");
  robot.wait(300);
  // The place is taken while the tab is still uncovered. Tapping there during the celebration must
  // not reach the page, which still has its feeding button afterwards.
  const kv_Point coveredTab = middleOf(robot, {Id::DragonFarm, "btn_tab_skillinfo"});
  robot.tap(Id::DragonFarm, "btn_tierupconfirm");
  answerYes();
  robot.until([&] { return robot.isOpen(Id::DragonTierUpSucessEffect); });
  robot.wait(600);
  robot.tapAt(coveredTab);
  robot.tap(Id::DragonTierUpSucessEffect, "btn_close");
  robot.wait(500);
  EXPECT_TRUE(robot.sees(Id::DragonFarm, "btn_confirm"));
  EXPECT_EQ(known(), stored());
  robot.picture("second_tier");
}

TEST_F(DragonFarm, TheBannerOfAFullTierGoesOnShiningWhileOtherDataChange) {
  begin(20, 0);
  const std::vector<int> shining = livingEffects();
  EXPECT_FALSE(shining.empty());
  // A change that has nothing to do with the dragon. The same effects must live on afterwards; a
  // banner built anew would have others.
  kv_UserDB::FriendModel().changed();
  robot.wait(100);
  EXPECT_EQ(livingEffects(), shining);
}

TEST_F(DragonFarm, ATierWhoseTwoAnswersComeInTheOtherOrderShowsOnThePage) {
  begin(20, 0);
  robot.server.next<CPacket_DRAGON_TIER_UPGRADE_REQ>().ignore();
  robot.tap(Id::DragonFarm, "btn_tierupconfirm");
  answerYes();
  // The tier's answer comes before the level's here. The level's answer must then neither pass for
  // a feeding and open the cut, nor leave the page in the full tier.
  robot.server.push("veteran", CPacket_DRAGON_TIER_UPGRADE_RES{0, 2});
  robot.server.push("veteran", CPacket_DRAGON_LEVEL_UP_RES{.m_sTier = 2, .m_sLevel = 20});
  robot.server.settle();
  robot.wait(300);
  EXPECT_TRUE(robot.sees(Id::DragonFarm, "btn_confirm"));
  EXPECT_FALSE(robot.isOpen(Id::DragonFarm_Cut));
}

TEST_F(DragonFarm, ATierIsRaisedOnceWhateverBecomesOfTheRequest) {
  begin(20, 0);
  const auto raise = [&](auto spoil) {
    // A fault applies to the next request, so it has to be set before the tap that leads to one.
    spoil(robot.server.next<CPacket_DRAGON_TIER_UPGRADE_REQ>());
    robot.tap(Id::DragonFarm, "btn_tierupconfirm");
    answerYes();
  };
  raise([](auto& fault) { fault.template refuse<CPacket_DRAGON_TIER_UPGRADE_RES>(TOO_LITTLE_BREM); });
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.tap("OK");
  robot.wait(300);
  EXPECT_EQ(known(), stored());

  raise([](auto& fault) { fault.delay(3000); });
  // The answer is still on its way for 3000 ms, and a second tap in that time must not even bring
  // up the question.
  robot.tap(Id::DragonFarm, "btn_tierupconfirm");
  robot.wait(300);
  EXPECT_FALSE(robot.sees("OK"));
  robot.goToRoot();
  // By now the answer has come to a player who left the page: the tier counts, but nothing is
  // celebrated.
  robot.wait(4000);
  EXPECT_FALSE(robot.isOpen(Id::DragonTierUpSucessEffect));
  EXPECT_EQ(kv_UserDB::UserStatusModel().DragonTier(), 2);
  EXPECT_EQ(known(), stored());
  robot.open(Id::DragonFarm);
  robot.wait(300);
  EXPECT_TRUE(robot.sees(Id::DragonFarm, "btn_confirm"));
}

}  // namespace
