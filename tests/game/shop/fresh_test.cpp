/*
 * Sends cash notices into the open store while the player is in the middle of something: dragging
 * a list, holding a button down, or waiting for packs. The scroll position, the press and the
 * loading must all survive the notice. The last test sends none and checks that a hasty second tap
 * does not buy again.
 */
#include <thread>

#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/shop/billing_store_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/shop_messages.h"
#include "server/billing.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {
using Id = UIFileCID;

struct Fresh : testing::Test {
  auto& status() { return robot.server.account("veteran").m_User.m_StatusInfo; }
  ListHand list(const std::string& category) { return {robot, {Id::BillingStore, "list_store_" + category}}; }
  void awaitOffers() {
    robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(400);
  }
  void open() {
    robot.open(Id::BillingStore);
    awaitOffers();
  }
  // The number rises before each push, so the first notice says 501 and none repeats the one
  // before. The cash in the server's account stays as it was.
  void notice() { robot.server.push("veteran", CPacket_REFRESH_CASH_RES{.m_nValue = ++m_cash}), robot.server.settle(); }
  int m_cash = 500;
  TownRobot robot;
};

TEST_F(Fresh, ANoticeWhileThePlayerTurnsThePages) {
  status().m_nCash = 500;
  open();
  const kv_Point middle = middleOf(robot, {Id::BillingStore, "list_store_gacha"});
  const double width = list("gacha").control().GetSlotWidth();
  robot.pressAt(middle);
  // The finger stays down, so the notice meets a list that is half way between two pages. The
  // position may differ by at most 5 afterwards.
  robot.moveTo({middle.x - 150, middle.y}, 200);
  const double dragged = list("gacha").control().horizontalScrollPosition();
  notice();
  robot.wait(100);
  printf("width %f dragged %f after notice %f\n", width, dragged, list("gacha").control().horizontalScrollPosition());
  EXPECT_NEAR(list("gacha").control().horizontalScrollPosition(), dragged, 5);
  // Carries the same drag on to 300 in all. After the release the list has to come to rest one
  // slot width along, on its second page.
  robot.moveTo({middle.x - 300, middle.y}, 200);
  robot.release();
  robot.wait(1500);
  printf("at the end %f\n", list("gacha").control().horizontalScrollPosition());
  EXPECT_NEAR(list("gacha").control().horizontalScrollPosition(), width, 5);
  robot.picture("second");
  // Now the list is at rest, and the notice must not throw it back to the first page.
  notice();
  robot.wait(500);
  EXPECT_NEAR(list("gacha").control().horizontalScrollPosition(), width, 5);
}

TEST_F(Fresh, ANoticeUnderThePressedButton) {
  status().m_nCash = 500;
  open();
  // The notice comes between press and release. If it replaced the button under the finger, the
  // release would no longer complete a click and the question with "Cancel" would not appear.
  robot.press(list("gacha").reach(0, "gacha_btn_middle"));
  notice();
  robot.wait(100);
  robot.release();
  robot.wait(500);
  EXPECT_TRUE(robot.sees("Cancel"));
  // Guarded, so that the packs are still tried if the first question did not come.
  if (robot.sees("Cancel")) robot.tap("Cancel");
  robot.wait(500);
  robot.tapNavi(NaviNodeId::COUPON_STORE);
  robot.wait(500);
  kv_CoreControl& pack = *robot.control(list("coupon").row("A rich day", "group_button")).Children()[0];
  robot.press({pack, "btn_buy"});
  notice();
  robot.wait(100);
  robot.release();
  robot.wait(500);
  EXPECT_TRUE(robot.sees("Cancel"));
}

TEST_F(Fresh, ANoticeDuringTheWaitForPacks) {
  robot.signIn();
  serveBilling(robot.rig().web(), *robot.server.operator->());
  open();
  // Armed after open(), so that the delay falls on the list the dragon stone store asks for.
  robot.rig().web().next("/billing/product/get_list",
                         [](WebServer::Reply&) { std::this_thread::sleep_for(std::chrono::seconds(2)); });
  // Lets the robot's frames run on while the answer is held back for two seconds.
  robot.rig().waitsForNetwork = false;
  NaviHandler::INSTANCE().OnUI_DragonStoneStore();
  robot.wait(500);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  // The notice must neither end the loading nor make the store say that it is empty, as the packs
  // are still on their way.
  notice();
  robot.wait(500);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  EXPECT_FALSE(robot.sees("There is nothing on offer."));
  robot.rig().waitsForNetwork = true;
  robot.until([&] { return robot.sees("×92"); });
}

TEST_F(Fresh, ADoubleTapOnOkBuysOnce) {
  status().m_nCash = 500;
  open();
  list("gacha").tap(0, "gacha_btn_middle");
  robot.until([&] { return robot.sees("OK"); });
  robot.wait(500);
  // Found before the first tap, because the second must land on the same spot even if the button
  // has gone by then.
  const kv_Point ok = middleOf(robot, Target("OK"));
  robot.server.log();
  robot.tapAt(ok), robot.wait(30), robot.tapAt(ok);
  robot.until([&] { return robot.isOpen(Id::BillingGacha); });
  robot.wait(500);
  printf("%s\n", robot.server.log().c_str());
  // One draw costs 40, and 500 - 40 = 460. A second purchase would have left 420.
  EXPECT_EQ(status().m_nCash, 460);
}
}  // namespace
