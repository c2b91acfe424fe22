/*
 * Gives messages to the ticker, directly and through EtcHelper, and reads back what appears in a
 * given time, to check their order, pace and place. Normal and emergency texts share one queue and
 * are shown in turn. AllRemoveMsg drops those that wait but leaves the one on show, and
 * JustShowNormalText does not queue at all.
 */
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/ticker/system_messages.h"
#include "support/journeys/speech_reader.h"

namespace {

struct Ticker : testing::Test {
  Ticker() { robot.start(); }
  static SystemMsg_UI& ticker() { return *SystemMsg_UI::find(); }

  // Has to stand before the reader, which is built from it; members are constructed in the order
  // of their declaration.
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
  // Looked at without letting time pass, so the text has to be there as soon as the call returns.
  EXPECT_EQ(reader.look(), "at once ");

  robot.wait(3000);
  ticker().ShowEmergencyText("The server closes.");
  robot.wait(500);
  ticker().AllRemoveMsg();  // as whoever steps off a portal does
  robot.wait(1500);
  EXPECT_TRUE(robot.sees("The server closes."));
}

TEST_F(Ticker, PrintsNoMessageOverOneThatStillShows) {
  for (const int readMs : {50, 600}) {  // while it comes, and while it stands
    ticker().ShowNormalText("A way has opened");
    robot.wait(readMs);
    ticker().AllRemoveMsg();
    ticker().ShowNormalText("The way opens in 6");
    robot.wait(300);
    robot.picture("both");
    std::vector<int> lines;
    // Collects the heights of the labels that can be seen. The old message and the new one must
    // both be among them, more than 20 pixels apart, or they would be printed over each other.
    for (const auto& child : ticker().Children())
      if (dynamic_cast<const kv_TextLabel*>(child.get()) && child->visible()) lines.push_back(child->local_y());
    ASSERT_EQ(lines.size(), 2U);
    EXPECT_GT(std::abs(lines[0] - lines[1]), 20);
    // Lets both lines go, so the second round starts with none on show.
    robot.wait(3000);
  }
}

TEST_F(Ticker, OnlyAnEmergencyWaitsForTheLoadingScreen) {
  EtcHelper::PrintEmergencyNoticeMsg("now");
  EXPECT_EQ(reader.read(3500), "now ");

  qd_LoadingBarHelper::StartLoading(nullptr, nullptr, 0, false);
  EtcHelper::setDISSMSG(true);
  // Lost, since the loading screen is up and this kind is not kept. The emergency text after it is
  // held back until the loading has ended.
  EtcHelper::PrintIndicatingMessage("dropped");
  EtcHelper::PrintEmergencyNoticeMsg("later");
  EXPECT_EQ(reader.look(), "");
  qd_LoadingBarHelper::EndLoading();
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(reader.read(1000), "later ");
  // The emergency text leaves the flag as it was; it takes a system message to clear it.
  EXPECT_TRUE(EtcHelper::IsDISSMSG());
  EtcHelper::PrintSystemMessage("shown");
  EXPECT_FALSE(EtcHelper::IsDISSMSG());
}

}  // namespace
