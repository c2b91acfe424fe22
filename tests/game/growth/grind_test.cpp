/*
 * Sends fellows to the mill for points, from the page with its eight slots through the picker to
 * the completed result. Slots are read as a line of text, so one comparison covers who is chosen,
 * in which order and where the gaps are. The picker works on a choice of its own that reaches the
 * page when confirmed. The tests cover choosing by hand and automatically, the questions before
 * somebody valuable goes, the limit of points, and packets that arrive while a choice is open.
 */
#include "data/constants/const_vars.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/grind/grind_tile.h"
#include "game/growth/growth_stage.h"
#include "protocol/messages/fellow_messages.h"

namespace {

using Id = UIFileCID;

struct Mill : GrowthStage {
  ListHand places() { return {robot, {Id::FellowGrind, "list_fellow"}}; }

  // Who is where, by numbers; a dot is an empty slot.
  std::string shown(UIFileCID screen, const char* list) {
    std::string text;
    // Reads the data of the list instead of its tiles, so empty slots count as well.
    const auto& rows = ListHand(robot, {screen, list}).control().DataProvider();
    for (int slot = 0; slot < rows.length(); ++slot) {
      const std::uint32_t uid = rows.getItemAt<FellowGrind_Data>(slot)->uid;
      // Fellows 4 and 119 around an empty slot read "4 . 119", without a blank at either end.
      text += (slot ? " " : "") + (uid ? std::to_string(uid - FIRST) : ".");
    }
    return text;
  }
  std::string onPage() { return shown(Id::FellowGrind, "list_fellow"); }
  std::string inPicker() { return shown(Id::FellowGrindSelect, "list_grind_fellow"); }
};

TEST_F(Mill, TheWholeWayFromTheMenuToThePoints) {
  robot.open(Id::FellowGrind);
  robot.wait(300);
  robot.picture("empty");
  EXPECT_EQ(robot.text(Id::FellowGrind, "label_fellow_count"), "0/8");
  robot.tap(Id::FellowGrind, "btn_help");
  robot.wait(400);
  robot.picture("help");
  robot.back();
  // Back leaves the help open, so its own button has to close it.
  robot.tap(Id::FellowGrindHelp, "btn_close");
  robot.wait(300);

  places().tap(0, "btn_input");
  pick(Id::FellowGrindSelect, {});
  robot.picture("picker");
  robot.tap(Id::FellowGrindSelect, "btn_auto");
  robot.wait(200);
  EXPECT_EQ(inPicker(), "4 119 118 117 116 115 114 113");
  robot.picture("automatic");
  // Takes out 118 from the third slot. Fellow 5 goes into that gap, and after 113 has left the
  // eighth slot the line reads "4 119 5 117 116 115 114 .".
  ListHand(robot, {Id::FellowGrindSelect, "list_grind_fellow"}).tap(2, "btn_output");
  pick(Id::FellowGrindSelect, {5});
  ListHand(robot, {Id::FellowGrindSelect, "list_grind_fellow"}).tap(7, "btn_output");
  robot.wait(200);
  robot.picture("by_hand");
  confirm(Id::FellowGrindSelect);
  robot.wait(300);
  EXPECT_EQ(onPage(), "4 119 5 117 116 115 114 .");
  EXPECT_EQ(robot.text(Id::FellowGrind, "label_fellow_point_result"), "148");  // 60 + 6 × 10 + 20 and a tenth
  robot.picture("ready");

  robot.tap(Id::FellowGrind, "btn_confirm");
  robot.wait(300);
  robot.picture("question");
  answerYes();
  robot.until([&] { return robot.isOpen(Id::FellowGrindComplete); });
  robot.wait(500);
  robot.picture("complete");
  // Six fellows at 10 and one at 20 make 80, and a tenth more makes 88. With the 60 that the
  // player had, the page shows 148.
  EXPECT_EQ(robot.text(Id::FellowGrindComplete, "label_desc"), "Points: 88");
  EXPECT_EQ(robot.text(Id::FellowGrind, "label_fellow_point"), "148");
  EXPECT_EQ(known(), stored());
  robot.tap(Id::FellowGrindComplete, "btn_close");
  robot.wait(400);
  EXPECT_EQ(onPage(), ". . . . . . . .");
}

TEST_F(Mill, ItAsksBeforeSomebodyValuableGoes) {
  const auto make = [&](int number, const char* kind, int classLevel, int level) {
    CFellowData& fellow = *stored(number);
    fellow.m_FellowCID = FellowCID::names().value(kind);
    fellow.m_sClassLevel = classLevel, fellow.m_sLevel = level;
  };
  make(100, "bram_guildmaster", 3, 1), make(101, "odile", 2, 30), make(102, "odile", 1, 7);
  robot.open(Id::FellowGrind);
  // A single question is asked, about the weightiest reason: stars before training, training
  // before level. The first choice holds all three reasons and asks about the stars; without 100
  // it asks about the training of 101, although 101 is also at level 30; 102 alone leaves its
  // level 7.
  const struct {
    MaterialSlots fellows;
    const char* question;
  } cases[] = {
      {slots({102, 101, 100}), "One of them has 4 stars. Send them anyway?"},
      {slots({102, 101}), "One of them has been trained. Send them anyway?"},
      {slots({103, 102}), "One of them has reached level 7. Send them anyway?"},
  };
  for (const auto& [fellows, question] : cases) {
    kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind)->SelectGrindFellow(fellows);
    robot.tap(Id::FellowGrind, "btn_confirm");
    robot.wait(300);
    EXPECT_TRUE(robot.sees(question));
    robot.tap("Cancel");
    robot.wait(300);
  }
  EXPECT_TRUE(fellow(100) && fellow(101) && fellow(102));
  // Nothing about 103 is worth a question, so the button leads straight to the result.
  kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind)->SelectGrindFellow(slots({103}));
  robot.tap(Id::FellowGrind, "btn_confirm");
  robot.until([&] { return robot.isOpen(Id::FellowGrindComplete); });
  EXPECT_FALSE(fellow(103));
}

TEST_F(Mill, ATapTakesOutOrReplacesWhoeverIsInTheSelectedSlot) {
  robot.open(Id::FellowGrind);
  kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind)->OpenGrindFellow(0);
  // A tap on somebody new fills the selected slot or a free one, and a tap on somebody chosen
  // empties theirs. After 100 has gone, 102 takes the first slot, and 103 goes on behind 101.
  const struct {
    int tapped;
    const char* after;
  } taps[] = {
      {100, "100 . . . . . . ."},   {101, "100 101 . . . . . ."},   {100, ". 101 . . . . . ."},
      {102, "102 101 . . . . . ."}, {103, "102 101 103 . . . . ."},
  };
  for (const auto& [tapped, after] : taps) {
    pick(Id::FellowGrindSelect, {tapped});
    EXPECT_EQ(inPicker(), after);
  }
  confirm(Id::FellowGrindSelect);

  // Opens the picker with the second slot selected, so 104 replaces 101 there. 105 to 109 then
  // fill the free slots from the fourth to the eighth.
  places().tap(1, "btn_change");
  pick(Id::FellowGrindSelect, {104, 105, 106, 107, 108, 109});
  EXPECT_EQ(inPicker(), "102 104 103 105 106 107 108 109");
  pick(Id::FellowGrindSelect, {110});  // all are filled: the last one gives way
  EXPECT_EQ(inPicker(), "102 104 103 105 106 107 108 110");
  robot.back();  // does nothing
  // Closing drops what was picked since the last confirmation, so the page keeps its three.
  robot.tap(Id::FellowGrindSelect, "btn_close");
  robot.wait(400);
  EXPECT_EQ(onPage(), "102 101 103 . . . . .");
}

TEST_F(Mill, NobodyIsTakenWhomThePlayerCouldNotBePaidFor) {
  // There is room for 30 points. The 20 and 10 of the first two use it up, so 101 is turned away
  // with a message and the choice stays as it was.
  account().m_User.m_StatusInfo.m_nFellowPoint = int(kv_ConstVars::FELLOW_POINT_MAX) - 30;
  robot.open(Id::FellowGrind);
  kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind)->OpenGrindFellow(0);
  pick(Id::FellowGrindSelect, {3, 100});  // 20 and 10
  pick(Id::FellowGrindSelect, {101});
  EXPECT_TRUE(robot.sees("You can hold 100000 points at most."));
  robot.picture("limit");
  robot.tap("OK");
  robot.wait(300);
  EXPECT_EQ(inPicker(), "3 100 . . . . . .");
  robot.tap(Id::FellowGrindSelect, "btn_auto");
  robot.wait(200);
  // The automatic choice replaces the one made by hand and stops at the same limit, leaving five
  // slots empty.
  EXPECT_EQ(inPicker(), "4 119 118 . . . . .");
  confirm(Id::FellowGrindSelect);
  EXPECT_EQ(robot.text(Id::FellowGrind, "label_fellow_point_result"), "100000");
}

// Somebody whom the player has put into the party before, when the answer was late.
TEST_F(Mill, WhoHasJoinedThePartyMeanwhileStays) {
  robot.open(Id::FellowGrind);
  auto& mill = *kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind);
  mill.SelectGrindFellow(slots({100, 101, 102}));
  const auto join = [&](int number) {
    robot.server.push("veteran", CPacket_ADD_FELLOW_FORMATION_RES{0, 1, FIRST + std::uint32_t(number), 3});
    robot.server.settle();
    robot.wait(100);
  };
  join(100);
  // Whoever leaves makes a gap; the others don't move up.
  EXPECT_EQ(onPage(), ". 101 102 .");
  mill.OpenGrindFellow(0);
  robot.wait(300);
  // The picker has its own copy of the choice, so it has to drop the fellow too.
  join(101);
  EXPECT_EQ(inPicker(), ". . 102 .");
}

TEST_F(Mill, AnAnswerThatNobodyWaitsForAnyMoreLeavesWhomTheServerHas) {
  robot.open(Id::FellowGrind);
  // The fellow goes from the server's account behind the client's back. No request was made, so
  // the client has no choice of its own to tell it who left.
  std::erase_if(account().m_vecFellow, [](const CFellowData& each) { return each.m_FellowUID == FIRST + 100; });
  robot.server.push("veteran", CPacket_FELLOW_GRIND_RES{0, 10});
  robot.wait(300);
  EXPECT_EQ(known(), stored());
}

// By grade, and in a grade the highest levels first; no helpers, nobody of a high grade, and not the party.
TEST_F(Mill, TheAutomaticChoiceTakesThoseWhomThePlayerMissesTheLeast) {
  auto& fellows = account().m_vecFellow;
  std::erase_if(fellows, [](const CFellowData& each) { return each.m_FellowUID >= FIRST + SPARE + 6; });
  const char* const kinds[] = {"odile", "odile", "spring_spirit", "ember_spirit", "bram_guildmaster", "bram"};
  // Numbers 100 to 105 get these kinds in turn: 102 and 103 are the helpers, 104 is the one of a
  // high grade.
  for (int i = 0; i < 6; ++i) stored(SPARE + i)->m_FellowCID = FellowCID::names().value(kinds[i]);
  stored(101)->m_sLevel = 30;
  robot.open(Id::FellowGrind);
  kv_OpenScreen<FellowGrind_UI>(Id::FellowGrind)->OpenGrindFellow(0);
  pick(Id::FellowGrindSelect, {104, 102});  // by hand everybody can go
  robot.tap(Id::FellowGrindSelect, "btn_auto");
  robot.wait(200);
  // 104 and 102, chosen by hand, are gone again. 101 stands before 100 because it has level 30,
  // and two slots stay empty for want of anybody suitable.
  EXPECT_EQ(inPicker(), "4 105 5 3 101 100 . .");
}

}  // namespace
