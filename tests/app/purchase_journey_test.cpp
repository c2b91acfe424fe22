/*
 * Buys crystals with portal points in a client that signed in the ordinary way and was then marked
 * as come from the portal. The fixture attaches the billing service to the robot's web before a
 * test runs. The test goes from the store through the dialogs to the new balance, then looks for
 * the payment in the history.
 */
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "server/billing.h"
#include "support/robot/list_hand.h"
#include "support/town_robot.h"

namespace {

using Id = UIFileCID;

struct PurchaseJourney : testing::Test {
  // Members are built before this body runs, so the robot and its server already exist here.
  PurchaseJourney() { serveBilling(robot.rig().web(), *robot.server.operator->()); }

  // As if the portal's page had started the client.
  void signInByPortal() {
    // The sign-in comes first, so the portal's values are the last ones written. The session key
    // must come from the server, opened for the same account.
    robot.signIn("veteran");
    qd_LoginHelper::setLoginState(LOGINSTATE_PYX_PC);
    qd_LoginHelper::setChannelTypeUnsaved(kv_LoginChannelType::PYX);
    qd_LoginHelper::setGameSessionKey(robot.server->openSession("veteran"));
  }
  void look(const std::string& name) {
    robot.wait(500);
    robot.picture(name);
  }
  // Waits for the question before tapping, so an answer can't land on the dialog before it.
  void answer(const std::string& text, const Target& button) {
    robot.until([&] { return robot.sees(text); });
    look(text.substr(0, 12));
    robot.tap(button);
  }

  TownRobot robot;
};

TEST_F(PurchaseJourney, APortalPlayerBuysCrystalsAndFindsThemInTheHistory) {
  const Target yes = Target::inPopup("btn_2");
  signInByPortal();
  const int before = kv_UserDB::UserStatusModel().Cash();
  robot.open(Id::BillingStore);
  robot.tapNavi(NaviNodeId::STONE_STORE);
  robot.until([&] { return robot.sees("A pouch of crystals"); });
  look("packs");
  ListHand(robot, {Id::BillingStore, "list_store_dragonstone"}).tap("A pouch of crystals", "btn_buy");
  answer("These crystals can only be spent on computers. Buy them?", yes);
  answer("Pay with points?\npoints\u00a0in hand: 1000 points", yes);
  answer("How old are you?", "20 or older");
  answer("You are 20 or older, and may buy what you like. Is that right?", yes);
  answer("Thank you for your purchase.", "OK");
  // Polls instead of comparing once, since the new balance may arrive after the last dialog is
  // answered.
  robot.until([&] { return kv_UserDB::UserStatusModel().Cash() == before + 24; });
  look("richer");
  // The pack costs 480 of the 1000 points named in the dialog.
  EXPECT_EQ(robot.server.account("veteran").m_nPoints, 520);

  robot.open(Id::OptionSetting);
  robot.tap(Id::OptionSetting, "btn_notice");
  look("service");
  robot.tap(kv_TextL10N::INST().Get(kv_ConstTIDs::USERSERVICEOPTION_BTN_05));
  robot.until([&] { return robot.sees("For 480 portal points"); });
  look("history");
  EXPECT_EQ(robot.text(Id::BillingHistory, "label_crystal_value_paid"), "84");
}

}  // namespace
