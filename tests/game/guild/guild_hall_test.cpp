/*
 * Plays founding and disbanding a guild on their screens, against a test server that keeps a world
 * with guilds and members. The tests change that world directly and then make the client hear of
 * it, by a pushed message or a new request for the guild's data. What they check is mostly which
 * buttons are enabled, since these carry the rules: a name must have been found free, and a master
 * must be alone and have ticked the box.
 */
#include "game/guild/guild_hall.h"

#include "data/enums/screen_ids.h"
#include "game/guild/guild_manager.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

struct GuildHall : testing::Test {
  void endMembership() {
    // The world is changed before the notice goes out, so that whatever the client then asks is
    // answered by a server without the guild.
    robot.server->world().m_vecGuild.clear();
    robot.push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{kv_UserDB::UserStatusModel().UID(), true});
  }
  void open(UIFileCID screen) {
    kv_UIMgr::INST->ckey_active(screen);
    robot.server.settle();
    robot.wait(300);
  }
  void write(const std::string& name) {
    // The tap gives the field the caret, and the text is then set as a whole: writing "Owl" after
    // "Owls" replaces it.
    robot.tap(Id::GuildCreate, "input_guild_name");
    kv_CaretManager::setCaretText(name);
    robot.wait(200);
  }
  bool isEnabled(UIFileCID screen, const std::string& id) { return robot.control({screen, id}).IsEnable(); }
  bool mayFound() { return isEnabled(Id::GuildCreate, "btn_confirm"); }

  OnlineRobot robot;
};

TEST_F(GuildHall, OnlyANameThatIsFreeIsFounded) {
  open(Id::GuildCreate);
  robot.picture("member");
  EXPECT_EQ(robot.text(Id::GuildCreate, "input_guild_name"), "You are in a guild already.");
  EXPECT_FALSE(isEnabled(Id::GuildCreate, "btn_guild_name"));
  endMembership();
  EXPECT_EQ(robot.text(Id::GuildCreate, "input_guild_name"), "");
  // An answer that nobody on this screen has asked for must not be reported.
  robot.push(CPacket_GUILD_CHECK_NAME_RES{});
  EXPECT_FALSE(robot.sees("This name is free.")) << "whoever has asked had left the hall";

  // Holds for the next request only: the first check of "Owls" is refused, and the second, with
  // the same name, gets the server's own answer.
  robot.server.next<CPacket_GUILD_CHECK_NAME_REQ>().refuse<CPacket_GUILD_CHECK_NAME_RES>(-32061);
  write("Owls");
  robot.tap(Id::GuildCreate, "btn_guild_name");
  answerDialog(robot, "You are in a guild already.");
  EXPECT_FALSE(mayFound());
  robot.tap(Id::GuildCreate, "btn_guild_name");
  answerDialog(robot, "This name is free.");
  EXPECT_TRUE(mayFound());
  robot.picture("free");
  // A name other than the one checked takes the permission away.
  write("Owl");
  EXPECT_FALSE(mayFound());
  // The space is dropped, which gives "Owls" again, the name already found free. The dialog below
  // asks about "Owls" too.
  write("Ow ls");
  EXPECT_TRUE(mayFound()) << "without a new question";

  robot.tap(Id::GuildCreate, "btn_confirm");
  answerDialog(robot, "Owls\nFound a guild of this name?", "OK");
  robot.until([&] { return robot.isOpen(Id::GuildCreate_Complete); });
  // The page can't be closed until its closing label has appeared.
  EXPECT_FALSE(isEnabled(Id::GuildCreate_Complete, "btn_close"));
  robot.until([&] { return robot.sees(Id::GuildCreate_Complete, "label_complete"); });
  robot.wait(500);
  robot.picture("founded");
  robot.tap(Id::GuildCreate_Complete, "btn_close");
  robot.until([&] { return !robot.isOpen(Id::GuildCreate_Complete); });
  robot.server.settle();
  EXPECT_TRUE(qd_GuildManager::IsJoinedGuild());
  EXPECT_FALSE(mayFound());
}

TEST_F(GuildHall, AMasterDisbandsAloneAndAfterATick) {
  open(Id::GuildDestroy);
  EXPECT_FALSE(isEnabled(Id::GuildDestroy, "btn_check")) << "there are others";
  auto& members = robot.server->world().m_vecGuild.front().m_vecMember;
  // The others stay in the list, but at level None they no longer count. The client learns of it
  // only through the request that follows.
  for (GuildMember& member : members)
    if (member.m_strName != "ann") member.m_nLevel = GuildMemberLevelType::None;
  qd_GuildManager::SendGuildInfo();
  robot.server.settle();
  robot.tap(Id::GuildDestroy, "btn_check");
  EXPECT_TRUE(isEnabled(Id::GuildDestroy, "btn_confirm"));
  // The same data once more: even news without a change removes the tick, so the master has to
  // tick again.
  qd_GuildManager::SendGuildInfo();
  robot.server.settle();
  EXPECT_FALSE(isEnabled(Id::GuildDestroy, "btn_confirm")) << "news take the tick away";
  robot.tap(Id::GuildDestroy, "btn_check");
  robot.picture("ticked");
  robot.tap(Id::GuildDestroy, "btn_confirm");
  answerDialog(robot, "Lamplighters\nDisband this guild?", "OK");
  answerDialog(robot, "The guild was disbanded.", "OK");
  robot.server.settle();
  EXPECT_TRUE(robot.sees(Id::GuildDestroy, "label_cant"));
  robot.picture("disbanded");
}

}  // namespace
