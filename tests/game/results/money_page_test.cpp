/*
 * Drives the money page of the mission results through a running client, tapping the screen and
 * reading back texts and visible controls. open() gives the page its amounts, pile, rewards and
 * confirm callback and then starts its phases; the robot's clock carries it through the counting,
 * the bonus and the treasure box to the button. The tests wait for a stage, or press to cut the
 * stages short, and check what is on the screen then.
 */
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/results/pages/result_pages.h"
#include "support/stages/item_stage.h"

namespace {

constexpr auto PAGE = UIFileCID::RewardResult_Money;
using Category = MissionRewardCategoryType;

struct MoneyPage : testing::Test {
  // The phases start last, when amounts, rewards and callback are in place, so that none runs on a
  // half-filled page.
  void open(int money, int bonus, int pile, const MissionRewardSlots& rewards = {}) {
    kv_UIMgr::INST->ckey_active<MoneyResultPage>(PAGE, &robot.client(), [&](MoneyResultPage& page) {
      page.RecvMissionRewardMoney(money, bonus, pile);
      page.SetSpecialItemData(rewards);
      page.whenConfirmed({&robot.client(), [this] { ++confirmations; }});
      page.StartUIPhase(true);
    });
  }
  static MissionRewardSlots withSixth(int category, int cid) {
    // The special reward goes into the sixth slot, index 5, behind five empty ones. The empty
    // seventh makes sure that it is found by its place and not by being the last.
    MissionRewardSlots slots;
    slots.resize(5);
    slots.push_back({.m_sRewardCategoryType = category, .m_cidReward = cid, .m_sValue = 1});
    slots.emplace_back();
    return slots;
  }
  std::string amounts() {
    return robot.text(PAGE, "txt_reward_money_value") + " " + robot.text(PAGE, "txt_reward_money_bonus_value");
  }
  bool hasButton() { return robot.sees(PAGE, "btn_confirm"); }
  bool hasBox() { return robot.control({PAGE, "entity_treasurebox0"}).visible(); }
  bool hasPile() { return robot.control({PAGE, "entity_money"}).visible(); }
  bool hasPopup() { return robot.sees("A special reward!"); }
  void press() { robot.tapAt({100, 300}); }

  OnlineRobot robot;
  int confirmations = 0;
};

TEST_F(MoneyPage, CountsTheMoneyThenTheBonusAndThenTheTreasureDropsIn) {
  open(5000, 500, 2);
  robot.wait(500);
  robot.picture("counting");
  // stoi accepts the plus sign and stops at the space, so the bonus behind it does no harm. The
  // wide bounds only ask that the count towards 5000 is well under way.
  const int half = std::stoi(amounts());
  EXPECT_GT(half, 1500);
  EXPECT_LT(half, 4000);
  EXPECT_FALSE(robot.sees("Bonus"));
  robot.until([&] { return robot.sees("Bonus"); });
  EXPECT_TRUE(amounts().starts_with("+5000 +"));
  robot.picture("bonus");
  robot.until([&] { return hasBox(); });
  EXPECT_EQ(amounts(), "+5000 +500");
  robot.wait(250);
  robot.picture("box drops");
  EXPECT_FALSE(hasButton());
  robot.wait(2000);
  robot.picture("box waits");
  robot.until([&] { return hasButton(); });
  robot.wait(300);
  robot.picture("done");
  EXPECT_FALSE(hasPopup());
  robot.tap(PAGE, "btn_confirm");
  EXPECT_EQ(confirmations, 1);
}

TEST_F(MoneyPage, EachKindOfPayHasItsPile) {
  for (const int pile : {0, 1, 2, 3, 4}) {
    open(100, 0, pile);
    robot.wait(2000);
    robot.picture("pile " + std::to_string(pile));
    EXPECT_TRUE(hasPile());
  }
  // These lie just outside the known piles 0 to 4. The picture stays away but the amounts must
  // not: two empty texts would give the bare space that amounts() puts between them.
  for (const int unknown : {-1, 5}) {
    open(100, 0, unknown);
    robot.wait(300);
    EXPECT_FALSE(hasPile()) << unknown;
    EXPECT_NE(amounts(), " ");
  }
}

// Whenever it comes, and without the stages that were not reached.
TEST_F(MoneyPage, APressCompletesBothAmountsAndBringsTheButton) {
  const MissionRewardSlots rewards = withSixth(Category::Item, itemNamed("dragon_scale"));
  for (const int ms : {50, 700, 1400, 2500, 4000}) {
    open(5000, 700, 1, rewards);
    robot.wait(ms);
    EXPECT_FALSE(hasButton()) << ms;
    press();
    robot.wait(100);
    EXPECT_TRUE(hasButton()) << ms;
    EXPECT_EQ(amounts(), "+5000 +700") << ms;
    // The box is there only if its stage had begun before the press: at 2500 and 4000 ms it is, at
    // 1400 ms it is not, and the skip does not bring it.
    EXPECT_EQ(hasBox(), ms > 2000) << ms;
    // The sixth slot holds a valid item, so this long wait would reveal a popup that the press had
    // merely put off.
    robot.wait(6000);
    robot.picture("skipped at " + std::to_string(ms));
    EXPECT_FALSE(hasPopup()) << ms;
  }
}

TEST_F(MoneyPage, BearsAmountsThatNobodyEarns) {
  // The least int has no positive counterpart, so a text made by negating it would overflow. Both
  // ends of the range take a turn as money and as bonus.
  constexpr int MOST = std::numeric_limits<int>::max(), LEAST = std::numeric_limits<int>::min();
  for (const auto& [money, bonus, shown] :
       {std::tuple(MOST, LEAST, "+2147483647 -2147483648"), std::tuple(LEAST, MOST, "-2147483648 +2147483647")}) {
    open(money, bonus, 0);
    robot.wait(1000);
    press();
    robot.wait(100);
    EXPECT_EQ(amounts(), shown);
    EXPECT_TRUE(hasButton());
  }
}

TEST_F(MoneyPage, ASpecialRewardPopsUpAndATapOrTheBackKeyTakesIt) {
  const int scale = itemNamed("dragon_scale"), bram = FellowCID::names().value("bram");
  for (const auto& [category, cid] : {std::pair(int(Category::Item), scale), std::pair(int(Category::Fellow), bram)}) {
    open(100, 0, 0, withSixth(category, cid));
    robot.until([&] { return hasPopup(); });
    EXPECT_FALSE(hasButton());
    robot.wait(700);
    robot.picture("popup");
    // The fellow is taken with the back key and the item with a tap, so two rounds cover both
    // kinds and both ways.
    if (cid == bram) robot.back();
    else press();
    robot.wait(250);
    robot.picture("fading");
    press();  // does nothing more
    robot.wait(400);
    EXPECT_FALSE(hasPopup());
    EXPECT_TRUE(hasButton());
  }
}

TEST_F(MoneyPage, WithoutASixthRewardThatTheTablesKnowNothingPopsUp) {
  MissionRewardSlots tooFew = withSixth(Category::Item, itemNamed("dragon_scale"));
  // Seven slots without the first and the last are five, with the dragon scale now at index 4, so
  // there is no sixth slot to read.
  tooFew.erase(tooFew.begin());
  tooFew.pop_back();
  for (const MissionRewardSlots& rewards : {tooFew, withSixth(0, 0), withSixth(Category::Item, 999999),
                                            withSixth(Category::Fellow, -1), withSixth(99, 1)}) {
    open(0, 0, 0, rewards);
    robot.until([&] { return hasButton(); });
    EXPECT_FALSE(hasPopup());
    // A bonus of 0 leaves its text empty, hence the space at the end.
    EXPECT_EQ(amounts(), "+0 ");
  }
}

TEST_F(MoneyPage, TakesItsPopupWithIt) {
  open(100, 0, 0, withSixth(Category::Item, itemNamed("dragon_scale")));
  robot.until([&] { return hasPopup(); });
  press();
  robot.wait(100);
  // The page is put to sleep 100 ms after the press, before the popup has had the time to fade
  // that the test above gives it.
  kv_UIMgr::INST->ckey_force_sleep(PAGE);
  robot.wait(1000);
  EXPECT_FALSE(hasPopup());
}

}  // namespace
