/*
 * Tests the formation screen against a server: places are filled, changed and emptied by hand, and
 * after each step the party is compared on both sides. A change is two requests in a row, one that
 * removes the old fellow and one that adds the new. Many tests therefore disturb the time between
 * them, with a refusal, a delay, a missing answer, a closed screen or a lost connection. In the
 * end either the whole change or a clear intermediate state must be there, and the screen must
 * still work.
 */
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/party/formation/formation_screen.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "server/game/refusals.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/party_hand.h"
#include "support/robot/middle.h"
#include "ui/controls/entity_renderer.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

constexpr std::uint32_t BRAM = 1, ODILE = 2, TAMSIN = 3, OLD_TAMSIN = 5;  // the last digits of their uids

struct Formation : testing::Test {
  explicit Formation(const RigOptions& options = {}) : robot(options) {
    robot.open(Id::Formation);
    robot.wait(300);
    // Drops what opening the screen has logged, so that a test reads its own requests alone.
    robot.server.log();
  }

  Account& account() { return robot.server.account("veteran"); }
  // "12.": who stands where. The client's player must know the same as the server.
  std::string party() {
    // Gives answers under way time to arrive; the two sides would differ in between.
    robot.wait(300);
    const std::string known = partyText(*kv_UserDB::FellowModel().CurrentFormationInfo());
    EXPECT_EQ(partyText(account().m_vecFormation), known);
    return known;
  }

  // Also waits until the message is gone, since it would still cover the screen for the next tap.
  void dismissError(const std::string& text) {
    robot.until([&] { return robot.sees(text); });
    robot.tap("OK");
    robot.until([&] { return !robot.sees(text); });
  }

  MissionRobot robot;
  PartyHand hand{robot};
};

TEST_F(Formation, IsFilledChangedAndEmptiedAndFightsTheNextMission) {
  EXPECT_EQ(party(), "12.");
  robot.picture("party");
  EXPECT_FALSE(robot.isOpen(Id::NoticeIcon));
  hand.input(3, TAMSIN);
  EXPECT_EQ(party(), "123");
  hand.change(1, OLD_TAMSIN);
  EXPECT_EQ(party(), "523");
  // Both numbers 3 and 5 bear this name, so the row's text cannot tell them apart as party() does.
  EXPECT_EQ(robot.text(hand.places().row(0, "label_name")), "Tamsin");
  hand.select(2);
  const auto figure = [this](const char* id) {
    return kv_Ref(dynamic_cast<kv_UIEntityRenderer&>(robot.control({Id::Formation, id})).GetTargetEntity());
  };
  const auto fellow = figure("fellow_entity_model_0"), player = figure("player_entity_model");
  // Announces a change where nothing has changed. The figures must remain the same objects, and
  // the chosen place must stay open.
  kv_UserDB::FellowModel().changed();
  robot.wait(100);
  EXPECT_TRUE(fellow == figure("fellow_entity_model_0") && player == figure("player_entity_model"))
      << "a notice has begun their movement anew";
  EXPECT_TRUE(robot.sees(hand.places().row(1, "btn_output"))) << "a notice has closed the chosen place";
  robot.picture("chosen");
  hand.output(2);
  EXPECT_EQ(party(), "5.3");
  // One request to fill the place, two for the change and one to empty a place, each answered
  // before the next is sent.
  EXPECT_EQ(robot.server.log(),
            "ADD_FELLOW_FORMATION_REQ ADD_FELLOW_FORMATION_RES "
            "REMOVE_FELLOW_FORMATION_REQ REMOVE_FELLOW_FORMATION_RES "
            "ADD_FELLOW_FORMATION_REQ ADD_FELLOW_FORMATION_RES "
            "REMOVE_FELLOW_FORMATION_REQ REMOVE_FELLOW_FORMATION_RES ");
  robot.picture("emptied");

  robot.goToRoot();
  robot.begin("forest_01");
  std::string fighting;
  for (const auto& [fellow, entity] : kv_UserDB::FellowModel().PlayingUIDByFellowID())
    fighting += char('0' + fellow % 16);
  EXPECT_EQ(fighting, "35");
  robot.picture("fight");
}

using Remove = CPacket_REMOVE_FELLOW_FORMATION_REQ;
using Removed = CPacket_REMOVE_FELLOW_FORMATION_RES;

TEST_F(Formation, AChangeEndsAtARefusalAndNotWithTheScreen) {
  // The removal fails, so the new fellow must not be asked in and the party remains as it was.
  robot.server.next<Remove>().refuse<Removed>(NO_SUCH_FELLOW);
  hand.change(1, OLD_TAMSIN);
  dismissError("This fellow is not with you.");
  EXPECT_EQ(party(), "12.");
  hand.output(2);
  EXPECT_EQ(party(), "1..");

  // The screen closes while the removal is still unanswered. The second half of the change has to
  // follow without it.
  robot.server.next<Remove>().delay(2000);
  hand.change(1, OLD_TAMSIN);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Formation); });
  robot.wait(2500);
  EXPECT_EQ(party(), "5..");
  robot.open(Id::Formation);
  hand.input(2, BRAM);
  EXPECT_EQ(party(), "51.");
  hand.output(2);
  EXPECT_EQ(party(), "5..");

  // Here the place is free and the joining itself is refused; the same input must succeed when it
  // is tried again.
  robot.server.next<CPacket_ADD_FELLOW_FORMATION_REQ>().refuse<CPacket_ADD_FELLOW_FORMATION_RES>(PARTY_PLACE_TAKEN);
  hand.input(3, ODILE);
  dismissError("There is no such free place for this fellow.");
  hand.input(3, ODILE);
  EXPECT_EQ(party(), "5.2");
}

// One is asked out and the other in, but while somebody joins no request for another leaves.
TEST_F(Formation, AChangeIsCompletedWhoeverJoinsMeanwhile) {
  robot.server.next<Remove>().delay(4000);
  // The removal is unanswered when the third place is filled. Both wishes have to be kept: 5
  // replaces 1, and 3 joins.
  hand.change(1, OLD_TAMSIN);
  hand.input(3, TAMSIN);
  robot.wait(5000);
  EXPECT_EQ(party(), "523");
}

// The socket lets the next request leave when an answer takes longer than its patience.
TEST_F(Formation, ALateRefusalEndsOnlyItsOwnChange) {
  robot.server.next<Remove>().ignore();
  hand.change(1, OLD_TAMSIN);
  // The first removal gets no answer at all, so the second can be sent only after this time.
  robot.wait(kv_NetSendLocker::LIMIT_LOCK_TIME);
  robot.server.next<Remove>().delay(2000);
  hand.change(2, TAMSIN);
  // Refuses the removal from place 1 while that from place 2 is still waiting for its answer.
  // Number 1 stays, and the second change must go on to put 3 in place of 2.
  robot.server.push("veteran", Removed{NO_SUCH_FELLOW, 0x10000000 + BRAM, 1, 1});
  dismissError("This fellow is not with you.");
  robot.wait(3000);
  EXPECT_EQ(party(), "13.");
}

TEST_F(Formation, WhoShallReplaceSomebodyWhoHasLeftMeanwhileTakesTheFreePlace) {
  kv_OpenScreen<Formation_UI>(Id::Formation)->OpenFellowChange(1, 0x10000000 + BRAM);
  robot.until([&] { return robot.isOpen(Id::Formation_Change); });
  robot.wait(300);
  ListHand list(robot, {Id::Formation_Change, "list_fellow"});
  list.tap(pickerRowOf(list.control(), TAMSIN));
  // The fellow leaves at the server and the client is told separately, as changing the account
  // sends nothing. With the place now empty, the confirmation must simply fill it and ask for no
  // removal.
  std::erase_if(account().m_vecFormation, [](const CFormationData& place) { return place.m_sSlot == 1; });
  robot.server.push("veteran", Removed{0, 0x10000000 + BRAM, 1, 1});
  robot.server.settle();
  robot.tap(Id::Formation_Change, "btn_confirm");
  EXPECT_EQ(party(), "32.");
}

TEST_F(Formation, TheFadingPickerShowsItsChoiceAndASecondTapAsksForNothing) {
  hand.places().tap(2, "btn_input");
  robot.until([&] { return robot.isOpen(Id::Formation_Input); });
  robot.wait(300);
  // The position is taken before the picker begins to fade, so that the button can be tapped by
  // place until the screen is gone.
  const kv_Point button = middleOf(robot, {Id::Formation_Input, "btn_confirm"});
  robot.server.log();
  while (robot.isOpen(Id::Formation_Input)) {
    // Number 5 was just asked in, but must not vanish from the rows while they can still be seen.
    EXPECT_EQ(pickerRows(ListHand(robot, {Id::Formation_Input, "list_fellow"}).control()), "5* 3 4");
    robot.tapAt(button), robot.server.settle();
  }
  EXPECT_EQ(robot.server.log(), "ADD_FELLOW_FORMATION_REQ ADD_FELLOW_FORMATION_RES ");
}

// Only phones connect again by themselves.
struct FormationOnPhone : Formation {
  FormationOnPhone() : Formation({.phone = true}) {}
};

TEST_F(FormationOnPhone, ALostConnectionEndsASwapAndLeavesAScreenThatWorks) {
  using Overlay = Step_RestoreDisconnecting;
  robot.server.next<Remove>().dropAfter();  // it is done, but nobody tells
  hand.change(1, OLD_TAMSIN);
  robot.until([&] { return robot.server.log().find("LOADING_COMPLETE_RES") != std::string::npos; }, 20000);
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
  // The removal was carried out and the connection broke before the new fellow was asked in, so
  // place 1 is empty.
  EXPECT_EQ(party(), ".2.");
  ASSERT_TRUE(robot.isOpen(Id::Formation));
  hand.input(1, BRAM);
  hand.output(1);
  EXPECT_EQ(party(), ".2.");
}

TEST_F(Formation, ShowsThePlacesInTheirOrderWhateverTheServerSays) {
  constexpr std::uint32_t FIRST = 0x10000000;
  // Leaves two fellows but names four in the party: out of order, with one whom the player no
  // longer has and one on place 9. The screen must show three places in order and no figure for
  // the missing fellow.
  account().m_vecFellow.resize(2);
  account().m_vecFormation = {
      {FIRST + ODILE, 1, 3}, {FIRST + TAMSIN, 1, 2}, {FIRST + BRAM, 1, 1}, {FIRST + OLD_TAMSIN, 1, 9}};
  // Changing the account sends nothing, so the client asks for its fellows again.
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FELLOW_INFO_REQ{});
  robot.wait(300);
  EXPECT_EQ(hand.places().control().DataProvider().length(), 3);
  EXPECT_EQ(robot.text(hand.places().row(0, "label_name")), "Bram");
  EXPECT_EQ(robot.text(hand.places().row(2, "label_name")), "Odile");
  EXPECT_FALSE(robot.sees(Id::Formation, "fellow_entity_model_1"));
  hand.select(1);
  robot.picture("all_there");
  // Everybody has a place.
  EXPECT_FALSE(robot.control(hand.places().row(1, "btn_input")).IsEnable());
  EXPECT_FALSE(robot.control(hand.places().row(0, "btn_change")).IsEnable());
  // Takes Bram out, so there is somebody to put in again and the button becomes usable.
  hand.output(1);
  robot.wait(300);
  EXPECT_TRUE(robot.control(hand.places().row(0, "btn_input")).IsEnable());
}

}  // namespace
