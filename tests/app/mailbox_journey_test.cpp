/*
 * Plays one visit to the postbox, from the login through gifts and letters to the moment the
 * neighbour reads the answer. The account is filled on the server before the login. The steps then
 * run in a fixed order through one robot and its server, most of them starting on the screen that
 * the step before left open. What happens is checked on the screen, in the client's helpers and in
 * the server's account.
 */
#include "data/enums/screen_ids.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mail_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "server/game/belongings.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"

namespace {

using Id = UIFileCID;

struct MailboxJourney : testing::Test {
  // A reference into the server's account, so a step that writes here changes what the server
  // works with, not what the client holds.
  Account& own() { return robot.server.account("veteran"); }
  ListHand gifts() { return {robot, {Id::Postbox, "list_gift"}}; }
  ListHand letters() { return {robot, {Id::Postbox, "list_mail"}}; }
  void look(const std::string& name) {
    robot.wait(500);
    robot.picture(name);
  }
  // Waits until the screen is really gone, so that the next step does not tap on it while it
  // closes.
  void leave(Id screen) {
    robot.back();
    robot.until([&] { return !robot.isOpen(screen); });
  }

  // The town's server has put these there before the player comes.
  void prepare() {
    // Whole days, since the division drops the time of day: a DATE of 900000 would give 10 - 1 =
    // 9.
    constexpr int YESTERDAY = SampleServer::DATE / (24 * 3600) - 1;
    Account& account = own();
    // One login in a row that ended yesterday. The login of today carries it on, which is why
    // welcome() waits for two days in a row.
    account.m_DailyBonus = {.m_nDay = YESTERDAY, .m_nBegin = YESTERDAY, .m_nLogins = 1, .m_nContinued = 1};
    // Cleared first because the steps count: two items and one sum of coins make three presents,
    // and two remain once the coins are taken.
    account.m_vecPresent.clear();
    for (const char* const item : {"straw_hat", "honey_jar"})
      leavePresent(*robot.server.operator->(), account, PresentType::Item, itemNamed(item), 1, "For you");
    leavePresent(*robot.server.operator->(), account, PresentType::Brem, 0, 70, "For you");
    account.m_vecLetter = {{{.m_MsgUID = 1, .m_wstrName = "neighbour", .m_wstrTitle = "Fishing"}, "Do you have a rod?"},
                           {{.m_MsgUID = 2, .m_wstrName = "neighbour", .m_wstrTitle = "Hello"}, "I live next door."}};
  }
  void welcome() {
    robot.startAtLogin();
    robot.submit("veteran", SampleServer::PASSWORD);
    robot.until([] { return WebViewHelper::IsOpenWebView(); }, 60000);  // the news
    // The news lies over the town and has to be closed before the bonus can be seen.
    robot.back();
    robot.until([&] { return robot.sees("Days in a row: 2"); });
    look("welcome back");
    robot.tap(Target::inPopup("btn_close"));
    look("the week");
    leave(Id::LoginBonus);
  }
  void acceptWithAFullBag() {
    // Takes the free slots off the maximum, so none is left: with 50 slots and 8 free, the maximum
    // becomes 42 and all 42 are in use.
    own().m_User.m_StatusInfo.m_sMaxItemSlotCount -= freeSlots(own());
    robot.open(Id::Postbox);
    look("gifts");
    // Coins need no slot, so they can be taken even now, while the items have to stay in the
    // postbox.
    gifts().tap("Coins 70", "btn_get_item");
    robot.until([] { return GiftBoxHelper::Presents().size() == 2; });
    robot.tap(Id::Postbox, "btn_all_recv");
    robot.until([&] { return robot.sees("Your bag is full."); });
    look("a full bag");
    robot.tap("OK");
    EXPECT_FALSE(GiftBoxHelper::Presents().empty());
    leave(Id::Postbox);

    robot.open(Id::InventoryNew);
    robot.tap("More room");
    robot.tap("OK");
    look("more room");
    robot.open(Id::Postbox);
    robot.tap(Id::Postbox, "btn_all_recv");
    robot.until([] { return GiftBoxHelper::Presents().empty(); });
    look("all taken");
    // The present brought one hat; the other was in the account before.
    EXPECT_EQ(held(own(), itemNamed("straw_hat")), 2);
  }
  void answerAndDelete() {
    robot.tap(Id::Postbox, "btn_mail_box");
    robot.until([] { return MailHelper::Letters().size() == 2; }, 70000);  // asked for once a minute
    letters().tap("Fishing", "btn_read");
    robot.until([&] { return robot.sees("Do you have a rod?"); });
    look("a letter");
    robot.tap(Id::Postbox_Write, "btn_reply");
    // The tap puts the cursor into the letter, without which the typing would have no field to go
    // to.
    robot.tap(Id::Postbox_Write, "label_letter_input");
    robot.type("Two!");
    robot.edit({platform::EditKey::Enter});
    robot.type("And worms.");
    look("the answer");
    robot.tap(Id::Postbox_Write, "btn_sendmessage");
    robot.until([&] { return !robot.isOpen(Id::Postbox_Write); });

    letters().tap("Fishing", "btn_savemail_activation");
    // Only the ticked letter is to go, so one of the two must be left after the deletion.
    letters().tap("Hello", "btn_select_disablemark");
    look("one locked, one ticked");
    robot.tap(Id::Postbox, "btn_delete_mail");
    robot.tap("OK");
    robot.until([] { return MailHelper::Letters().size() == 1; });
    look("one left");
  }
  void readAsNeighbour() {
    // The same robot signs in again as the other player, so the answer has to come from what the
    // server kept.
    robot.end();
    robot.signIn("neighbour");
    robot.open(Id::Postbox);
    robot.tap(Id::Postbox, "btn_mail_box");
    robot.until([&] { return robot.sees("RE:Fishing"); }, 70000);
    letters().tap("RE:Fishing", "btn_read");
    robot.until([&] { return robot.sees("Two!") && robot.sees("And worms."); });
    look("at the neighbour's");
  }

  TownRobot robot;
};

TEST_F(MailboxJourney, TheBonusOfTheDayGiftsAndLettersToANeighbour) {
  prepare();
  welcome();
  acceptWithAFullBag();
  answerAndDelete();
  readAsNeighbour();
}

}  // namespace
