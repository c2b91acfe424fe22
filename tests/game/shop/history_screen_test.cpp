/*
 * Opens the history of a player's crystals over a ledger that the tests fill themselves, and
 * checks its pages, tabs and balances. The screen asks the web server for the balances and for the
 * history page by page, naming the last row it has to get the next page. Some tests spoil an
 * answer, others hold it back with openWithoutBalances() and release it with answer() after the
 * screen was closed or its tab changed.
 */
#include "game/shop/history_screen.h"

#include "base/capabilities_helper.h"
#include "data/enums/screen_ids.h"
#include "game/shop/customer.h"
#include "support/robot/list_hand.h"
#include "support/spoiled_replies.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

using Reply = WebServer::Reply;
using Id = UIFileCID;

constexpr const char *HISTORY = "/billing/user/get_history", *BALANCE = "/billing/user/get_dragon_crystal";

struct HistoryScreen : testing::Test, Customer {
  // Empties the ledger once the customer has arrived, so that the rows counted come from the test
  // alone.
  HistoryScreen() : Customer(BY_PORTAL) { account().m_Ledger = {}; }

  void fill(int entries) {
    // Gives one more crystal each day: three entries bring 1 + 2 + 3 = 6.
    for (int i = 0; i < entries; ++i) giveCash(account(), 1 + i, SampleServer::DATE + i * 86400);
  }
  void open() {
    kv_UIMgr::INST->ckey_active(Id::BillingHistory);
    robot.until([&] { return robot.isOpen(Id::BillingHistory); });
    settle();
  }
  void settle() {
    // Loading may start a little after the action, so a check made at once could find it not yet
    // begun.
    robot.wait(400);
    robot.until([] { return !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(100);
  }
  kv_ListControl& list() { return dynamic_cast<kv_ListControl&>(robot.control({Id::BillingHistory, "list_history"})); }
  int rows() { return list().DataProvider().length(); }
  void pullPastEnd() {
    list().dispatchEventWith(kv_EventType_UIEvent::SCROLL_ON_END);
    settle();
  }
  // Opens it, and leaves the server thinking about the balances.
  void openWithoutBalances(int status) {
    // Blocks the web server's thread until answer() is called. The robot must not wait for the
    // network meanwhile, or the test could not act while the answer is pending.
    web.next(BALANCE, [this, status](Reply& reply) {
      while (!mayAnswer) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      reply.status = status;
    });
    robot.rig().waitsForNetwork = false;
    kv_UIMgr::INST->ckey_active(Id::BillingHistory);
    robot.wait(500);
  }
  void answer() {
    mayAnswer = true;
    robot.rig().waitsForNetwork = true;
    settle();
  }
  std::vector<std::string> cursors() {
    std::vector<std::string> ids;
    for (const auto& request : web.requests())
      if (request.target == HISTORY) ids.push_back(WebServer::field(request, "history_dbid"));
    return ids;
  }

  // Atomic, as the test sets it while the server's thread reads it. It goes before the web server
  // of the base class does and is not set back, so a test calls answer() before it ends, and only
  // one answer can be held.
  std::atomic<bool> mayAnswer = false;
};

TEST_F(HistoryScreen, GrowsByPagesToItsEndAndBeginsAnewOnEachTab) {
  fill(45);
  buyCash(account(), 24, "480", kv_PlatformType::PC, SampleServer::DATE + 50 * 86400);
  spendCash(account(), 3, SampleServer::DATE + 51 * 86400);
  account().m_Ledger.m_vecEntry.push_back(
      {.m_nDate = SampleServer::DATE, .m_nCount = -7, .m_nPlatform = 3, .m_bExpired = true});
  open();
  robot.picture("history");
  EXPECT_EQ(robot.text(Id::BillingHistory, "label_crystal_value_paid"), "24");
  // A page has 20 rows. The 45 gifts, the purchase and the spending make 47, so the pages bring
  // 20, 20 and 7, and the third pull adds nothing.
  for (const int expected : {40, 47, 47}) {
    pullPastEnd();
    EXPECT_EQ(rows(), expected);
  }
  // Three requests for three pages. The rows run from 5000000047 down, so the first page ends at
  // 28 and the second at 8; after the short third page no more is asked.
  EXPECT_EQ(cursors(), (std::vector<std::string>{"0", "5000000028", "5000000008"}));

  robot.tap(Id::BillingHistory, "btn_expire");
  settle();
  robot.picture("expired");
  EXPECT_EQ(rows(), 1);
  robot.tap(Id::BillingHistory, "btn_paid");
  settle();
  EXPECT_EQ(rows(), 20);
}

TEST_F(HistoryScreen, EndsAtARowWithoutAnId) {
  fill(20);
  web.next(HISTORY, [](Reply& reply) {
    // Renames the id field in each row. The new name no longer matches, so searching from the
    // start again comes to an end.
    for (auto at = reply.body.find("CA_HIST_DBID64"); at != reply.body.npos; at = reply.body.find("CA_HIST_DBID64"))
      reply.body.replace(at, 2, "NO");
  });
  open();
  pullPastEnd();
  EXPECT_EQ(rows(), 20);
}

TEST_F(HistoryScreen, TellsOfFailuresAndAsksAgain) {
  fill(3);
  for (const auto& [name, spoil] : FAILURES) {
    SCOPED_TRACE(name);
    web.next(BALANCE, spoil);
    open();
    // Not each failure brings a popup, and some leave the list empty. A pull then has to ask again
    // and get all three rows.
    if (robot.sees("OK")) robot.tap("OK"), settle();
    if (rows() == 0) pullPastEnd();
    EXPECT_EQ(rows(), 3);
    EXPECT_FALSE(robot.client().IsLock_Input());
    robot.tap(Id::BillingHistory, "btn_close");
    robot.until([&] { return !robot.isOpen(Id::BillingHistory); });
  }
}

TEST_F(HistoryScreen, HearsNoAnswerAfterItHasClosed) {
  fill(3);
  openWithoutBalances(503);
  // The failure arrives when the screen is gone, and must neither raise a popup nor spoil the next
  // opening.
  kv_UIMgr::INST->ckey_deActive(Id::BillingHistory);
  robot.wait(500);
  answer();
  EXPECT_FALSE(robot.sees("OK"));
  open();
  EXPECT_EQ(rows(), 3);
}

TEST_F(HistoryScreen, ShowsBalancesThatComeAfterAnotherTabWasOpened) {
  fill(3);
  openWithoutBalances(200);
  // Ends the loading by hand, so that the other tab can be tapped while the balances are still
  // held back.
  qd_LoadingBarHelper::EndSemiLoading();  // as any picture's arrival does
  robot.tap(Id::BillingHistory, "btn_expire");
  answer();
  // Includes the 6 free crystals from fill(3). None of them has expired, hence no rows on this
  // tab.
  EXPECT_EQ(robot.text(Id::BillingHistory, "label_crystal_value_free"), "206");
  EXPECT_EQ(rows(), 0);
}

}  // namespace
