/*
 * Runs the same check on nine pages. The controls of a page are written out as text three times:
 * before the connection is lost, after it is restored, and after the page was closed and opened
 * again. Meanwhile the account changes on the server, so the first text must differ from the
 * second, and the second must equal the third.
 */
#include "data/enums/screen_ids.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/control_dump.h"
#include "support/journeys/town_robot.h"
#include "support/sample_items.h"

// A page that is open while a phone connects again shows afterwards what it would show if it were opened anew.
namespace {

using Id = UIFileCID;

struct PageAfterReconnection : testing::TestWithParam<UIFileCID> {
  // The members below are already built when this body runs, so the account can be filled here.
  // The robot comes later to a page and finds goods on it.
  PageAfterReconnection() {
    account.m_vecGear.push_back({itemNamed("cane_rod"), 301, 0, 50});
    account.m_User.m_UserBasicInfo.m_nFishingLureCID = FishingLureCID(1);
    account.m_vecStack.push_back({itemNamed("whetstone"), 901, 3});
    account.m_vecStack.push_back({itemNamed("iron_scrap"), 902, 1500});
    account.m_vecStack.push_back({itemNamed("cork_popper"), 903, 2});
  }
  // What the server has done for requests whose answers are lost.
  void changeAll() {
    account.m_User.m_StatusInfo.m_nBrem = 77;
    account.m_User.m_UserBasicInfo.m_sLevel += 1;
    account.m_vecGear.push_back({itemNamed("notched_sword"), 904, 1, 100});
    for (CItemSData& stack : account.m_vecStack) stack.m_nstack += 3;
    for (CCouponData& coupon : account.m_vecCoupon) coupon.m_nstack += 1;
    for (CFellowData& fellow : account.m_vecFellow) fellow.m_sLevel += 1;
  }
  std::string shown() {
    robot.wait(1000);
    return dump(robot.control({GetParam(), ""}));
  }

  TownRobot robot{{.phone = true}};
  Account& account = robot.server.account("veteran");
};

TEST_P(PageAfterReconnection, IsAsNew) {
  robot.open(GetParam());
  const std::string before = shown();
  // Set up before the request is sent, because the request serves only to break the connection.
  robot.server.next<CPacket_PRESENT_INFO_REQ>().dropBefore();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_INFO_REQ{});
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  changeAll();
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  ASSERT_TRUE(robot.isOpen(GetParam()));
  const std::string after = shown();
  robot.picture("after");
  EXPECT_NE(before, after);
  // Closes the page, so that the next opening builds it from the present data.
  robot.goToRoot();
  robot.open(GetParam());
  EXPECT_EQ(after, shown());
}

INSTANTIATE_TEST_SUITE_P(Of, PageAfterReconnection,
                         testing::Values(Id::Costume, Id::CouponBox, Id::FellowInfo, Id::FishingMain, Id::Formation,
                                         Id::InventoryNew, Id::ItemUpgrade, Id::StoreBuy, Id::StoreSell),
                         [](const auto& page) { return "Screen" + std::to_string(int(page.param)); });

}  // namespace
