/*
 * Checks the page with the items won: three lines of rewards, the prize of the time attack and the
 * reward for a complete set. The first line is free, while the second and then the third can be
 * bought. Tapping a button opens a question, its OK sends a request, and the page takes no input
 * until the answer reaches RecvUnlockReward. Most tests let the server ignore the request and give
 * the answer by hand, which lets it come late, twice or after the page is gone. The state of the
 * page is read as short texts by lines() and timeAttack().
 */
#include "game/results/pages/item_page.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/items/item_icon.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "support/changed_row.h"
#include "support/journeys/online_robot.h"
#include "support/robot/list_hand.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Request = CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ;
using Answer = CPacket_MISSION_REWARD_UNLOCK_SLOT_RES;
constexpr int TOO_LITTLE_CASH = -29971, NO_SUCH_LINE = -32026;
constexpr auto PAGE = UIFileCID::RewardResult_Item;
using Category = MissionRewardCategoryType;
using Slots = MissionRewardSlots;

// Keys are names from the item table, turned into numbers here; fellow and coupon do the same with
// their own tables.
CMissionRewardSlotData item(const char* key, int count = 1, int highlight = 0) {
  return {Category::Item, ItemCID::names().value(key), count, highlight};
}
CMissionRewardSlotData fellow(const char* key) { return {Category::Fellow, FellowCID::names().value(key), 1}; }
CMissionRewardSlotData coupon(const char* key) { return {Category::Coupon, CouponCID::names().value(key), 1}; }
// An empty place, an item that is in no table, and a category that does not exist. The page has to
// leave them out of its rows.
const CMissionRewardSlotData NOTHING, UNKNOWN_ITEM{Category::Item, 987654, 1}, UNKNOWN_KIND{7, 3, 1};

Slots finds() { return {item("wolf_fang", 2), item("wolf_pelt"), item("honey_jar", 12), item("copper_ring")}; }
// The further rewards go behind the first four, in the places that do not belong to the line
// itself.
Slots finds(std::initializer_list<CMissionRewardSlotData> rest) {
  Slots all = finds();
  all.insert(all.end(), rest);
  return all;
}
int forest() { return MissionCID::names().value("forest_01"); }

// What a won mission hands to the page. In base the first four places are the first line, the
// fifth is the prize of the time attack and the seventh the reward for completeness. The other two
// lines have four places each.
struct Won {
  Slots base = finds({item("whetstone", 3), NOTHING, NOTHING});
  Slots line2 = finds(), line3 = finds();
  int grade = 2, seconds = 85;
};

struct ItemPage : testing::Test {
  void show(const Won& won = {}) {
    kv_UIMgr::INST->ckey_active<MissionRewardResult_Item>(PAGE, &robot.client(), [&](MissionRewardResult_Item& page) {
      page.RecvMissionRewardItem(forest(), won.grade, won.seconds, won.base, won.line2, won.line3);
    });
    robot.wait(300);
  }
  // Only to be called while the page is open, as the pointer is not checked.
  MissionRewardResult_Item& page() { return *kv_AwakeScreen<MissionRewardResult_Item>(PAGE); }

  // The rows of each line, whether it has a lock, and whether it can be bought or has been.
  std::string lines() {
    // For example 4, 4 locked for sale, 4 locked: the first line has no lock, the second can be
    // bought and the third not yet. A hidden button means a line that is open; one that is visible
    // but disabled adds no word.
    std::string all;
    for (const std::string number : {"1", "2", "3"}) {
      if (number != "1") all += ", ";
      all += std::to_string(ListHand(robot, {PAGE, "list_normal_rwd0" + number}).control().DataProvider().length());
      if (number == "1") continue;
      const kv_CoreControl& button = robot.control({PAGE, "btn_normal_rwd_req0" + number});
      if (robot.sees(PAGE, "img_lock0" + number)) all += " locked";
      if (!button.visible()) all += " open";
      else if (button.inputenable) all += " for sale";
    }
    return all;
  }
  std::string timeAttack() {
    std::string all = robot.text(PAGE, "label_timeatk_time");
    for (const std::string stars : {"1", "2", "3"})
      if (robot.sees(PAGE, "group_timeatk_star0" + stars)) all += " stars " + stars;
    return all + (robot.sees(PAGE, "label_timeatk_empty") ? " none" : "");
  }

  void buy(const char* button) {
    robot.tap(PAGE, button);
    robot.tap("OK");
  }
  void awaitNoPopup() {
    robot.until([] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); });
  }

  OnlineRobot robot;
};

TEST_F(ItemPage, ShowsWhatWasWonAndTellsMoreOnATap) {
  // Only the second line is replaced, with one reward of each kind and two of them highlighted;
  // the rest keeps the defaults of Won.
  show({.line2 = {item("wolf_fang", 1, 1), fellow("bram"), coupon("rich_day"), item("notched_sword", 1, 2)}});
  robot.picture("won");
  EXPECT_EQ(lines(), "4, 4 locked for sale, 4 locked");
  EXPECT_EQ(timeAttack(), "01:25 stars 2");
  const auto& prize = dynamic_cast<const kv_ItemIcon&>(robot.control({PAGE, "itemicon_timeatk_rwd"}));
  const auto& whetstone = *kv_DataFactory::ItemBaseInfo().Get(ItemCID::names().value("whetstone"));
  // The prize is the whetstone from the fifth place of base, and its amount of 3 must arrive as
  // well.
  EXPECT_EQ(prize.iconType(), whetstone.m_eIconType);
  EXPECT_EQ(prize.index(), whetstone.m_nIconIndex);
  EXPECT_EQ(prize.stack, 3);

  ListHand first(robot, {PAGE, "list_normal_rwd01"}), second(robot, {PAGE, "list_normal_rwd02"});
  first.tap(1);
  robot.until([&] { return robot.sees("Wolf pelt"); });
  robot.back();
  robot.until([&] { return !robot.sees("Wolf pelt"); });
  second.tap(1);
  robot.until([&] { return robot.sees("Bram"); });
  robot.back();
  robot.until([&] { return !robot.sees("Bram"); });
  robot.tap(PAGE, "itemicon_timeatk_rwd");
  robot.until([&] { return robot.sees("Whetstone"); });
  robot.back();
  robot.until([&] { return !robot.sees("Whetstone"); });

  robot.tap(PAGE, "btn_timeatk_info");
  robot.wait(300);
  robot.picture("all times");
  robot.back();
  robot.wait(500);
  robot.tap("Good");
  robot.until([&] { return !robot.sees("Good"); });
  EXPECT_TRUE(robot.isOpen(PAGE));
}

TEST_F(ItemPage, ListsMayBeShortEmptyOrHoldWhatNobodyKnows) {
  // The limits of what can be shown. Three rewards are too few for a line, while four empty places
  // do make one, locked but not for sale. Minutes run on past the hour, so 6000 seconds are
  // 100:00, while -3 seconds become 00:00. A grade of 9 shows no stars.
  const struct {
    const char* name;
    Won won;
    std::string lines, timeAttack;
  } cases[] = {
      {"only the first line", {.base = finds()}, "4, 4 locked for sale, 4 locked", "- none"},
      {"nothing at all", {.base = {}, .line2 = {}, .line3 = {}}, "0, 0, 0", "- none"},
      {"three are no line", {.line2 = {item("rope"), item("rope"), item("rope")}}, "4, 0, 4 locked", "01:25 stars 2"},
      {"unknown ones close up",
       {.base = {UNKNOWN_ITEM, item("rope"), UNKNOWN_KIND, item("rope"), UNKNOWN_ITEM}, .line2 = Slots(4), .line3 = {}},
       "2, 0 locked, 0",
       "- none"},
      {"an empty place in front of the prize of the time attack",
       {.base = {NOTHING, NOTHING, NOTHING, NOTHING, fellow("bram")}, .grade = 3, .seconds = 6000},
       "0, 4 locked for sale, 4 locked",
       "100:00 stars 3"},
      {"amounts and a grade that cannot be",
       {.base = {item("rope", -5), item("rope", 32767), item("rope"), item("rope"), item("rope", -1)},
        .grade = 9,
        .seconds = -3},
       "4, 4 locked for sale, 4 locked",
       "00:00"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.name);
    // Opened again over the page of the case before, so leftovers of that one would show up here
    // too.
    show(one.won);
    EXPECT_EQ(lines(), one.lines);
    EXPECT_EQ(timeAttack(), one.timeAttack);
  }
  robot.picture("impossible amounts");

  const ChangedRow mission(kv_DataFactory::MissionEx().Get(forest()));
  // The prize is still in base, but a mission without a time attack must not show it.
  mission->m_TimeAtkMission = false;
  show();
  EXPECT_EQ(timeAttack(), "- none");
}

TEST_F(ItemPage, ALineIsBoughtAfterTheOneAboveIt) {
  show();
  robot.tap(PAGE, "btn_normal_rwd_req02");
  robot.wait(300);
  robot.picture("question");
  // The page finds the OK button of its own question by this name, and nothing once the question
  // is closed.
  EXPECT_EQ(page().InformationUISearcher("Popup_Confirm"), &robot.control(Target::inPopup("btn_2")));
  robot.server.log();
  robot.tap("Cancel");
  awaitNoPopup();
  EXPECT_EQ(page().InformationUISearcher("Popup_Confirm"), nullptr);

  robot.server.next<Request>().ignore();
  buy("btn_normal_rwd_req02");
  awaitNoPopup();
  // Exactly one request, and nothing for the question that was cancelled before.
  EXPECT_EQ(robot.server.log(), "MISSION_REWARD_UNLOCK_SLOT_REQ ");
  // The page is deaf until the answer comes, so the line cannot be bought twice.
  EXPECT_FALSE(page().inputchildren);
  // No error, for group 1, which is the second line; the third is group 2. The last argument is
  // the reward for completeness, which comes with the answer for the third line below.
  page().RecvUnlockReward(0, 1, nullptr);
  robot.wait(200);
  robot.picture("lock opens");
  robot.until([&] { return lines() == "4, 4 open, 4 locked for sale"; });
  robot.picture("second line open");

  const CMissionRewardSlotData mask = item("wolf_mask");
  page().RecvUnlockReward(0, 2, &mask);
  robot.until([&] { return lines() == "4, 4 open, 4 open"; });
  page().RecvUnlockReward(0, 1, nullptr);  // told twice
  robot.wait(300);
  // The repeated answer must neither lock the third line again nor put it up for sale.
  EXPECT_EQ(lines(), "4, 4 open, 4 open");
  EXPECT_FALSE(robot.control({PAGE, "btn_normal_rwd_req03"}).inputenable);
  robot.tap(PAGE, "btn_confirm");
  robot.wait(400);
  robot.picture("complete");
  EXPECT_TRUE(robot.sees("Wolf mask"));
}

TEST_F(ItemPage, ALineThatWasNotSoldCanBeAskedForAgain) {
  show();
  robot.server.next<Request>().ignore();
  buy("btn_normal_rwd_req02");
  robot.wait(300);
  EXPECT_FALSE(page().inputchildren);
  // Ends the request without an answer. The page has to take input again, or the next purchase
  // could not be tapped.
  kv_PendingRequest::endAll();
  robot.server.next<Request>().ignore();
  buy("btn_normal_rwd_req02");
  robot.wait(300);
  // Each error has its own popup: this one can be cancelled, the next only confirmed. Neither may
  // change the lines.
  page().RecvUnlockReward(TOO_LITTLE_CASH, 1, nullptr);
  robot.wait(300);
  robot.picture("too few crystals");
  robot.tap("Cancel");
  awaitNoPopup();
  page().RecvUnlockReward(NO_SUCH_LINE, 1, nullptr);
  robot.tap("OK");
  awaitNoPopup();
  EXPECT_EQ(lines(), "4, 4 locked for sale, 4 locked");

  // The answer to the first request, after all, while the player thinks about a second one.
  robot.tap(PAGE, "btn_normal_rwd_req02");
  robot.wait(300);
  // The late answer opens the line and also has to close the question, which would otherwise sell
  // it a second time.
  page().RecvUnlockReward(0, 1, nullptr);
  awaitNoPopup();
  robot.until([&] { return lines() == "4, 4 open, 4 locked for sale"; });
}

TEST_F(ItemPage, TheAnswerMayComeWhenThePageIsGone) {
  show();
  robot.server.next<Request>().ignore();
  buy("btn_normal_rwd_req02");
  // The page is closed while its request is still under way.
  kv_UIMgr::INST->ckey_force_sleep(PAGE);
  robot.push(Answer{.m_sSlotGroup = 1});
  robot.wait(6000);
  // A success has nobody left to show it to and passes silently, but the error below is still told
  // to the player.
  EXPECT_FALSE(kv_UIMgr::INST->IsExistActivedPopupWindow());
  robot.push(Answer{.m_sErrorCode = NO_SUCH_LINE, .m_sSlotGroup = 1});
  robot.tap("OK");
}

TEST_F(ItemPage, ALineWithoutRewardsIsNeverSold) {
  show({.line3 = Slots(4)});
  // Once the second line is open it would be the turn of the third, but with four empty places
  // that one stays locked without being offered.
  page().RecvUnlockReward(0, 1, nullptr);
  robot.until([&] { return lines() == "4, 4 open, 0 locked"; });
}

TEST_F(ItemPage, TheCompleteRewardComesBeforeTheWayOut) {
  // The mask is in the seventh place, so the set is complete from the start, without any purchase.
  show({.base = finds({NOTHING, NOTHING, item("wolf_mask")})});
  // The way out is held up: the first press brings the complete reward, and only leaving that one
  // sends the player home.
  robot.back();
  robot.wait(400);
  robot.picture("complete");
  robot.tap(Target::inPopup("itemicon_item"));
  robot.until([&] { return robot.sees("The wolves are not fooled."); });
  robot.picture("mask");
  robot.back();
  robot.until([&] { return !robot.sees("The wolves are not fooled."); });
  robot.server.log();
  EXPECT_TRUE(robot.sees("Thank you"));
  robot.back();  // does what that button does
  robot.until([&] { return robot.server.log().find("GOTO_HOMETOWN_REQ") != std::string::npos; });
}

TEST_F(ItemPage, AMissionOfSeveralPlayersAsksWhoIsStillThere) {
  const ChangedRow mission(kv_DataFactory::MissionEx().Get(forest()));
  mission->m_eMultiPlay = MissionPlayType::Multi;
  show();
  robot.server.log();
  // Left unanswered, so that the log can be checked while the page still waits for the list of
  // members.
  robot.server.next<CPacket_MISSION_ROOM_MEMBER_LIST_REQ>().ignore();
  robot.tap(PAGE, "btn_confirm");
  robot.wait(300);
  EXPECT_EQ(robot.server.log(), "MISSION_ROOM_MEMBER_LIST_REQ ");
  // With no other member left there is nobody to show on a further page, and the way leads
  // straight to the metropolis.
  robot.push(CPacket_MISSION_ROOM_MEMBER_LIST_RES{.m_MemberUIDListVec = {{1}}});  // nobody else
  robot.until([&] { return robot.server.log().find("GOTO_METROPOLIS_REQ") != std::string::npos; });
}

}  // namespace
