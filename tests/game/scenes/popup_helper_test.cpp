/*
 * Opens popups by error code, text id and string, and follows what the player sees, how many count
 * as open and whether the game is exiting. Two rules run through the tests: a popup that ends the
 * game shuts others out and survives DestoryForce, while a ban waits behind the popup that is
 * already open. The fixture tries one popup before there are screens and then starts the robot;
 * its sees method lets 300 ms pass before it looks.
 */
#include "game/scenes/popup_helper.h"

#include "data/constants/const_tids.h"
#include "game/scenes/web/web_view_helper.h"
#include "platform/loop.h"
#include "support/robot/robot.h"
#include "ui/ui_mgr.h"

namespace {

using namespace PopupHelper;

constexpr int BAG_FULL = -29972, NO_MONEY = -29970, BANNED = -31998;
constexpr const char* BAN = "This account has been closed. The game ends now.";

struct ErrorPopup : testing::Test {
  ErrorPopup() {
    EXPECT_FALSE(OpenErrorMsgPopup(BAG_FULL));  // there are no screens yet
    robot.start();
  }
  bool sees(const char* text) { return robot.wait(300), robot.sees(text); }
  Robot robot{{.width = 568, .height = 320}};
};

TEST_F(ErrorPopup, ShowsTheLatestCodeThatHasARow) {
  EXPECT_TRUE(OpenErrorMsgPopup(BAG_FULL));
  // A code without a row opens nothing and leaves the popup before it alone. A known code replaces
  // that popup, so the count stays at 1.
  EXPECT_FALSE(OpenErrorMsgPopup(-1));
  EXPECT_TRUE(sees("Your bag is full."));
  EXPECT_TRUE(OpenErrorMsgPopup(NO_MONEY));
  EXPECT_FALSE(sees("Your bag is full."));
  EXPECT_TRUE(sees("You do not have enough coins."));
  EXPECT_EQ(PopupOpenCnt(), 1);
  robot.back();
  EXPECT_EQ(PopupOpenCnt(), 0);
  EXPECT_FALSE(platform::isExiting());
}

TEST_F(ErrorPopup, OneThatEndsTheGameOutlivesAChangeOfPlaceAndLetsNoOtherIn) {
  // The second argument makes this popup end the game. From here on each way tried of opening
  // another is refused: by code, by text id, by string and as a question.
  EXPECT_TRUE(OpenErrorMsgPopup(BAG_FULL, true));
  kv_UIMgr::INST->DestoryForce();
  EXPECT_FALSE(OpenErrorMsgPopup(NO_MONEY));
  OpenPopupStype1InputTextTID(0, kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  OpenPopupStype1InputString("", "Later news");
  confirm("Another question?", nullptr);
  EXPECT_TRUE(sees("Your bag is full."));
  EXPECT_FALSE(sees("Another question?") || sees("Later news"));
  robot.tap("OK");
  EXPECT_TRUE(platform::isExiting());
}

TEST_F(ErrorPopup, ABanWaitsItsTurnAndEndsTheGameOnlyByItsButton) {
  OpenErrorMsgPopup(BAG_FULL);
  // True although nothing changes on the screen yet, because the ban is queued. While it waits, a
  // further code is refused.
  EXPECT_TRUE(OpenErrorMsgPopup(BANNED));
  EXPECT_FALSE(OpenErrorMsgPopup(NO_MONEY));
  OpenPopupStype1InputString("", "Lost.");  // never shown, so nothing waits for it
  EXPECT_EQ(PopupOpenCnt(), 1);
  EXPECT_FALSE(sees(BAN));
  robot.tap("OK");
  EXPECT_TRUE(sees(BAN));
  // The back key closes the ban without ending the game; its OK button, pressed further down, does
  // end it.
  robot.back();
  EXPECT_FALSE(sees(BAN));
  EXPECT_FALSE(platform::isExiting());

  OpenErrorMsgPopup(BAG_FULL);
  EXPECT_TRUE(OpenErrorMsgPopup(BANNED));
  // Clearing the screens removes the popup in front, and the waiting ban has to come up all the
  // same.
  kv_UIMgr::INST->DestoryForce();
  EXPECT_TRUE(sees(BAN));
  robot.tap("OK");
  EXPECT_TRUE(platform::isExiting());
}

TEST_F(ErrorPopup, AConfirmationThatIsClosedMeansNo) {
  std::string answers;
  const auto ask = [&] {
    confirm(
        "Really?", [&] { answers += "yes "; }, [&] { answers += "no "; });
    EXPECT_TRUE(sees("Really?"));
  };
  ask(), robot.tap("OK");
  ask(), robot.tap("Cancel");
  // The second back key finds the question already closed and must not answer it again: three
  // questions, three answers.
  ask(), robot.back(), robot.back();
  robot.wait(500);
  EXPECT_EQ(answers, "yes no no ");
  EXPECT_FALSE(kv_UIMgr::INST->IsExistActivedPopupWindow());
}

TEST_F(ErrorPopup, AQuestionCallsBackOnlyWhenItIsAgreedTo) {
  int agreed = 0;
  // Cancel goes first, so a callback made on any closing would bring the counter to 2 instead of
  // 1.
  for (const char* button : {"Cancel", "OK"}) {
    OpenPopupStype1InputString("", "Really?", 0, kv_ConstTIDs::BTN_CANCEL, false, [&] { ++agreed; });
    robot.tap(button);
    EXPECT_EQ(PopupOpenCnt(), 0);
  }
  EXPECT_EQ(agreed, 1);
}

TEST_F(ErrorPopup, EachKindIsCountedOnceBesideThoseOfCallers) {
  // The web view's popup takes the place of the error's, so the round makes three popups, and
  // going round again adds none. The one added by hand brings the count to 4.
  for (int again = 0; again < 2; ++again) {
    OpenErrorMsgPopup(BAG_FULL);
    OpenPopup_CancelButtonBindWebView("In the error's place.", WebViewHelper::HELP);
    OpenPopupStype1InputString("", "A string.");
    OpenPopupStype1InputTextTID(0, kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  }
  AddPopupOpenCnt();
  EXPECT_EQ(PopupOpenCnt(), 4);
  // Closes the popups of the helper and leaves the caller's own 1 in the count.
  Except_PopupClose();
  EXPECT_FALSE(sees("OK"));
  EXPECT_EQ(PopupOpenCnt(), 1);
  // One call more than there is to take away: the count stops at 0 and does not become -1.
  MinPopupOpenCnt(), MinPopupOpenCnt();
  EXPECT_EQ(PopupOpenCnt(), 0);

  OpenPopup_CancelButtonBindWebView("Leave?", WebViewHelper::HELP, true);
  robot.tap("Cancel");
  EXPECT_EQ(PopupOpenCnt(), 0);
  EXPECT_FALSE(platform::isExiting());
}

TEST_F(ErrorPopup, OneFromTextIdsEndsTheGameByTheBackKeyToo) {
  // The third argument makes it end the game. Unlike a ban, it does so by the back key as well.
  OpenPopupStype1InputTextTID(0, kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING, true, kv_ConstTIDs::BTN_CLOSE);
  kv_UIMgr::INST->DestoryForce();
  EXPECT_TRUE(sees("The connection was lost.") && sees("Close"));
  robot.back();
  EXPECT_TRUE(platform::isExiting());
}

}  // namespace
