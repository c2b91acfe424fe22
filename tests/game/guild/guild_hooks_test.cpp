#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_receivers.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "support/stages/hook_stage.h"

namespace {

using Id = UIFileCID;

// Stands in for all of them.
struct GuildScreen final : HearingScreen,
                           GuildCreateReceiver,
                           GuildDestroyReceiver,
                           GuildMenuReceiver,
                           GuildRankReceiver,
                           GuildCandidateReceiver,
                           GuildInviteReceiver,
                           GuildInvitationReceiver {
  // A note enters heard as the screen's number and the word, such as "183:send " for GuildCreate.
  // The hooks for requests all note the same word, while those for answers have one each, so a
  // mixed-up route shows.
  void OnSendCheckName(const CPacket_GUILD_CHECK_NAME_REQ&) override { note("send"); }
  void OnRecvCheckName(const CPacket_GUILD_CHECK_NAME_RES&) override { note("name"); }
  void OnSendCreate(const CPacket_GUILD_MAKE_REQ&) override { note("send"); }
  void OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer) override {
    // On success it notes the name that the model holds at that moment. This proves the order: if
    // the screen heard before the model, the new name would be missing.
    note(answer.m_sErrorCode == 0 ? kv_UserDB::GuildModel().GuildName() : "create");
  }
  void OnSendDestroy(const CPacket_GUILD_BREAK_REQ&) override { note("send"); }
  void OnRecvDestroy(const CPacket_GUILD_BREAK_RES&) override { note("destroy"); }
  void OnSendGuildMessage(const CPacket_GUILD_SET_MESSAGE_REQ&) override { note("send"); }
  void OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES&) override { note("message"); }
  void OnSendDropOut(const CPacket_GUILD_LEAVE_REQ&) override { note("send"); }
  void OnRecvDropOut(const CPacket_GUILD_LEAVE_RES&) override { note("leave"); }
  void OnSendKick(const CPacket_GUILD_KICK_GUILD_MEMBER_REQ&) override { note("send"); }
  void OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES&) override { note("kick"); }
  // Notes nothing, so this call can't disturb the texts that the tests expect.
  void OnUpdateNewMemberNoti() override {}
  void OnSendSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_REQ&) override { note("send"); }
  void OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES&) override { note("rank"); }
  void OnSendCheckInvite(const CPacket_GUILD_CHECK_INVITE_REQ&) override { note("send"); }
  void OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES&) override { note("candidate"); }
  void OnSendInvite(const CPacket_GUILD_INVITE_REQ&) override { note("send"); }
  void OnRecvInvite(const CPacket_GUILD_INVITE_RES&) override { note("invite"); }
  void OnSendInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_REQ&) override { note("send"); }
  void OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES&) override { note("invitation"); }
};

constexpr ScreenDef standIn(UIFileCID id) { return {id, "None", UILayerGroup::NORMAL, makeScreen<GuildScreen>}; }
// One class serves under all these ids, so only the number in the note tells which screen was
// called.
constexpr ScreenDef SCREENS[] = {standIn(Id::GuildCreate),       standIn(Id::GuildDestroy),
                                 standIn(Id::GuildMenu),         standIn(Id::UserInfoMini),
                                 standIn(Id::GuildInvite),       standIn(Id::GuildInviteConfirm),
                                 standIn(Id::GuildInviteNotify), standIn(Id::GuildMemberLevelManage)};

struct GuildHooks : HookStage {
  // Reading the log empties it, so the requests made while the stage was set up don't count in the
  // first asked().
  GuildHooks() : HookStage({.screens = SCREENS}) { robot.server.log(); }

  // Sends a refused request three times: with no screen, with the screen open, and with it closed
  // but still awake. In the first case the error must be shown in general; in the others the
  // screen hears both request and answer, and no general error may follow.
  template <class Request, class Answer>
  void check(UIFileCID screen, const std::string& name) {
    SCOPED_TRACE(name);
    const std::string id = std::to_string(int(screen));
    const auto ask = [&] {
      // Set up anew on each call, as a refusal serves one request. The word template is needed
      // because the type of next<Request>() depends on a template parameter.
      robot.server.next<Request>().template refuse<Answer>(-29970);
      kv_NetworkUtil::PhysicalSocket().Send(Request{});
      robot.server.settle();
      // Hands over the notes and empties them, so that each call reports only its own.
      return std::exchange(heard, {});
    };
    EXPECT_EQ(ask(), "");
    EXPECT_TRUE(confirmsError()) << "nobody else shows it";
    open(screen);
    EXPECT_EQ(ask(), id + ":send " + id + ":" + name + " ");
    close(screen);
    EXPECT_EQ(ask(), id + ":send " + id + ":" + name + " ") << "closed, but awake";
    EXPECT_FALSE(confirmsError());
    // A closed screen would go on hearing. Without this, the next check of the same screen, such
    // as "create" after "name", would fail its first step, which expects that nobody hears.
    kv_UIMgr::INST->ckey_force_sleep(screen);
  }

  // What the client has asked since the last call.
  std::string asked() {
    // Lets requests that are still under way reach the log first.
    robot.server.settle();
    std::string requests;
    std::istringstream log(robot.server.log());
    // The log also holds other names; only those ending in _REQ were asked by the client.
    for (std::string name; log >> name;)
      if (name.ends_with("_REQ")) requests += name + " ";
    return requests;
  }

  kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }
  std::uint32_t ownUid() { return kv_UserDB::UserStatusModel().UID(); }
  // Fills the model directly, as if the server had answered, so that joining sends no request of
  // its own.
  void join(const std::string& name) {
    guild().OnRecvInfo({.m_wstrGuildName = name, .m_sMemberCount = 2, .m_sMaxMemberCount = 20});
    guild().OnRecvMemberList({.m_GuildMembersVec = {{.m_GuildMemberId = 7, .m_wstrUserName = "ann"}}});
  }
};

TEST_F(GuildHooks, AnAnswerGoesToItsScreenOpenOrNotAndElseItsRefusalIsShown) {
  check<CPacket_GUILD_CHECK_NAME_REQ, CPacket_GUILD_CHECK_NAME_RES>(Id::GuildCreate, "name");
  check<CPacket_GUILD_MAKE_REQ, CPacket_GUILD_MAKE_RES>(Id::GuildCreate, "create");
  check<CPacket_GUILD_BREAK_REQ, CPacket_GUILD_BREAK_RES>(Id::GuildDestroy, "destroy");
  check<CPacket_GUILD_SET_MESSAGE_REQ, CPacket_GUILD_SET_MESSAGE_RES>(Id::GuildMenu, "message");
  check<CPacket_GUILD_LEAVE_REQ, CPacket_GUILD_LEAVE_RES>(Id::GuildMenu, "leave");
  check<CPacket_GUILD_KICK_GUILD_MEMBER_REQ, CPacket_GUILD_KICK_GUILD_MEMBER_RES>(Id::GuildMenu, "kick");
  check<CPacket_GUILD_SET_MEMBER_LEVEL_REQ, CPacket_GUILD_SET_MEMBER_LEVEL_RES>(Id::GuildMemberLevelManage, "rank");
  check<CPacket_GUILD_INVITE_REQ, CPacket_GUILD_INVITE_RES>(Id::GuildInviteConfirm, "invite");
  check<CPacket_GUILD_INVITE_RESPONSE_REQ, CPacket_GUILD_INVITE_RESPONSE_RES>(Id::GuildInviteNotify, "invitation");
}

TEST_F(GuildHooks, TheModelHearsOfANewGuildFirstAndAClosedHallAsksForNothing) {
  open(Id::GuildCreate);
  // Drops what opening the hall has asked for.
  asked();
  robot.push(CPacket_GUILD_MAKE_RES{0, "Herons"});
  EXPECT_EQ(heard, "183:Herons ");
  EXPECT_EQ(asked(), "") << "the hall will";
  close(Id::GuildCreate);
  // With the hall closed, nobody else fetches the data of the new guild, so the client has to ask
  // itself.
  robot.push(CPacket_GUILD_MAKE_RES{0, "Herons"});
  // Fifteen characters are "GUILD_INFO_REQ" and its space. Only the first request is fixed here,
  // not what may follow.
  EXPECT_EQ(asked().substr(0, 15), "GUILD_INFO_REQ ");
}

TEST_F(GuildHooks, ACandidateGoesToWhicheverScreenHasAsked) {
  const auto ask = [&](UIFileCID screen) {
    open(screen);
    // The server stays silent, so that the answer can be pushed by hand after the screen has
    // closed.
    robot.server.next<CPacket_GUILD_CHECK_INVITE_REQ>().ignore();
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_CHECK_INVITE_REQ{"Hazel"});
    close(screen);
    robot.push(CPacket_GUILD_CHECK_INVITE_RES{});
    return std::exchange(heard, {});
  };
  EXPECT_EQ(ask(Id::GuildInvite), "189:send 189:candidate ");
  // GuildInvite heard its answer while closed, yet now only the second screen may hear: the answer
  // follows the request and isn't given to both.
  EXPECT_EQ(ask(Id::UserInfoMini), "102:send 102:candidate ");
}

TEST_F(GuildHooks, WhoeverComesOrGoesHasTheCountsAndTheListAskedFor) {
  const std::string both = "GUILD_INFO_REQ GUILD_MEMBER_LIST_REQ ";
  // Leaves the request for the list unanswered; it still appears in the log.
  const auto expectMemberList = [&] { robot.server.next<CPacket_GUILD_MEMBER_LIST_REQ>().ignore(); };

  kv_NetworkUtil::SwitchVirtualServer();  // also out of a single-player mission
  join("Herons");
  // Also empties the log, so that the next call shows only what the notice caused.
  EXPECT_EQ(asked(), "");
  expectMemberList();
  robot.push(CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{ownUid() + 1, "Herons"});
  EXPECT_EQ(asked(), both);
  join("Herons");
  // Somebody joined another guild, which doesn't change the own one, so nothing is asked.
  robot.push(CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{ownUid() + 1, "Otters"});
  EXPECT_EQ(asked(), "");
  expectMemberList();
  robot.push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{ownUid() + 1});
  EXPECT_EQ(asked(), both);
  join("Herons");
  expectMemberList();
  robot.push(CPacket_GUILD_KICK_GUILD_MEMBER_RES{0, 8});
  EXPECT_EQ(asked(), both);

  // Without a guild of one's own, the same notice that caused two requests above must cause none.
  guild().ClearAll();
  robot.push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{ownUid() + 1});
  EXPECT_EQ(asked(), "") << "about somebody else's guild";
}

TEST_F(GuildHooks, OnlyTheNoticeOfTheOwnExpulsionEndsTheMembershipAndClosesTheMenu) {
  join("Herons");
  open(Id::GuildMenu);
  robot.server.next<CPacket_GUILD_MEMBER_LIST_REQ>().ignore();
  // The flag alone isn't enough: with another member's uid, the menu stays open and no notice is
  // kept.
  robot.push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{ownUid() + 1, true});
  EXPECT_EQ(guild().LeaveNotify(), nullptr);
  EXPECT_TRUE(robot.isOpen(Id::GuildMenu));

  join("Herons");
  // Now the uid is the player's own. The guild is cleared from the model at once, while the notice
  // waits there until tellExpulsion() shows it.
  robot.push(CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY{ownUid(), true});
  EXPECT_EQ(guild().GuildName(), "");
  EXPECT_NE(guild().LeaveNotify(), nullptr) << "until a town has told the player";
  robot.until([&] { return !robot.isOpen(Id::GuildMenu); });
  qd_GuildManager::tellExpulsion();
  robot.until([&] { return robot.sees("You were sent away from the guild."); });
  // Called while the notice is still open. It must not add a second one, as the single OK below
  // has to clear it.
  qd_GuildManager::tellExpulsion();
  robot.tap("OK");
  robot.until([&] { return !robot.sees("You were sent away from the guild."); });
}

TEST_F(GuildHooks, TheMembersTalkOnTheirOwnChannel) {
  using Chat = Chatting_Mgr;
  // Counted beforehand, to show at the end that no guild line slipped into the common channel.
  const std::size_t common = Chat::INST().GetListUserIdMsg(Chat::E_CHAT_TYPE_COMMON).size();
  robot.push(CPacket_GUILD_CHAT_RES{0, "ann", "hello"});
  robot.push(CPacket_GUILD_CHAT_NOTIFY{"Hazel", "a grobble"});
  // The refused message must bring up the error and leave no line in the channel.
  robot.push(CPacket_GUILD_CHAT_RES{-29970, "ann", "lost"});
  EXPECT_TRUE(confirmsError());
  std::string lines;
  for (const auto& line : Chat::INST().GetListUserIdMsg(Chat::E_CHAT_TYPE_GUILD)) lines += line->strChatMessage + "|";
  // Own and foreign lines carry different marks, and the filter has turned "grobble" into "gr***".
  // "lost" is missing because it was refused.
  EXPECT_EQ(lines, "{#2hello#}|{#5a  [ gr*** ] #}|");
  EXPECT_EQ(Chat::INST().GetListUserIdMsg(Chat::E_CHAT_TYPE_COMMON).size(), common);
}

}  // namespace
