/*
 * Taps the icons of the town and checks what each leads to: a popup during maintenance, the
 * notices in a web view, and a mark for unread messages. The maintenance flag and the address of
 * the notices are static, so the first test changes them for a few taps and puts them back.
 */
#include "game/social/town_icons.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "protocol/login_session.h"
#include "support/journeys/portal_robot.h"
#include "ui/ui_mgr.h"

namespace {

TEST(TownIcons, LeadToTheNoticesAndTellWhyTheServiceCannotBeReached) {
  TownRobot robot;
  robot.signIn();
  EXPECT_FALSE(robot.sees(UIFileCID::DunnetIcon, "group_noti"));
  kv_UIMgr::INST->ckey_find<DunnetIcon_UI>(UIFileCID::DunnetIcon)->ViewNewNotive(true);
  EXPECT_TRUE(robot.sees(UIFileCID::DunnetIcon, "group_noti"));

  qd_DunnetHelper::session().IsMaintenance = true;
  // The second round shows that the popup comes again after it has been closed with "OK".
  for (int twice = 0; twice < 2; ++twice) {
    robot.tap(UIFileCID::DunnetIcon, "btn_icon");
    robot.wait(400);
    EXPECT_TRUE(robot.sees("This service is being looked after."));
    if (!twice) robot.picture("maintenance");
    robot.tap("OK");
    robot.until([&] { return !robot.sees("OK"); });
  }
  qd_DunnetHelper::session() = {};

  robot.tap(UIFileCID::NoticeIcon, "btn_icon");
  robot.until(WebViewHelper::IsOpenWebView);
  WebViewHelper::CloseWebView();

  const std::string page = std::exchange(kv_ConstVars::WEBURL_QAVM_NOTICE_PYX, "");
  robot.tap(UIFileCID::NoticeIcon, "btn_icon");
  robot.wait(300);
  EXPECT_FALSE(WebViewHelper::IsOpenWebView());
  kv_ConstVars::WEBURL_QAVM_NOTICE_PYX = page;
}

TEST(TownIcons, TellOfUnreadMessagesInBothTowns) {
  PortalRobot robot;
  robot.signIn();
  enterCommunity(robot);
  // The community is left before the message is sent, so the mark has to appear on the icon
  // outside it.
  robot.back();
  robot.until([&] { return !robot.isOpen(UIFileCID::DunnetMenu); });
  SocialService& social = *robot.social;
  social.say(social.userOf("@Marigold"), social.userOf("veteran"), "Good day!");
  const auto isMarked = [&] { return robot.sees(UIFileCID::DunnetIcon, "group_noti"); };
  robot.until(isMarked);
  robot.goToCity();
  robot.until(isMarked);
  robot.picture("in the city");
}

}  // namespace
