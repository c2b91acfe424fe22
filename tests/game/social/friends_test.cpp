/*
 * Plays the friends and talk pages through the screens, while the tests change the simulated
 * service's users behind them. A page shows such a change only after it has asked again or after a
 * live message has come. So the tests switch pages or wait for the live connection before they
 * look. Friendships and requests are checked in the service's own records, too.
 */
#include "game/social/dunnet/dunnet_caches.h"
#include "support/journeys/social_town.h"

namespace {

struct Community : SocialTown {
  Community() { marigold().friends.clear(); }
  SocialService::User& marigold() { return robot.social->userOf("@Marigold"); }
  // The service keeps a friendship once for each user, so both sides are entered. The number is
  // more than a mark: a like brings it to 2.
  void befriend() { pal().friends[marigold().id] = marigold().friends[pal().id] = 1; }
  // Waits until the notice is gone, as it would otherwise take the next tap for itself.
  void dismiss(const std::string& text) {
    await(text);
    robot.picture(text);
    robot.tapAt({20, 600});  // a click anywhere closes a notice
    robot.until([&] { return !robot.sees(text); });
  }
};

TEST_F(Community, FriendsAreFoundAskedLikedAndLeft) {
  robot.startAtPortal();
  enter();
  robot.tap("Friends");
  await("Nobody is here yet. Ask somebody for their friend pass.");
  robot.tap("Find");
  const auto find = [this](const std::string& code) {
    // The field keeps the last code, so all of it is selected and typed over.
    robot.tap(Screen::DunTomo, "input_code");
    robot.edit({platform::EditKey::SelectAll});
    robot.type(code);
    robot.tap(Screen::DunTomo, "btn_search");
  };
  find("NOBODY");
  dismiss("Nobody has that friend pass.");
  find(marigold().id);
  await("Would you like to be friends?");
  look("found");
  robot.tap("OK");
  dismiss("Your request is on its way.");
  // A request is kept with the person asked, under the asker's id. It is still there at the second
  // try, which is why that one is refused.
  EXPECT_EQ(marigold().requests, std::vector{pal().id});
  find(marigold().id);
  robot.tap("OK");
  dismiss("You have asked them already.");

  SocialService::User& oswin = robot.social->userOf("@Oswin");
  pal().requests.push_back(oswin.id);
  robot.tap("Requests");
  robot.tap("Oswin");
  await("Accept");
  look("request");
  // The request vanishes while its question is open. Accepting must then say so, and the list must
  // lose the row without the player's help.
  pal().requests.clear();
  robot.tap("Accept");
  dismiss("The request is no longer there.");
  robot.until([this] { return !robot.sees("Oswin"); });

  pal().requests.push_back(oswin.id);
  // The new request exists only in the service, so leaving the page and coming back makes it load
  // the list again.
  robot.tap("Find");
  robot.tap("Requests");
  robot.tap("Oswin");
  robot.tap("Accept");
  dismiss("You are friends now.");
  EXPECT_TRUE(oswin.friends.contains(pal().id));
  befriend();

  robot.tap(Screen::DunTomo, "btn_list");
  robot.tap("Oswin");
  robot.tap("Like");
  robot.tap("OK");
  dismiss("A heart for a friend!");
  EXPECT_EQ(pal().friends.at(oswin.id), 2);
  await("Oswin");
  look("friends");
  robot.tap("Marigold");
  robot.tap("End the friendship");
  robot.tap("OK");
  dismiss("You are friends no more.");
  robot.until([this] { return !robot.sees("Marigold"); });

  robot.tap("Invite");
  robot.tap("Oswin");
  robot.tap("Send");
  dismiss("Write a few words.");
}

TEST_F(Community, FriendsTalkLive) {
  robot.startAtPortal();
  befriend();
  enter();
  // A message said before the live connection stands would not be pushed, and the count on the
  // label depends on that push.
  robot.until([this] { return robot.social->live.countOf(pal().id) == 1; });
  robot.social->say(marigold(), pal(), "Good day!\nShall we fish?");
  robot.until([this] { return robot.text(Screen::DunnetMenu, "label_noti") == "1"; });
  robot.tap("Talk");
  await("Marigold");
  look("talks");
  robot.tap("Marigold");
  await("Shall we fish?");

  robot.tap("Write");
  robot.wait(200);
  robot.type("  ");
  robot.key(13);
  robot.type("With pleasure.");
  robot.picture("writing");
  robot.key(13);
  // The counter back at 0/128 shows that the field was emptied by sending.
  robot.until([this] { return robot.sees("0/128") && robot.sees("With pleasure."); });
  // Oswin's message goes out before Marigold's. Once hers is on the screen, his would be there as
  // well, so its absence can be checked without another wait.
  robot.social->say(robot.social->userOf("@Oswin"), pal(), "Not here");
  robot.social->say(marigold(), pal(), "Until then!");
  await("Until then!");
  EXPECT_FALSE(robot.sees("Not here"));
  robot.picture("conversation");

  robot.social->live.dropAll();
  robot.social->say(marigold(), pal(), "Are you there?");  // nothing can bring it at once
  await("Are you there?");
  std::string wide;
  // Forty wide characters and 70 W in a row are both too long for a line. The check asks for 60 W
  // together, so a break after the sixtieth is fine.
  for (int i = 0; i < 40; ++i) wide += "\u91CE";
  robot.social->say(marigold(), pal(), wide + '\n' + std::string(70, 'W'));
  // The client has to connect again by itself after dropAll(). Only then can the next message
  // arrive live.
  robot.until([this] { return robot.social->live.countOf(pal().id) == 1; });
  robot.social->say(marigold(), pal(), "So long!");  // it tells that something is missing, if it is
  robot.until([this] { return robot.sees(std::string(60, 'W')) && robot.sees("So long!"); });
  look("a long message");

  robot.tap(onTop("btn_close"));  // the line
  robot.back();                   // to the list
  robot.until([this] { return robot.isOpen(Screen::DunTalk); });
  await("Until then!");
}

}  // namespace
