/*
 * Two players in two clients make friends, found a guild, hand it over and disband it. The
 * neighbour's test prepares the accounts and starts the trainer's test as a second client; after
 * that they meet through news counters, guild data, chat lines and dialogs. Leadership passes from
 * the neighbour to the trainer, who sends the neighbour away and closes the guild. Whoever changes
 * a step on one side has to look at the wait for it on the other.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/guild/guild_manager.h"
#include "game/menu/hud_manager.h"
#include "platform/input/clipboard.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/second_client.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"

// Two strangers, the neighbour and the trainer, become friends and lead a guild, one after the other.

namespace {

using Id = UIFileCID;

// The name of an environment variable, not the code itself. The neighbour's test sets it and both
// tests read it.
constexpr const char* CODE = "NEIGHBOURS_FRIEND_CODE";

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

// Waits for the count and the list to agree on the number, so that a later step does not meet a
// guild that is half up to date.
void awaitMembers(Robot& robot, int count) {
  robot.until([=] { return guild().MemberCount() == count && int(guild().MemberList().size()) == count; },
              SecondClient::PATIENCE_MS);
}

// The counter must equal the number, not just reach it, so news that nobody expected lets the wait
// run out.
void awaitNews(Robot& robot, int hudItem, int count) {
  const auto news = [=] { return int(HudManager::INSTANCE().GetHUDItem(hudItem)->NotiCount()); };
  robot.until([=] { return news() == count; }, SecondClient::PATIENCE_MS);
  robot.wait(300);
}

void awaitText(Robot& robot, const std::string& text) {
  robot.until([&] { return robot.sees(text); }, SecondClient::PATIENCE_MS);
}

// The other client may have to act before a dialog comes, so this too has the long patience.
void answer(Robot& robot, const std::string& text, const std::string& button = "OK") {
  answerDialog(robot, text, button, SecondClient::PATIENCE_MS);
}

void say(Robot& robot, const std::string& line) {
  robot.type(line);
  robot.key(13);
  robot.until([&] { return robot.sees(line); });
}

// Leaves the input open for say(); endTalk() closes it again before other screens are used.
void openGuildTalk(CityRobot& robot) {
  robot.open(Id::ChattingMain);
  const Target tab(Id::ChattingMain, "btn_tab_guild");
  if (robot.control(tab).IsEnable()) robot.tap(tab);  // else it shows already
  robot.tap(Id::ChattingMain, "btn_chat_input");
  robot.wait(300);
}

void endTalk(Robot& robot) { robot.tap(Id::ChattingInput, "btn_close"); }

void openGuildMenu(CityRobot& robot, const std::string& tab) {
  robot.open(Id::GuildMenu);
  robot.tap(Id::GuildMenu, tab);
  robot.wait(300);
}

// Both the founding and the disbanding begin with this visit to the keeper of the hall.
void visitGuildHall(CityRobot& robot) { robot.visit(CityRobot::person("hugh"), Id::GuildCreate); }

ListHand friends(Robot& robot) { return {robot, {Id::FriendMain, "ID_list_friend"}}; }

// --- The trainer ---

void askTheNeighbour(CityRobot& robot) {
  robot.open(Id::FriendMain);
  robot.tap(Id::FriendMain, "ID_btn_add");
  robot.until([&] { return robot.sees("Find a friend"); });
  robot.tap(Target::inPopup("ID_input_0"));
  // The trainer has no other way to learn the code, so this test cannot run without the
  // neighbour's.
  robot.paste(std::getenv(CODE));
  robot.tap("Find");
  robot.until([&] { return robot.sees("neighbour"); });
  robot.picture("found by the code");
  robot.tap("Ask");
  answer(robot, "neighbour now knows that you would like to be friends.", "Close");
  // The one piece of news is the neighbour's consent. Both accounts begin without contacts, so the
  // count starts at 0.
  awaitNews(robot, HudItemId::FRIENDS, 1);
  friends(robot).reach("neighbour");
  robot.picture("friends");
  robot.tap(Id::FriendMain, "btn_close");
  // Closing the list clears its news, while the whisper is counted separately on the chat.
  awaitNews(robot, HudItemId::FRIENDS, 0);
  awaitNews(robot, HudItemId::CHAT, 1);
  robot.picture("a whisper has come");
}

void joinTheOwls(CityRobot& robot) {
  const Target invitation = CityRobot::hudItem(HudItemId::GUILD_INVITATION);
  // The neighbour sends the invitation after founding the guild and finding the trainer in the
  // upper town, so this wait spans all of that.
  robot.until([&] { return robot.sees(invitation); }, SecondClient::PATIENCE_MS);
  robot.wait(300);
  robot.picture("an invitation");
  robot.tapHud(HudItemId::GUILD_INVITATION);
  robot.until([&] { return robot.text(Id::GuildInviteNotify, "label_name") == "Owls"; });
  robot.wait(300);
  robot.picture("from the Owls");
  robot.tap("Join");
  answer(robot, "You have joined the guild.");
  awaitMembers(robot, 2);
  // Joining uses up the invitation, so its sign must be gone from the menu.
  EXPECT_FALSE(robot.sees(invitation));
}

void sendTheNeighbourAway(CityRobot& robot) {
  robot.open(Id::GuildMenu);
  // The text was written by the neighbour before the handover; seeing it shows that the guild's
  // data has arrived after the new login.
  robot.until([&] { return robot.text(Id::GuildMenu, "input_guild_msg_main") == "We meet at the well."; });
  robot.picture("the new master's menu");
  openGuildMenu(robot, "btn_manage");
  ListHand(robot, {Id::GuildMenu, "list_member_manage"}).tap("neighbour", "btn_kick");
  awaitText(robot, "neighbour\nSend this member away?");
  robot.tap(Target::inPopup("btn_2"));
  answer(robot, "The member was sent away.");
  // The neighbour must be gone before disbandTheOwls(), which expects the master to be alone.
  awaitMembers(robot, 1);
}

void disbandTheOwls(CityRobot& robot) {
  visitGuildHall(robot);
  robot.tapNavi(NaviNodeId::GUILD_DESTROY);
  robot.wait(500);  // the hall has asked for the guild's news, which take away a tick
  robot.tap(Id::GuildDestroy, "btn_check");
  robot.wait(300);
  robot.picture("alone");
  robot.tap(Id::GuildDestroy, "btn_confirm");
  answer(robot, "Owls\nDisband this guild?", "OK");
  answer(robot, "The guild was disbanded.", "OK");
  // With the guild gone, the same screen now says that there is nothing to disband.
  robot.until([&] { return robot.sees(Id::GuildDestroy, "label_cant"); });
  robot.picture("disbanded");
  EXPECT_FALSE(qd_GuildManager::IsJoinedGuild());
}

TEST(GuildJourney, DISABLED_OfTheTrainer) {
  CityRobot robot;
  SecondClient::join(robot);
  robot.signIn("trainer");
  askTheNeighbour(robot);
  robot.goToCity();
  // The neighbour looks for the trainer among the people here, so the invitation can come only
  // after this walk.
  robot.goToUpperTown();
  joinTheOwls(robot);
  openGuildTalk(robot);
  say(robot, "Good evening, Owl!");
  // The neighbour writes this after the handover, so it is the sign that the trainer may log out
  // and return as master.
  awaitText(robot, "The guild is yours.");
  robot.picture("talk among members");

  robot.end();
  robot.signIn("trainer");
  openGuildTalk(robot);
  // The neighbour waits for this line before closing the talk, and is sent away after it.
  say(robot, "Thank you!");
  endTalk(robot);
  sendTheNeighbourAway(robot);
  // The new login has left the trainer outside the city, so the way to the hall has to be walked
  // again.
  robot.goToCity();
  robot.goToUpperTown();
  disbandTheOwls(robot);
}

// --- The neighbour ---

void copyOwnCode(CityRobot& robot) {
  robot.open(Id::FriendMain);
  // The code comes with an answer from the server, and copying before that would copy an empty
  // label.
  robot.until([&] { return !robot.text(Id::FriendMain, "label_user_code").empty(); });
  robot.wait(300);
  robot.tap(Id::FriendMain, "btn_copy");
  answer(robot, "Your code was copied.");
  // Compares the clipboard with the code that a peer asked for at the start, so the screen shows
  // the same code as the server gives.
  EXPECT_EQ(platform::clipboardText(), std::getenv(CODE));
  robot.tap(Id::FriendMain, "btn_close");
}

// Accepts the request, looks at the trainer's profile and whispers, which gives the trainer the
// two pieces of news that askTheNeighbour() waits for.
void acceptTheTrainer(CityRobot& robot) {
  awaitNews(robot, HudItemId::FRIENDS, 1);
  robot.picture("somebody has asked");
  robot.open(Id::FriendMain);
  robot.tap(Id::FriendMain, "ID_tab_wish");
  robot.until([&] { return robot.sees("trainer"); });
  robot.wait(300);
  robot.picture("request");
  friends(robot).tap("trainer", "ID_btn_accept");
  robot.until([&] { return !robot.sees("trainer"); });

  robot.tap(Id::FriendMain, "ID_tab_list");
  robot.wait(300);
  friends(robot).tapInSelected("trainer", "event_4");
  robot.until([&] { return robot.text(Id::UserInfo, "ID_pc_name") == "trainer"; });
  robot.wait(300);
  robot.picture("profile");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::UserInfo); });
  friends(robot).tap("trainer", "ID_btn_chat");
  robot.until([&] { return robot.isOpen(Id::ChattingInput); });
  robot.wait(300);
  say(robot, "Meet me in the upper town!");
  robot.picture("whispered");
  // The input lies over the friends' list, so it is closed first.
  endTalk(robot);
  robot.tap(Id::FriendMain, "btn_close");
}

void foundTheOwls(CityRobot& robot) {
  visitGuildHall(robot);
  robot.picture("in the guild hall");
  robot.tap(Id::GuildCreate, "input_guild_name");
  // The blank is typed on purpose: "O wls" becomes "Owls", as the question before the founding
  // shows.
  robot.type("O wls");
  robot.wait(200);
  robot.tap(Id::GuildCreate, "btn_guild_name");
  answer(robot, "This name is free.");
  robot.picture("a free name");
  robot.tap(Id::GuildCreate, "btn_confirm");
  answer(robot, "Owls\nFound a guild of this name?", "OK");
  robot.until([&] { return robot.sees(Id::GuildCreate_Complete, "label_complete"); });
  robot.wait(500);
  robot.picture("founded");
  robot.tap(Id::GuildCreate_Complete, "btn_close");
  // The founder is the first member, so the count is 1 before anybody is invited.
  awaitMembers(robot, 1);
  robot.wait(300);
  robot.picture("a master has nothing to found");
  // Leaves the hall's menus, so that inviteTheTrainer() can tap a person in the town.
  robot.goToRoot();
}

void inviteTheTrainer(CityRobot& robot) {
  // The trainer may still be on the way, and the short wait after this gives the figure time to
  // settle before it is tapped.
  robot.awaitUser("trainer");
  robot.wait(500);
  robot.tapUser("trainer");
  robot.until([&] { return robot.text(Id::UserInfoMini, "ID_user_name") == "trainer"; });
  robot.wait(300);
  robot.picture("another player");
  robot.tap("Invite to the guild");
  robot.until([&] { return robot.isOpen(Id::GuildInviteConfirm); });
  robot.wait(300);
  robot.picture("the invitation");
  robot.tap(Id::GuildInviteConfirm, "btn_confirm");
  answer(robot, "The invitation was sent.");
  // The count reaches 2 once the trainer has joined, so this also waits for the answer to the
  // invitation.
  awaitMembers(robot, 2);
  // The figure in the town must carry the guild's name as well, not just the list of members.
  EXPECT_EQ(CityRobot::userCalled("trainer")->GuildName(), "Owls");
}

void seeWhoIsNew(CityRobot& robot) {
  robot.open(Id::GuildMenu);
  robot.wait(300);
  robot.picture("somebody is new");
  // The trainer is the one new member since the founding.
  EXPECT_EQ(robot.text(Id::GuildMenu, "label_noti"), "1");
  openGuildMenu(robot, "btn_list");
  robot.picture("members");
  robot.tap(Id::GuildMenu, "btn_main");
  // Having looked at the members takes the mark away when the main page is shown again.
  robot.until([&] { return !robot.sees(Id::GuildMenu, "group_noti"); });
}

void writeToTheOwls(CityRobot& robot) {
  robot.tap(Id::GuildMenu, "btn_write_msg_main");
  robot.type("We meet at the well.");
  robot.picture("a message");
  robot.tap(Id::GuildMenu, "btn_confirm_msg_main");
  // Waits for the guild's own data and not for the text on the screen, since the trainer will look
  // for this message after the new login.
  robot.until([] { return guild().GuildMsg() == "We meet at the well."; });
}

void handOverToTheTrainer(CityRobot& robot) {
  openGuildMenu(robot, "btn_manage");
  ListHand(robot, {Id::GuildMenu, "list_member_manage"}).tap("trainer", "btn_permission");
  // Choosing the rank of master leads on to a second screen, where the handover has to be ticked
  // and confirmed again.
  robot.tap(Id::GuildMemberLevelManage, "btn_member_master");
  robot.wait(300);
  robot.picture("a new rank");
  robot.tap(Id::GuildMemberLevelManage, "btn_confirm");
  robot.tap(Id::GuildMasterHandover, "btn_check");
  robot.wait(300);
  robot.picture("handing over");
  robot.tap(Id::GuildMasterHandover, "btn_confirm");
  answer(robot, "The guild has a new master.", "OK");
  // Managing is for the master, so the missing button shows that the neighbour's rank has really
  // changed.
  robot.until([&] { return !robot.sees(Id::GuildMenu, "btn_manage"); });
  robot.picture("a regular member");
  robot.goToRoot();
}

TEST(GuildJourney, TwoPlayersMakeFriendsAndLeadAGuild) {
  CityRobot robot;
  // Both accounts lose their contacts, so that the counters of news begin at 0 and a single
  // request or consent makes 1.
  robot.server.account("neighbour").m_Contacts = {};
  robot.server.add("trainer", "trainer").m_Contacts = {};
  const std::string code = Peer(robot.server, "neighbour")
                               .ask<CPacket_MY_FRIEND_CODE_INFO_RES>(CPacket_MY_FRIEND_CODE_INFO_REQ{})
                               .m_wstrFriendCode;
  // Has to be set before the second client is made, which reads the code from its environment.
  setenv(CODE, code.c_str(), 1);
  SecondClient trainer("GuildJourney.DISABLED_OfTheTrainer", robot);
  robot.signIn("neighbour");
  copyOwnCode(robot);
  acceptTheTrainer(robot);
  robot.goToCity();
  robot.goToUpperTown();
  foundTheOwls(robot);
  inviteTheTrainer(robot);
  robot.wait(300);
  robot.picture("the new member");

  openGuildTalk(robot);
  awaitText(robot, "Good evening, Owl!");
  endTalk(robot);
  seeWhoIsNew(robot);
  writeToTheOwls(robot);
  handOverToTheTrainer(robot);
  openGuildTalk(robot);
  // This is the trainer's cue to log out and in again, so it must come after the handover.
  say(robot, "The guild is yours.");
  awaitText(robot, "Thank you!");
  endTalk(robot);

  // The trainer sends the neighbour away after the thanks; the notice comes without any tap on
  // this side.
  awaitText(robot, "You were sent away from the guild.");
  robot.wait(300);
  robot.picture("sent away");
  robot.tap("OK");
  EXPECT_FALSE(qd_GuildManager::IsJoinedGuild());
  robot.wait(300);
  robot.walkTowards({600, 500});  // who stands before the keeper of the hall gets his visitors' taps
  // The trainer still has to disband the guild, so this client waits for that test to end before
  // it ends itself.
  trainer.awaitEnd();
}

}  // namespace
