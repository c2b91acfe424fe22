/*
 * Checks what guild news does to the city and the town: the labels over players, the popup of a
 * tapped neighbour, the guild menu and the notice of an expulsion. A robot plays the veteran's
 * client, and in the city a second connection brings in a neighbour to look at and tap. Most
 * changes are pushed from the server as messages, after which the tests read what the client
 * shows.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/players/metropolis/metro_player.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/town/metropolis/step_metropolis.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/city_robot.h"
#include "support/peer.h"
#include "support/robot/middle.h"
#include "ui/text/text_label.h"

namespace {

TEST(GuildInTheCity, LabelsFollowGuildsAndFriends) {
  CityRobot robot;
  robot.signIn();
  robot.goToCity();
  Peer peer(robot.server, "neighbour");
  // The neighbour must have entered the city as well, and the client must have seen her, before
  // anything can look her up.
  peer.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  robot.awaitUser("neighbour");
  // Looked up anew on each use instead of being held across messages.
  const auto neighbour = [&] { return robot.userCalled("neighbour"); };
  // A missing user or label gives an empty text, so a check for a guild's name fails plainly
  // instead of dereferencing null. By the same token, a check that the name is gone also passes
  // when the whole label is gone.
  const auto labelOf = [](const auto* user) { return user && user->HeaderText() ? user->HeaderText()->text() : ""; };
  const auto push = [&](kv_MessageView message) {
    robot.server.push("veteran", message);
    // Gives the client time to take the message in before the next check.
    robot.wait(200);
  };

  push(CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{neighbour()->ID(), "Lamplighters"});
  robot.picture("members");
  EXPECT_NE(labelOf(neighbour().get()).find("Lamplighters"), std::string::npos);
  // Taken before the friend list arrives, as the colour to compare with; the test asks only that
  // it changes, not for a certain colour.
  const std::uint32_t stranger = neighbour()->HeaderText()->DefaultFormat().color;
  push(CPacket_FRIEND_INFO_RES{0, true, {{.m_usFriendStatus = 5, .m_wstrUserName = "neighbour", .m_PCCID = 1}}});
  EXPECT_NE(neighbour()->HeaderText()->DefaultFormat().color, stranger);
  push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{neighbour()->ID()});
  EXPECT_EQ(labelOf(neighbour().get()).find("Lamplighters"), std::string::npos);

  // The neighbour's leaving must not touch the player's own label, which bears the name of the
  // same guild.
  const auto* const player = dynamic_cast<const Metro_Player*>(Step_MetroPolis::running()->Player());
  EXPECT_NE(labelOf(player).find("Lamplighters"), std::string::npos);
  // This answer concerns the player, unlike the notice above, which named the neighbour by her ID.
  push(CPacket_GUILD_LEAVE_RES{});
  EXPECT_EQ(labelOf(player).find("Lamplighters"), std::string::npos);
  robot.picture("nobody's member");
}

TEST(GuildInTheCity, ANeighbourIsTappedAndInvited) {
  constexpr auto POPUP = UIFileCID::UserInfoMini;
  CityRobot robot;
  robot.signIn();
  robot.goToCity();
  Peer peer(robot.server, "neighbour");
  peer.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  robot.awaitUser("neighbour");
  const auto tapNeighbour = [&] {
    robot.wait(500);
    robot.tapUser("neighbour");
    // Waits for the name, not just for the popup, so that the checks read the neighbour's data.
    robot.until([&] { return robot.text(POPUP, "ID_user_name") == "neighbour"; });
    robot.wait(300);
  };
  const auto canInvite = [&] { return robot.control({POPUP, "ID_invite_guild"}).IsEnable(); };
  tapNeighbour();
  robot.picture("tapped");
  EXPECT_TRUE(canInvite());
  robot.tap("Invite to the guild");
  robot.until([&] { return robot.text(UIFileCID::GuildInviteConfirm, "label_name") == "neighbour"; });
  EXPECT_FALSE(robot.isOpen(POPUP));
  robot.wait(300);
  robot.picture("invited");
  // Closed without inviting, so the neighbour is still without a guild for the checks of rank
  // below.
  robot.tap(UIFileCID::GuildInviteConfirm, "btn_close");
  robot.until([&] { return !robot.isOpen(UIFileCID::GuildInviteConfirm); });

  // Replaces the member list with the veteran alone at the given rank, then taps the neighbour
  // again so that the popup is filled under that rank.
  const auto giveRank = [&](int rank) {
    robot.server.push("veteran", CPacket_GUILD_MEMBER_LIST_RES{
                                     .m_GuildMembersVec = {{.m_GuildMemberId = kv_UserDB::GuildModel().MemberID(),
                                                            .m_sGuildMemberLevel = rank,
                                                            .m_wstrUserName = "veteran"}}});
    tapNeighbour();
  };
  giveRank(GuildMemberLevelType::Regular);
  EXPECT_FALSE(canInvite()) << "only those who lead the guild can";
  giveRank(GuildMemberLevelType::Manager);
  EXPECT_TRUE(canInvite());
  // The veteran is still a manager here, so only the neighbour's new guild can be what disables
  // the button.
  robot.server.push("veteran", CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{robot.userCalled("neighbour")->ID(), "Herons"});
  tapNeighbour();
  EXPECT_FALSE(canInvite()) << "she is in another guild";
  // The place is noted while the button can still be found by its text; later it is tapped
  // blindly.
  const kv_Point whisper = middleOf(robot, "Whisper");
  // The answer to the profile request is held back and the robot told not to wait for it, so that
  // the tap on Whisper falls between request and answer.
  robot.rig().waitsForNetwork = false;
  robot.server.next<CPacket_OTHER_USER_INFO_REQ>().delay(200);
  robot.tap("Profile");
  robot.tapAt(whisper);
  robot.until([&] { return robot.text(UIFileCID::UserInfo, "ID_pc_name") == "neighbour"; });
  // The popup stays open below the profile, and the tap made in between must not have opened the
  // chat as well.
  EXPECT_TRUE(robot.isOpen(POPUP));
  EXPECT_FALSE(robot.isOpen(UIFileCID::ChattingInput)) << "two pages lie over each other";
}

TEST(GuildAtHome, TheMenuOpensFromTheTownAndWhoeverLeavesIsBackThere) {
  TownRobot robot;
  robot.open(UIFileCID::GuildMenu);
  robot.wait(500);
  robot.picture("menu");
  // Comes unasked, without a tap on any button; the answer alone must bring up the dialog and
  // close the menu.
  robot.server.push("veteran", CPacket_GUILD_LEAVE_RES{});
  answerDialog(robot, "You have left the guild.");
  robot.until([&] { return !robot.isOpen(UIFileCID::GuildMenu); });
  robot.wait(500);
  robot.picture("town");
}

TEST(GuildAtHome, WhoeverIsSentAwayIsToldAndNoLongerInTheMenu) {
  const std::string notice = "You were sent away from the guild.";
  TownRobot robot;
  robot.open(UIFileCID::GuildMenu);
  robot.wait(500);
  // The player's own uid together with true marks an expulsion, not the leaving of another member.
  robot.server.push("veteran", CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{kv_UserDB::UserStatusModel().UID(), true});
  robot.until([&] { return robot.sees(notice) && !robot.isOpen(UIFileCID::GuildMenu); });
  robot.wait(1000);
  robot.picture("sent away");
  // Taps where the chat button lies in the town. The notice must catch the tap, and the wait gives
  // the chat time to open if it did not.
  robot.tapAt(middleOf(robot, TownRobot::hudItem(HudItemId::CHAT)));
  robot.wait(300);
  EXPECT_FALSE(robot.isOpen(UIFileCID::ChattingMain)) << "the town lies below the notice";
  answerDialog(robot, notice);
}

}  // namespace
