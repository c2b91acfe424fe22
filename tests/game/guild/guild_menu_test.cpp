/*
 * Plays through the guild menu against a server that the tests control: the rights of the ranks,
 * the guild message, new members, sending away, changes of rank and leaving. A test alters the
 * server's guild or pushes a packet, lets the client catch up, and then compares the screen with
 * what is stored. A change on the server does not show until the client has asked or been told, so
 * the helpers settle the network before anything is read. Later steps of a test build on the ranks
 * and messages that earlier ones have left.
 */
#include "data/enums/screen_ids.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_menu_screen.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;
using Rank = GuildMemberLevelType;

// Ann is the master of the veteran's guild, whose other members are absent.
struct GuildMenu : testing::Test {
  Guild& stored() { return robot.server->world().m_vecGuild.front(); }
  // The name has to be that of a stored member, as the found entry is dereferenced at once.
  // Someone who was sent away can still be looked up, because the entry stays with Rank::None.
  GuildMember& storedMember(const std::string& name) {
    return *std::ranges::find(stored().m_vecMember, name, &GuildMember::m_strName);
  }
  // Changes the rank on the server alone and raises the guild's revision with it. The client
  // learns of it when the menu is opened or when SendGuildMemberList() asks for the list.
  void give(const std::string& name, int rank) {
    storedMember(name).m_nLevel = rank;
    ++stored().m_unRevision;
  }
  const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

  void open() {
    kv_UIMgr::INST->ckey_active(Id::GuildMenu);
    robot.server.settle();
    robot.wait(300);
  }
  // Waits until the screen has really gone, so that a following open() does not meet a page that
  // is still closing.
  void close(UIFileCID screen) {
    kv_UIMgr::INST->ckey_deActive(screen);
    robot.until([&] { return !robot.isOpen(screen); });
  }
  void tapTab(const std::string& tab) {
    robot.tap(Id::GuildMenu, "btn_" + tab);
    robot.server.settle();
    robot.wait(100);
  }
  bool isEnabled(const Target& target) { return robot.control(target).IsEnable(); }
  bool offers(const std::string& id) { return isEnabled({Id::GuildMenu, id}); }

  // Settles first, so that a request still under way is in the log. Reading the log empties it, so
  // a second call sees just what came after the first.
  bool hasAsked(const std::string& request) {
    robot.server.settle();
    return robot.server.log().find(request) != std::string::npos;
  }

  OnlineRobot robot;
  // Both hands are built on the robot, so they have to be declared after it.
  ListHand members{robot, {Id::GuildMenu, "list_member_list"}}, managed{robot, {Id::GuildMenu, "list_member_manage"}};
};

TEST_F(GuildMenu, EachRankHasItsOwnRights) {
  // Managing is shared by managers and the master, writing is the master's alone, and the master
  // is the one who may not leave. The master stands last because the checks after the loop need
  // Ann in that rank.
  const struct {
    int rank;
    bool manages, writes, leaves;
  } cases[] = {
      {Rank::Regular, false, false, true}, {Rank::Manager, true, false, true}, {Rank::Master, true, true, false}};
  for (const auto& [rank, manages, writes, leaves] : cases) {
    SCOPED_TRACE(rank);
    give("ann", rank);
    open();
    EXPECT_EQ(robot.sees(Id::GuildMenu, "btn_manage"), manages);
    EXPECT_EQ(offers("btn_write_msg_main"), writes);
    EXPECT_EQ(offers("btn_drop_out_main"), leaves);
    if (manages) {
      tapTab("manage");
      // A manager sees the same rows as the master but cannot send anyone away.
      EXPECT_EQ(isEnabled(managed.row("Osric", "btn_kick")), rank == Rank::Master);
      // Not even the master can change the rank in her own row.
      EXPECT_FALSE(isEnabled(managed.row("ann", "btn_permission")));
    }
    close(Id::GuildMenu);
  }

  open();
  robot.picture("about");
  EXPECT_EQ(robot.text(Id::GuildMenu, "label_guild_created_date_main"), "2023/11/14");
  EXPECT_EQ(robot.text(Id::GuildMenu, "label_guild_member_count_main"), "5/30");
  tapTab("manage");
  robot.picture("managing");
  // The rank falls while the manage tab is open. The new list has to take away that tab and lead
  // back to the main page, where the button for leaving is.
  give("ann", Rank::Regular);
  qd_GuildManager::SendGuildMemberList();
  robot.server.settle();
  robot.step();
  EXPECT_FALSE(robot.sees(Id::GuildMenu, "btn_manage"));
  EXPECT_TRUE(robot.sees(Id::GuildMenu, "btn_drop_out_main")) << "a demotion ends the managing";
}

TEST_F(GuildMenu, OnlyWhatTheMasterWritesBecomesTheMessage) {
  // Opens the field, puts the text in, presses the given button and tells whether a request
  // reached the server. An empty text leaves the field as it was opened.
  const auto write = [&](const std::string& text, const std::string& button) {
    robot.tap(Id::GuildMenu, "btn_write_msg_main");
    // The field opens with the real message and not with the hint, which would otherwise be sent
    // as if the master had written it.
    EXPECT_EQ(kv_CaretManager::Field().text(), guild().GuildMsg());
    if (!text.empty()) kv_CaretManager::setCaretText(text);
    robot.step();
    // Empties the log, so that hasAsked() does not find the request of an earlier call.
    robot.server.log();
    robot.tap(Id::GuildMenu, button);
    return hasAsked("GUILD_SET_MESSAGE_REQ");
  };
  const auto shown = [&] { return robot.text(Id::GuildMenu, "input_guild_msg_main"); };
  stored().m_strMessage.clear();
  open();
  EXPECT_EQ(shown(), "Write something to your guild here.");
  EXPECT_FALSE(write("", "btn_confirm_msg_main")) << "the hint is no message";
  EXPECT_FALSE(write("Bring lamps.", "btn_cancel_msg_main"));
  EXPECT_EQ(shown(), "Write something to your guild here.");
  // The colour marks and the line break have to reach the server unchanged.
  EXPECT_TRUE(write("Bring {#1lamps#}.\nAnd oil.", "btn_confirm_msg_main"));
  EXPECT_EQ(stored().m_strMessage, "Bring {#1lamps#}.\nAnd oil.");
  robot.picture("message");
  // This text is turned down before a request goes out, and the field falls back to the stored
  // message.
  EXPECT_FALSE(write("a grobble", "btn_confirm_msg_main"));
  answerDialog(robot, "This cannot be used.");
  EXPECT_EQ(shown(), stored().m_strMessage);
  // Here the request does go out and the server refuses it. Unlike the text above, this one is
  // kept for the next attempt until the player cancels.
  robot.server.next<CPacket_GUILD_SET_MESSAGE_REQ>().refuse<CPacket_GUILD_SET_MESSAGE_RES>(-32065);
  EXPECT_TRUE(write("Bring oars.", "btn_confirm_msg_main"));
  answerDialog(robot, "There is no such member.", "OK");
  // A change of the player's status redraws what depends on it, and the kept text has to survive
  // that.
  kv_UserDB::UserStatusModel().changed();
  robot.wait(50);
  robot.tap(Id::GuildMenu, "btn_write_msg_main");
  EXPECT_EQ(kv_CaretManager::Field().text(), "Bring oars.") << "to be mended";
  robot.tap(Id::GuildMenu, "btn_cancel_msg_main");
  EXPECT_EQ(shown(), stored().m_strMessage);

  // A quick second tap on the same spot falls on the button that has taken this place. Writing
  // must still be possible afterwards.
  const kv_Point place = robot.press({Id::GuildMenu, "btn_write_msg_main"});
  robot.release();
  robot.wait(100);
  robot.tapAt(place);  // where another button stands by now
  robot.wait(500);
  robot.tap(Id::GuildMenu, "input_guild_msg_main");
  kv_CaretManager::setCaretText("Bring");
  // The notice is about another player, hence the UID that is not the player's own.
  robot.push(CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{kv_UserDB::UserStatusModel().UID() + 1, guild().GuildName()});
  robot.server.settle();
  EXPECT_TRUE(kv_CaretManager::IsEditing()) << "news of the members interrupt nobody";
  EXPECT_EQ(kv_CaretManager::Field().text(), "Bring");
  // Leaving the tab ends the writing and drops the unsent "Bring", so the stored message is back
  // on return.
  tapTab("list");
  EXPECT_FALSE(kv_CaretManager::IsEditing());
  tapTab("main");
  EXPECT_EQ(shown(), stored().m_strMessage);
}

TEST_F(GuildMenu, ANewMasterIsAskedForAMessage) {
  stored().m_strMessage.clear();
  give("ann", Rank::Regular);
  open();
  EXPECT_EQ(robot.text(Id::GuildMenu, "input_guild_msg_main"), "");
  // The menu stays open while the rank rises, so the hint has to come with the new list and not
  // just with the opening.
  give("ann", Rank::Master);
  qd_GuildManager::SendGuildMemberList();
  robot.server.settle();
  robot.step();
  EXPECT_EQ(robot.text(Id::GuildMenu, "input_guild_msg_main"), "Write something to your guild here.");
}

TEST_F(GuildMenu, WhoeverWasNewHasBeenSeenWhenTheListIsLeft) {
  open();
  // The guild has five members, and the player does not count as new to herself.
  EXPECT_EQ(robot.text(Id::GuildMenu, "label_noti"), "4");
  // A visit to the manage tab does not count as having seen the members: Osric still has his mark
  // in the list afterwards.
  tapTab("manage");
  tapTab("list");
  robot.picture("members");
  EXPECT_EQ(members.texts().size(), 5u);
  EXPECT_TRUE(robot.sees(members.row("Osric", "img_new")));
  EXPECT_TRUE(isEnabled(members.row("Osric", "btn_chat")));
  EXPECT_FALSE(isEnabled(members.reach("Piers", "btn_chat"))) << "absent";
  // The marks go when the list is left, not when it is opened, so that the player has time to
  // notice them.
  tapTab("main");
  EXPECT_FALSE(robot.sees(Id::GuildMenu, "group_noti"));
  tapTab("list");
  EXPECT_FALSE(robot.sees(members.row("Osric", "img_new")));
  robot.push(CPacket_GUILD_MEMBER_LIST_RES{.m_unmemberListRevision = 99,
                                           .m_GuildMembersVec = {{.m_GuildMemberId = 900, .m_wstrUserName = "Wren"}}});
  EXPECT_TRUE(robot.sees(members.reach("Wren", "img_new"))) << "who comes while the list is open";

  members.tap("ann", "btn_info");
  // Waits for the name and not just for the page, since the details have to come from the server
  // first.
  robot.until([&] { return robot.text(Id::UserInfo, "ID_pc_name") == "ann"; });
  close(Id::UserInfo);
  members.tap("Osric", "btn_info");
  robot.until([&] { return robot.text(Id::UserInfo, "ID_pc_name") == "Osric"; });
  close(Id::UserInfo);
  members.tap("Osric", "btn_chat");
  robot.until([&] { return robot.text(Id::ChattingInput, "talkwhisperuser_id") == "Osric"; });
}

TEST_F(GuildMenu, ClosesWhenAReloadSaysThatThePlayerIsNoMemberAnyMore) {
  open();
  robot.server->world().m_vecGuild.clear();
  // The client still believes in the guild until this answer comes, and the open menu then has to
  // close by itself.
  qd_GuildManager::SendGuildInfo();
  robot.until([&] { return !robot.isOpen(Id::GuildMenu); });
}

TEST_F(GuildMenu, SendsAwayWhomTheQuestionWasAbout) {
  open();
  tapTab("manage");
  managed.tap("Osric", "btn_kick");
  robot.until([&] { return robot.sees("Cancel"); });
  robot.wait(300);
  robot.picture("question");
  // With Aldous gone the rows shift under the open question. The answer must go to the member who
  // was asked about and not to whoever now stands in that row.
  robot.push(CPacket_GUILD_MEMBER_LIST_RES{
      .m_unmemberListRevision = 99, .m_LeaveMembersVec = {{storedMember("Aldous").m_unId}}});  // all tiles move up
  robot.tap(Target::inPopup("btn_2"));
  answerDialog(robot, "The member was sent away.", "OK");
  EXPECT_EQ(storedMember("Osric").m_nLevel, Rank::None);
  // Linnet is checked as the one who might have been hit in Osric's place.
  EXPECT_NE(storedMember("Linnet").m_nLevel, Rank::None);
  robot.until([&] { return !robot.sees("Osric"); });
  EXPECT_TRUE(robot.sees("Linnet"));
}

TEST_F(GuildMenu, RanksChangeAfterAQuestionAndTheMastersAfterATick) {
  // Opens the page for one member, picks a rank and confirms. It waits for the name, as the page
  // may still show the member of the last call, and confirming is locked until a rank has been
  // picked.
  const auto choose = [&](const std::string& name, const std::string& button) {
    managed.tap(name, "btn_permission");
    robot.until([&] { return robot.text(Id::GuildMemberLevelManage, "label_name") == name; });
    EXPECT_FALSE(isEnabled(Target(Id::GuildMemberLevelManage, "btn_confirm")));
    robot.tap(Id::GuildMemberLevelManage, button);
    robot.picture(button);
    robot.tap(Id::GuildMemberLevelManage, "btn_confirm");
  };
  open();
  tapTab("manage");
  choose("Osric", "btn_member_manager");
  answerDialog(robot, "Make this member a manager?", "OK");
  answerDialog(robot, "The rank was changed.", "OK");
  EXPECT_EQ(storedMember("Osric").m_nLevel, Rank::Manager);
  EXPECT_FALSE(robot.isOpen(Id::GuildMemberLevelManage));

  // The refusal leaves Osric a manager, and the client has to show the reason instead of the good
  // news.
  robot.server.next<CPacket_GUILD_SET_MEMBER_LEVEL_REQ>().refuse<CPacket_GUILD_SET_MEMBER_LEVEL_RES>(-32065);
  choose("Osric", "btn_member_normal");
  answerDialog(robot, "Make this member a regular one?", "OK");
  answerDialog(robot, "There is no such member.", "OK");

  managed.tap("Piers", "btn_permission");
  robot.until([&] { return robot.isOpen(Id::GuildMemberLevelManage); });
  // Piers leaves while the page about him is open, so the page has no member left to change and
  // must close.
  robot.push(CPacket_GUILD_MEMBER_LIST_RES{.m_unmemberListRevision = stored().m_unRevision,
                                           .m_LeaveMembersVec = {{storedMember("Piers").m_unId}}});
  robot.until([&] { return !robot.isOpen(Id::GuildMemberLevelManage); });

  // Handing over the guild leads to a page of its own with a box to tick, instead of the plain
  // question for the other ranks.
  choose("Linnet", "btn_member_master");
  robot.until([&] { return robot.isOpen(Id::GuildMasterHandover); });
  EXPECT_FALSE(isEnabled(Target(Id::GuildMasterHandover, "btn_confirm")));
  const kv_Point box = robot.press({Id::GuildMasterHandover, "btn_check"});
  robot.release(), robot.tapAt(box);  // a double tap ticks it, too
  robot.picture("handing over");
  // Otherwise the robot would wait for the answer before it taps again. With the answer 200 ms
  // late, the second tap falls while the request is still open.
  robot.rig().waitsForNetwork = false;  // the answer comes after a second tap
  robot.server.next<CPacket_GUILD_SET_MEMBER_LEVEL_REQ>().delay(200);
  const kv_Point button = robot.press({Id::GuildMasterHandover, "btn_confirm"});
  robot.release();
  robot.tapAt(button);  // while it fades out
  answerDialog(robot, "The guild has a new master.", "OK");
  robot.rig().waitsForNetwork = true;
  EXPECT_EQ(storedMember("Linnet").m_nLevel, Rank::Master);
  // Ann has lost her rank by the handover, which is also what allows her to leave in the next
  // step.
  robot.until([&] { return !robot.sees(Id::GuildMenu, "btn_manage"); });

  // The server swallows this first request, so the button is left waiting for an answer that does
  // not come.
  robot.server.next<CPacket_GUILD_LEAVE_REQ>().ignore();
  robot.tap(Id::GuildMenu, "btn_drop_out_main");
  answerDialog(robot, "Leave the guild?", "Leave");
  close(Id::GuildMenu);
  open();  // no answer has come, but it listens again
  robot.tap(Id::GuildMenu, "btn_drop_out_main");
  answerDialog(robot, "Leave the guild?", "Leave");
  robot.until([&] { return robot.sees("You have left the guild."); });
  EXPECT_FALSE(qd_GuildManager::IsJoinedGuild());
  EXPECT_TRUE(robot.sees("Lamplighters")) << "until the player has read it";
}

TEST(LeavingTheGuild, TheLateAnswerClosesNoOtherPage) {
  TownRobot robot;
  robot.signIn();
  Guild& guild = robot.server->world().m_vecGuild.front();
  // A master may not leave, so whoever is signed in has to be a regular member.
  for (GuildMember& member : guild.m_vecMember) member.m_nLevel = Rank::Regular;
  ++guild.m_unRevision;
  // The refusal comes before the 0, because after a successful answer the client is in no guild
  // and the menu could not be used again.
  for (const int code : {-29970, 0}) {
    robot.open(Id::GuildMenu);
    robot.server.next<CPacket_GUILD_LEAVE_REQ>().ignore();
    robot.tap(Id::GuildMenu, "btn_drop_out_main");
    answerDialog(robot, "Leave the guild?", "Leave");
    robot.open(Id::InventoryNew);
    // The request was ignored, so this is its late answer, and by now the inventory is open in
    // place of the menu.
    robot.server.push("veteran", CPacket_GUILD_LEAVE_RES{code});
    robot.until([&] { return robot.sees("OK"); });
    robot.picture("answered");
    robot.tap("OK");
    robot.wait(500);
    EXPECT_TRUE(robot.isOpen(Id::InventoryNew)) << code;
  }
}

}  // namespace
