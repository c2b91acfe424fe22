/*
 * Enters a friend code in the popup and counts the requests that reach the server. The mode set on
 * opening decides whether the popup can be skipped or closed. The test opens it three times in a
 * row, because the typed letters and FriendCodeHelper::friendCodeInput could otherwise carry over
 * unnoticed.
 */
#include "game/friends/friend_code_popup.h"

#include "data/enums/screen_ids.h"
#include "game/friends/friend_code_helper.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto POPUP = UIFileCID::FriendCodePopup;

struct FriendCodePopup : testing::Test {
  void open(int mode) {
    kv_UIMgr::INST->ckey_active<FriendCodePopup_UI>(POPUP, kv_UIMgr::INST,
                                                    [mode](FriendCodePopup_UI& popup) { popup.setVisibleMode(mode); });
    robot.until([&] { return robot.isOpen(POPUP); });
    robot.wait(400);
  }
  std::string typed() {
    std::string all;
    for (const char* id : {"input_code_01", "input_code_02", "input_code_03"}) all += robot.text(POPUP, id) + "|";
    return all;
  }
  int sent() {
    // The popup must be gone and the server settled, or a second request could still be under way.
    // Reading the log empties it, so each call counts what has come since the last reading.
    robot.until([&] { return !robot.isOpen(POPUP); });
    robot.server.settle();
    const std::string log = robot.server.log(), request = "REGISTER_FRIEND_CODE_REQ";
    int count = 0;
    for (auto place = log.find(request); place != log.npos; place = log.find(request, place + 1)) ++count;
    return count;
  }

  OnlineRobot robot;
};

TEST_F(FriendCodePopup, EntersWhateverWasWrittenAndForgetsIt) {
  open(FriendCodePopup_UI::SKIP_MODE);
  EXPECT_FALSE(robot.sees(POPUP, "btn_close"));
  robot.tap(POPUP, "input_code_01");
  robot.paste("ABCDEFGHIJKL");
  robot.until([&] { return typed() == "ABCD|EFGH|IJKL|"; });
  robot.picture("pasted");
  robot.server.log();
  // The place is kept, as the second tap goes to the same spot while the popup is closing. It must
  // not send the code twice.
  const kv_Point place = robot.press({POPUP, "btn_confirm"});
  robot.release();
  robot.tapAt(place);  // while it fades out
  EXPECT_EQ(sent(), 1);
  answerDialog(robot, "Nobody has this code.");

  open(FriendCodePopup_UI::CONFIRM_MODE);
  EXPECT_EQ(typed(), "|||");
  EXPECT_FALSE(robot.sees(POPUP, "btn_skip"));
  robot.tap(POPUP, "btn_close");
  EXPECT_EQ(sent(), 0);
  // Closing leaves this false, while skipping sets it below. Neither of them sends a request.
  EXPECT_FALSE(FriendCodeHelper::friendCodeInput);

  open(FriendCodePopup_UI::SKIP_MODE);
  robot.tap(POPUP, "btn_skip");
  EXPECT_EQ(sent(), 0);
  EXPECT_TRUE(FriendCodeHelper::friendCodeInput);
}

}  // namespace
