#include "game/friends/friend_hooks.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/chat/chat_hooks.h"
#include "game/friends/friend_code_helper.h"
#include "game/friends/friend_helper.h"
#include "game/friends/friend_receivers.h"
#include "game/friends/profile_screen.h"
#include "game/menu/hud_manager.h"
#include "objects/client_state.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/stages/answer_stage.h"
#include "support/wire.h"

namespace {

using Status = FriendStatusType;
using Id = UIFileCID;

// Notes the length of the code and not its text, so "AAAABBBBCCCC" arrives in the tests as
// "code(12) ".
struct FriendScreen final : kv_CoreLayerUI, FriendCodeReceiver {
  void SetMyFriendCode(const std::string& code) override { AnswerStage::note("code", code.size()); }
  void SetFriendCount(int count) override { AnswerStage::note("count", count); }
};

struct ResultsPage final : kv_CoreLayerUI, ProfileReceiver {
  // Claims an answer only while the name matches. Once awaited is cleared, an answer about Wren is
  // no longer for this page.
  bool awaits(const std::string& userName) const override { return userName == awaited; }
  void RecvOtherUserInfoResponse(const CPacket_OTHER_USER_INFO_RES& answer) override {
    AnswerStage::note("shows", answer.m_sErrorCode);
  }
  std::string awaited;
};

constexpr ScreenDef SCREENS[] = {{Id::FriendMain, "None", UILayerGroup::TOP, makeScreen<FriendScreen>},
                                 {Id::RewardResult_Friend_Single, "None", UILayerGroup::TOP, makeScreen<ResultsPage>}};

CFriendData known(std::string name, int status) {
  return {.m_usFriendStatus = std::uint32_t(status), .m_wstrUserName = std::move(name), .m_PCCID = 1};
}

COtherUserData player(std::string name) {
  return {
      .m_nClass = ClassCID(ClassCID::names().value("witch")), .m_sGender = 2, .m_wstrOtherUserName = std::move(name)};
}

struct Friends : AnswerStage {
  Friends() : AnswerStage(SCREENS) { kv_RenewClientStates(), HudManager::INSTANCE(); }

  static int news() { return int(HudManager::INSTANCE().GetHUDItem(HudItemId::FRIENDS)->NotiCount()); }
  static std::string statuses() {
    std::string all;
    kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& user) {
      // Writes name, status number and a blank for each friend, in the model's own order, so one
      // comparison covers who is there, their status and their order.
      all += user.m_wstrUserName + std::to_string(user.m_usFriendStatus) + " ";
      return true;
    });
    return all;
  }
  // Goes back only if the text was there. Otherwise the step back would close something that the
  // caller did not mean.
  bool confirms(const std::string& text) {
    robot.wait(500);
    if (!robot.sees(text)) return false;
    robot.back();
    robot.wait(500);
    return true;
  }
  std::string profile() {
    robot.wait(500);
    const auto* const popup = kv_OpenScreen<UserInfo_UI>(Id::UserInfo);
    // No open profile gives an empty name, which is how the tests check that it is closed.
    return popup ? popup->shownUser() : "";
  }
  // As if the player had asked, and the answer has come.
  void look(const std::string& name, bool isGuild = false, int code = 0) {
    // The request has to go first: a failed answer carries no name, yet the popup must tell who
    // was not found.
    send(CPacket_OTHER_USER_INFO_REQ{name, isGuild});
    answer(CPacket_OTHER_USER_INFO_RES{code, false, code == 0 ? player(name) : COtherUserData{}});
  }
};

TEST_F(Friends, TheHudCountsWhatIsNewInTheList) {
  answer(CPacket_FRIEND_INFO_RES{
      .m_FreindListVec = {known("Ivy", Status::Receive_Request_New), known("Moss", Status::Accept_Request_New),
                          known("Wren", Status::Receive_Request_New), known("Hazel", Status::Accept_Request)}});
  // Ivy, Moss and Wren have one of the two new statuses and count; Hazel is an old friend and does
  // not.
  EXPECT_EQ(news(), 3);
  answer(CPacket_FRIEND_CONTACT_CONFIRM_RES{0, false, "Wren"});
  EXPECT_EQ(news(), 2);
  // Accepting takes Ivy from a new request to a new friend, status 4, so Ivy still counts until
  // the notice. Removing Moss below therefore leaves 1 and not 0.
  answer(CPacket_FRIEND_CONTACT_CONFIRM_RES{0, true, "Ivy"});
  EXPECT_EQ(statuses(), "Ivy4 Moss4 Hazel5 ");
  answer(CPacket_FRIEND_REMOVE_RES{0, "Moss"});
  EXPECT_EQ(news(), 1);

  const std::string before = statuses();
  // A refused list stays silent, while the three refusals after it open a popup. None of the four
  // may touch the list.
  answer(CPacket_FRIEND_INFO_RES{REFUSED});
  EXPECT_FALSE(confirmRefusal());
  answer(CPacket_FRIEND_NOTICE_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  answer(CPacket_FRIEND_REMOVE_RES{REFUSED, "Ivy"});
  EXPECT_TRUE(confirmRefusal());
  answer(CPacket_FRIEND_CONTACT_CONFIRM_RES{REFUSED, false, "Ivy"});
  EXPECT_TRUE(confirmRefusal());
  EXPECT_EQ(statuses(), before);

  // The accepted notice turns Ivy's 4 into 5, the status Hazel has had from the start, and so
  // empties the counter.
  answer(CPacket_FRIEND_NOTICE_RES{});
  EXPECT_EQ(statuses(), "Ivy5 Hazel5 ");
  EXPECT_EQ(news(), 0);
}

TEST_F(Friends, AnAnswerAboutSomebodyOpensTheirProfileUnlessOthersHaveAsked) {
  look("Ivy");
  EXPECT_EQ(profile(), "Ivy");
  // Removing somebody else leaves the open profile alone; only the removal of the person shown
  // closes it.
  answer(CPacket_FRIEND_REMOVE_RES{0, "Moss"});
  EXPECT_EQ(profile(), "Ivy");
  answer(CPacket_FRIEND_REMOVE_RES{0, "Ivy"});
  EXPECT_EQ(profile(), "") << "they are no friends any more";

  // The braces look like a format placeholder, and the name must still appear exactly as it was
  // given.
  look("Nob{0}dy", false, -27198);
  EXPECT_TRUE(confirms("Nobody was found for Nob{0}dy."));
  EXPECT_EQ(profile(), "");

  kv_GuildModel& guild = kv_UserDB::GuildModel();
  guild.OnRecvMemberList({.m_GuildMembersVec = {{.m_GuildMemberId = 3, .m_wstrUserName = "Moss"}}});
  look("Moss", true);
  // The member list came without a gender, so the 2 can only have been taken over from the
  // profile's answer.
  EXPECT_EQ(guild.MemberList().at(3).m_sGender, 2);
  EXPECT_EQ(profile(), "Moss");

  kv_UIMgr::INST->ckey_deActive(Id::UserInfo);
  // An open chat input alone does not make the answer a whisper's: the profile must still open.
  kv_UIMgr::INST->ckey_active(Id::ChattingInput);
  robot.wait(500);
  look("Hazel");
  EXPECT_EQ(profile(), "Hazel") << "not the writer has asked";
  kv_UIMgr::INST->ckey_deActive(Id::UserInfo);
  const Wire gameServer;
  SOCKET_CHAT::askWhetherExists("Hazel");
  answer(CPacket_OTHER_USER_INFO_RES{0, false, player("Hazel")});
  EXPECT_EQ(profile(), "") << "the whisper only asks whether there is such a player";
  SOCKET_CHAT::askWhetherExists("Nobody");
  answer(CPacket_OTHER_USER_INFO_RES{-27198});
  EXPECT_FALSE(robot.sees("Nobody was found for Nobody."));

  auto& page = *kv_WakeScreen<ResultsPage>(Id::RewardResult_Friend_Single);
  page.awaited = "Wren";
  send(CPacket_OTHER_USER_INFO_REQ{"Wren"});
  EXPECT_EQ(answer(CPacket_OTHER_USER_INFO_RES{0, false, player("Wren")}), "shows(0) ");
  send(CPacket_OTHER_USER_INFO_REQ{"Wren"});
  // The page stops waiting between request and answer. The answer then reaches neither the page
  // nor the profile.
  page.awaited.clear();
  EXPECT_EQ(answer(CPacket_OTHER_USER_INFO_RES{0, false, player("Wren")}), "");
  EXPECT_EQ(profile(), "") << "the page has been left meanwhile";
}

TEST_F(Friends, TheOwnCodeIsKeptAndShownAndAWrongOneOfAnotherIsRefused) {
  // No friend screen is awake yet, so nothing is noted, but the code is kept for later.
  EXPECT_EQ(answer(CPacket_MY_FRIEND_CODE_INFO_RES{0, 7, "AAAABBBBCCCC"}), "");
  EXPECT_EQ(FriendCodeHelper::friendCode(), "AAAABBBBCCCC");
  kv_UIMgr::INST->ckey_force_awake_immediately(Id::FriendMain);
  EXPECT_EQ(answer(CPacket_MY_FRIEND_CODE_INFO_RES{0, 8, "AAAABBBBCCCC"}), "code(12) count(8) ");
  // A refusal must leave the stored count at 8 and tell the screen nothing.
  EXPECT_EQ(answer(CPacket_MY_FRIEND_CODE_INFO_RES{REFUSED}), "");
  EXPECT_EQ(FriendCodeHelper::friendCount(), 8);

  answer(CPacket_REGISTER_FRIEND_CODE_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  // This code has a text of its own, unlike the general refusal above; success must not show it.
  answer(CPacket_REGISTER_FRIEND_CODE_RES{-1});
  EXPECT_TRUE(confirms(kv_ConstVars::SOCKET_FRIEND_TXT_FRIENDCODE_01));
  answer(CPacket_REGISTER_FRIEND_CODE_RES{});
  EXPECT_FALSE(confirms(kv_ConstVars::SOCKET_FRIEND_TXT_FRIENDCODE_01));
}

}  // namespace
