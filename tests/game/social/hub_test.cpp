/*
 * Enters the community hub from the town as a guest, as a known player and in the operator's
 * edition. The tests look at what stands between the tap and the open hub: a missing account, a
 * slow login, a service in maintenance or an account not yet linked. Each obstacle must end in a
 * notice and lead back to the town, and the hub must open normally once it is gone. Most steps
 * wait for a text or a screen, so their order matters more than their timing.
 */
#include <future>

#include "game/scenes/loading/loading_bar_helper.h"
#include "game/social/chat_screen.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "support/journeys/social_town.h"

namespace {

using Hub = SocialTown;

TEST_F(Hub, AGuestIsAskedForAnAccountAndMayGoBack) {
  robot.startAsGuest();
  NaviHandler::INSTANCE().OnUI_DunnetMenu();
  await("Back");
  robot.picture("a guest");
  robot.back();
  robot.until([this] { return !robot.isOpen(Screen::DunnetMenu); });
  open();
  // Agreeing leads out of the hub to the login screen, while going back above only closes it.
  robot.tap("OK");
  robot.until([this] { return robot.isOpen(Screen::PrepareLogin); });
}

TEST_F(Hub, ShowsTheProfileAndChangesNameAndPicture) {
  robot.startAtPortal();
  enter();
  look("hub");
  EXPECT_TRUE(pal().isLinked);

  robot.tap("Change name");
  look("name");
  robot.edit({platform::EditKey::SelectAll});
  robot.type("admin");
  robot.tap("OK");
  robot.wait(200);
  EXPECT_TRUE(robot.sees("OK"));  // refused: it stays open
  // The field is found by the text it still holds, and the rest is added at its end. Together that
  // makes "administrator of all the valley", which is cut to its first 20 characters,
  // "administrator of all".
  robot.tap("admin");
  robot.edit({platform::EditKey::End});
  robot.type("istrator of all the valley");
  robot.tap("OK");
  robot.until([this] { return robot.text(Screen::DunnetMenu, "label_user_name") == "administrator of all"; });

  robot.tap(Screen::DunnetMenu, "image_user");
  await("Choose a picture");
  look("pictures");
}

TEST_F(Hub, WhatItsPagesHaveOpenedClosesWithThem) {
  robot.startAtPortal();
  enter();
  // Each row names a tab, a text that proves its page is loaded, the button to tap and a text of
  // the popup it opens.
  constexpr struct {
    const char *page, *row, *button, *popup;
  } cases[] = {{"Trophies", "The harbour of wishes", "Trophies of this game", "The first dragon"},
               {"Points", "Two crystals", "History", "What you exchanged"},
               {"Points", "Two crystals", "?", "How to earn them"}};
  for (const auto& [page, row, button, shown] : cases) {
    robot.tap(page);
    robot.until([&] { return robot.sees(row); });
    robot.awaitFreeInput();
    robot.tap(button);
    robot.until([&] { return robot.sees(shown); });
    // The hub is closed from outside while the popup is still open, so the popup can't rely on its
    // own close button. It must be gone together with the hub.
    NaviHandler::INSTANCE().OnUI_Root();  // as the town's menu does, which is still in reach
    robot.until([&] { return !robot.isOpen(Screen::DunnetMenu) && !robot.sees(shown); });
    open();
    robot.until([&] { return robot.isOpen(Screen::DunnetMenu); });
    robot.awaitFreeInput();
  }
}

TEST_F(Hub, ManyMessagesAtOnceLeadToAFewQuestions) {
  robot.startAtPortal();
  SocialService::User& hazel = robot.social->userOf("hazel");
  pal().friends[hazel.id] = hazel.friends[pal().id] = 1;
  enter();
  robot.until([this] { return robot.social->live.countOf(pal().id) == 1; });
  DunTalkChat_UI::open({.idType = 1, .uniqueId = hazel.id, .nickname = hazel.nickname, .lastChatId = 1});
  robot.until([this] { return robot.isOpen(Screen::DunTalkChat); });
  // Opening the conversation asks questions of its own. They are given time to finish and then
  // forgotten, so that only those caused by the messages are counted.
  robot.wait(500);
  robot.rig().web().takePaths("");
  for (int i = 1; i <= 100; ++i) robot.social->say(hazel, pal(), "Hello " + std::to_string(i));
  await("Hello 100");
  // Waits for stragglers, or a question sent after the last message was shown would escape the
  // count.
  robot.wait(500);
  // One question for each message would make 100. Messages that come close together have to share
  // one.
  EXPECT_LT(robot.rig().web().takePaths("/social/chat/").size(), 20u);
}

// Else the hidden hub would keep all taps from the town without a sign, and its question would come over another page.
TEST_F(Hub, ASlowLoginShowsThatItIsUnderWay) {
  robot.startAtPortal();
  robot.awaitFreeInput();
  std::promise<void> later;
  // The login's answer is held back until later is set, so a robot that waited for the network
  // would never get to the line that sets it.
  robot.rig().waitsForNetwork = false;
  // Runs for the next login request only, which matters because get_future() may be called just
  // once on a promise.
  robot.rig().web().next("/api/dunnet/login", [&](WebServer::Reply&) { later.get_future().wait(); });
  open();
  robot.wait(500);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  later.set_value();
  robot.rig().waitsForNetwork = true;
  robot.tap("OK");
  robot.until([this] { return robot.text(Screen::DunnetMenu, "label_user_id") == pal().id; });
}

TEST_F(Hub, AServiceInMaintenanceLeadsBackToTheTown) {
  robot.startAtPortal();
  // The login is silenced once at each of these two requests. Silence gives the notice that the
  // community can't be reached, while an announced maintenance below has a text of its own.
  for (const char* silent : {"/api/dunnet/login", "/social/crypt/commonkey/https"}) {
    // Starts from the state that a maintenance leaves behind, so that entering has to log in again
    // and meets the silent path.
    qd_DunnetHelper::session().IsMaintenance = true;
    robot.rig().web().next(silent, [](WebServer::Reply& reply) { reply.end = WebServer::Reply::Mute; });
    open();
    await("The community cannot be reached. You can play on without it.");
    robot.tap("OK");
    robot.until([this] { return !robot.sees("OK"); });
    EXPECT_FALSE(robot.isOpen(Screen::DunnetMenu));
  }
  robot.social->isInMaintenance = true;
  NaviHandler::INSTANCE().OnUI_DunnetMenu();
  await("This service is being looked after.");
  robot.tap("OK");
  EXPECT_FALSE(robot.isOpen(Screen::DunnetMenu));
  robot.social->isInMaintenance = false;
  open();
  robot.until(
      [this] { return robot.sees("Community") && robot.text(Screen::DunnetMenu, "label_user_id") == pal().id; });
}

// The operator's edition.
struct OperatorHub : SocialTown {
  OperatorHub() : SocialTown({.phone = true}, {"use_nuv_login"}) {}

  void awaitHub(const std::string& account) {
    const std::string id = robot.social->userOf(account).id;
    robot.until([&] { return robot.text(Screen::DunnetMenu, "label_user_id") == id; });
  }
};

TEST_F(OperatorHub, OpensWithoutAQuestionAndAgainAfterAMaintenance) {
  Account& ann = robot.server.add("ann", "veteran");
  // The account already has the kit's viewer id and has accepted the terms, so nothing is left to
  // ask on the way to the hub.
  ann.m_strViewerId = robot.kit.viewerId, ann.m_bAcceptedTerms = true;
  robot.pressStart();
  robot.chooseChannel("Operator id");
  robot.awaitLogin("ann");
  robot.social->isInMaintenance = true;
  // The second round shows that a refused entry leaves nothing behind: it must end in the same
  // notice, not in an empty hub or in silence.
  for (int twice = 0; twice < 2; ++twice) {
    open();
    await("This service is being looked after.");
    robot.tap("OK");
    robot.until([this] { return !robot.isOpen(Screen::DunnetMenu); });
  }
  robot.social->isInMaintenance = false;
  open();
  awaitHub("ann");
}

TEST_F(OperatorHub, AGuestLinksTheAccountOnTheWay) {
  // No account has this viewer id yet, so the guest is asked whether to link it.
  robot.kit.viewerId = "55";
  robot.startAsGuest();
  open();
  robot.tap("OK");
  const char* const question = "Link this game to your operator id? An account can be linked only once.";
  await(question);
  // Going back must link nothing and open nothing. The same way then leads to the same question
  // again.
  robot.back();
  robot.until([&] { return !robot.sees(question); });
  EXPECT_FALSE(robot.isOpen(Screen::DunnetMenu));
  open();
  robot.tap("OK");
  await(question);
  look("link");
  robot.tap("Link");
  await("The account is linked.");
  robot.tap("OK");
  // After the link the hub opens without the questions before it, under the guest's own id.
  open();
  awaitHub("guest1");
}

}  // namespace
