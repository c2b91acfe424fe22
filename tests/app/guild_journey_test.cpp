#include "game/battle/players/metropolis/metro_user.h"
#include "game/guild/guild_manager.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "support/city_robot.h"
#include "support/second_client.h"

namespace {

using Id = UIFileCID;

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

void awaitMembers(Robot& robot, int count) {
  robot.until([=] { return guild().MemberCount() == count && int(guild().MemberList().size()) == count; },
              SecondClient::PATIENCE_MS);
}

void answer(Robot& robot, const std::string& text, const std::string& button = "OK") {
  robot.until([&] { return robot.sees(text); });
  robot.tap(button);
  robot.until([&] { return !robot.sees(text); });
}

void openGuildTalk(CityRobot& robot) {
  robot.open(Id::ChattingMain);
  robot.tap(Id::ChattingMain, "btn_tab_guild");
}

void say(Robot& robot, const std::string& line) {
  robot.tap(Id::ChattingMain, "btn_chat_input");
  robot.wait(300);
  robot.type(line);
  robot.key(13);
  robot.until([&] { return robot.sees(line); });
}

void awaitLine(Robot& robot, const std::string& line) {
  robot.until([&] { return robot.sees(line); }, SecondClient::PATIENCE_MS);
}

// --- The one who is invited ---

TEST(GuildCandidate, DISABLED_JoinsTalksAndLeaves) {
  CityRobot robot;
  SecondClient::join(robot);
  robot.signIn("trainer");
  robot.goToCity();
  robot.goToUpperTown();
  const Target invitation = CityRobot::hudItem(HudItemId::GUILD_INVITATION);
  robot.until([&] { return robot.sees(invitation); }, SecondClient::PATIENCE_MS);
  robot.picture("an invitation");
  robot.tapHud(HudItemId::GUILD_INVITATION);
  robot.until([&] { return robot.text(Id::GuildInviteNotify, "label_name") == "Owls"; });
  robot.wait(300);
  robot.picture("from the Owls");
  robot.tap("Join");
  answer(robot, "You have joined the guild.");
  awaitMembers(robot, 2);
  EXPECT_FALSE(robot.sees(invitation));

  openGuildTalk(robot);
  say(robot, "Good evening, Owl!");
  awaitLine(robot, "Good evening to you!");
  robot.picture("talk among members");
  robot.tap(Id::ChattingInput, "btn_close");
  robot.open(Id::GuildMenu);
  robot.wait(300);
  robot.picture("a member's menu");
  robot.tap("Leave the guild");
  robot.wait(300);
  robot.picture("leaving");
  robot.tap("Leave");
  robot.until([] { return !qd_GuildManager::IsJoinedGuild(); });
}

// --- The founder ---

void visitGuildHall(CityRobot& robot) { robot.visit(CityRobot::person("hugh"), Id::GuildCreate); }

void foundOwls(CityRobot& robot) {
  visitGuildHall(robot);
  robot.picture("in the guild hall");
  robot.tap(Id::GuildCreate, "input_guild_name");
  robot.type("O wls");
  robot.wait(200);
  robot.tap(Id::GuildCreate, "btn_guild_name");
  answer(robot, "This name is free.");
  robot.picture("a free name");
  robot.tap(Id::GuildCreate, "btn_confirm");
  answer(robot, "Owls\nFound a guild of this name?", "Yes");
  robot.until([&] { return robot.sees(Id::GuildCreate_Complete, "label_complete"); });
  robot.wait(500);
  robot.picture("founded");
  robot.tap(Id::GuildCreate_Complete, "btn_close");
  awaitMembers(robot, 1);
  robot.picture("a master has nothing to found");
  robot.goToRoot();
}

void invite(CityRobot& robot, const std::string& player) {
  robot.awaitUser(player);
  robot.wait(500);
  robot.tapUser(player);
  robot.until([&] { return robot.text(Id::UserInfoMini, "ID_user_name") == player; });
  robot.wait(300);
  robot.picture("another player");
  robot.tap("Invite to the guild");
  robot.until([&] { return robot.isOpen(Id::GuildInviteConfirm); });
  robot.wait(300);
  robot.picture("the invitation");
  robot.tap(Id::GuildInviteConfirm, "btn_confirm");
  answer(robot, "The invitation was sent.");
}

TEST(GuildJourney, AGuildIsFoundedJoinedAndDisbanded) {
  CityRobot robot;
  robot.server.add("trainer", "trainer");
  robot.signIn("neighbour");
  robot.goToCity();
  robot.goToUpperTown();
  SecondClient candidate("GuildCandidate.DISABLED_JoinsTalksAndLeaves", robot);
  foundOwls(robot);
  invite(robot, "trainer");
  awaitMembers(robot, 2);
  EXPECT_EQ(CityRobot::userCalled("trainer")->GuildName(), "Owls");
  robot.wait(300);
  robot.picture("the new member");

  openGuildTalk(robot);
  awaitLine(robot, "Good evening, Owl!");
  say(robot, "Good evening to you!");
  robot.tap(Id::ChattingInput, "btn_close");

  visitGuildHall(robot);
  robot.tapNavi(NaviNodeId::GUILD_DESTROY);
  robot.until([&] { return robot.control({Id::GuildDestroy, "btn_check"}).IsEnable(); }, SecondClient::PATIENCE_MS);
  candidate.awaitEnd();
  robot.tap(Id::GuildDestroy, "btn_check");
  robot.wait(300);
  robot.picture("alone again");
  robot.tap(Id::GuildDestroy, "btn_confirm");
  answer(robot, "Owls\nDisband this guild?", "Yes");
  answer(robot, "The guild was disbanded.", "Yes");
  robot.until([&] { return robot.sees(Id::GuildDestroy, "label_cant"); });
  robot.picture("disbanded");
  EXPECT_FALSE(qd_GuildManager::IsJoinedGuild());
}

}  // namespace
