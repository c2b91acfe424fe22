#include "support/journeys/speech_reader.h"

namespace {

struct Ticker : testing::Test {
  Ticker() { robot.start(); }
  static SystemMsg_UI& ticker() { return *SystemMsg_UI::find(); }

  Robot robot;
  TickerReader reader{robot};
};

TEST_F(Ticker, ShowsOneMessageAfterAnotherWhateverTheirKinds) {
  ticker().ShowNormalText("one");
  ticker().ShowEmergencyText("two");
  ticker().ShowNormalText("three");
  EXPECT_EQ(reader.read(500), "one ");
  EXPECT_EQ(reader.read(1000), "two ");
  robot.picture("two");
  EXPECT_EQ(reader.read(5000), "three ");
  robot.wait(2000);
  ticker().ShowNormalText("four");
  EXPECT_EQ(reader.read(300), "four ");
  EXPECT_TRUE(robot.sees("four"));
}

TEST_F(Ticker, ForgetsTheWaitingOnesAndKeepsItsPaceAfterwards) {
  for (const char* text : {"one", "two", "three"}) ticker().ShowNormalText(text);
  EXPECT_EQ(reader.read(300), "one ");
  ticker().AllRemoveMsg();
  ticker().ShowNormalText("four");
  ticker().ShowNormalText("five");
  EXPECT_EQ(reader.read(700), "four ");
  EXPECT_EQ(reader.read(1000), "five ");
  ticker().JustShowNormalText("at once");
  EXPECT_EQ(reader.look(), "at once ");
}

}  // namespace
