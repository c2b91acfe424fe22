/*
 * Follows guild invitations from both ends: the player looks someone up and invites him, or is
 * invited and accepts or declines. Peers stand for the other players and talk to the same server,
 * so their requests reach the client as real notices. The client keeps one invitation at a time
 * and one found player at a time. The tests therefore check that the newest replaces the older
 * one, and that an answer goes to what the page shows.
 */
#include "data/enums/screen_ids.h"
#include "engine/mouse.h"
#include "game/guild/guild_manager.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "support/peer.h"
#include "support/robot/middle.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct Invitations : testing::Test {
  const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }
  void open(UIFileCID screen) {
    kv_UIMgr::INST->ckey_active(screen);
    robot.wait(300);
  }

  OnlineRobot robot;
};

TEST_F(Invitations, AreSentToWhoeverIsFound) {
  Peer bob(robot.server, "bob", "neighbour");
  // Closes the invite page whether or not the name is found; the result shows in a popup or on the
  // confirm page, which the caller has to wait for.
  const auto lookFor = [&](const std::string& name) {
    open(Id::GuildInvite);
    EXPECT_FALSE(robot.control({Id::GuildInvite, "btn_confirm"}).IsEnable());
    robot.tap(Id::GuildInvite, "input_name");
    robot.type(name);
    robot.wait(200);
    robot.picture("name");
    robot.tap(Id::GuildInvite, "btn_confirm");
    robot.until([&] { return !robot.isOpen(Id::GuildInvite); });
  };
  lookFor("Nobody");
  robot.until([&] { return robot.sees("OK"); });
  robot.picture("unknown");
  robot.tap("OK");
  // The blank is dropped while typing, so this finds "bob".
  lookFor("b ob");
  robot.until([&] { return robot.text(Id::GuildInviteConfirm, "label_name") == "bob"; });
  robot.wait(300);
  robot.picture("found");
  const kv_Point button = middleOf(robot, {Id::GuildInviteConfirm, "btn_confirm"});
  // Empties the log of the lookups, so that the check below sees the invitation alone.
  robot.server.log();
  for (int taps = 0; taps < 2; ++taps) {  // a slow frame brings both
    robot.rig().input().press(platform::MouseButton::Left, button.x, button.y);
    robot.rig().input().release(platform::MouseButton::Left, button.x, button.y);
  }
  robot.wait(kv_SecondTap::MOST_MS);
  answerDialog(robot, "The invitation was sent.");
  // One request, one answer and one notice: the second tap has sent nothing.
  EXPECT_EQ(robot.server.log(), "GUILD_INVITE_REQ GUILD_INVITE_RES GUILD_INVITE_NOTIFY ");
  EXPECT_EQ(bob.await<CPacket_GUILD_INVITE_NOTIFY>().m_wstrGuildName, "Lamplighters");
  EXPECT_FALSE(robot.isOpen(Id::GuildInviteConfirm));
}

TEST_F(Invitations, GoToTheLatestOfTwoWhoWereLookedUp) {
  Peer bob(robot.server, "bob", "neighbour"), cid(robot.server, "cid", "neighbour");
  open(Id::GuildInvite);
  for (const std::string name : {"bob", "cid"}) {
    // Sent past the invite page, so that the second result arrives while the first is still shown.
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_CHECK_INVITE_REQ{name});
    robot.until([&] { return robot.text(Id::GuildInviteConfirm, "label_name") == name; });
  }
  robot.wait(300);
  robot.tap(Id::GuildInviteConfirm, "btn_confirm");
  EXPECT_EQ(cid.await<CPacket_GUILD_INVITE_NOTIFY>().m_wstrGuildName, "Lamplighters");
}

TEST_F(Invitations, OnlyTheShownOneIsAccepted) {
  Peer bob(robot.server, "bob", "neighbour"), cid(robot.server, "cid", "neighbour");
  const auto invite = [](Peer& master, const std::string& guild) {
    master.ask<CPacket_GUILD_MAKE_RES>(CPacket_GUILD_MAKE_REQ{guild});
    master.ask<CPacket_GUILD_INVITE_RES>(CPacket_GUILD_INVITE_REQ{"ann"});
  };
  auto& guilds = robot.server->world().m_vecGuild;
  // Ann must be without a guild to be invited. The client hears of it through the request below.
  guilds.erase(guilds.begin());
  qd_GuildManager::SendGuildInfo();
  robot.server.settle();

  open(Id::GuildInviteNotify);
  EXPECT_FALSE(robot.isOpen(Id::GuildInviteNotify)) << "there is none";
  invite(bob, "Herons");
  robot.server.settle();
  open(Id::GuildInviteNotify);
  robot.picture("invited");
  EXPECT_EQ(robot.text(Id::GuildInviteNotify, "label_name"), "Herons");
  // The second invitation comes while the page still shows the first. Accepting must then fail for
  // "Herons" and not quietly join "Otters".
  invite(cid, "Otters");
  robot.server.settle();
  robot.tap(Id::GuildInviteNotify, "btn_confirm");
  answerDialog(robot, "This invitation is no longer valid.");
  EXPECT_FALSE(robot.isOpen(Id::GuildInviteNotify));

  open(Id::GuildInviteNotify);
  EXPECT_EQ(robot.text(Id::GuildInviteNotify, "label_name"), "Otters");
  robot.tap(Id::GuildInviteNotify, "btn_confirm");
  robot.until([&] { return robot.sees("You have joined the guild."); });
  robot.back();  // instead of the button
  robot.until([&] { return !robot.sees("You have joined the guild."); });
  robot.server.settle();
  EXPECT_EQ(guild().GuildName(), "Otters");
  EXPECT_FALSE(guild().InviteNotify());

  for (const bool isMember : {false, true}) {
    // This ends the membership on the client alone; the server still has Ann among the Otters. So
    // in the second round the guild info makes her a member again, which has to close the page and
    // drop the invitation.
    robot.push(CPacket_GUILD_LEAVE_RES{});
    robot.push(CPacket_GUILD_INVITE_NOTIFY{"Newts"});
    open(Id::GuildInviteNotify);
    if (isMember) qd_GuildManager::SendGuildInfo();  // as after an answer that was lost with the connection
    else robot.tap(Id::GuildInviteNotify, "btn_cancel");
    robot.until([&] { return !robot.isOpen(Id::GuildInviteNotify); });
    EXPECT_FALSE(guild().InviteNotify());
  }
}

}  // namespace
