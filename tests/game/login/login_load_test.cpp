/*
 * Runs the load that follows a login against a sample server and compares three records: the
 * packets exchanged, the notices raised by the client, and the bits of the loading mask. A login
 * passes version, key and user, then asks for the lists, and closes with LOADING_COMPLETE once
 * they are in. heard() lets the server settle and hands over the notices since its last call;
 * server.log() does the same for the packet names. A test that wants one load alone must therefore
 * empty both before it.
 */
#include "game/login/login_load.h"

#include <gtest/gtest.h>

#include "base/time/time_helper.h"
#include "game/chat/chat_hooks.h"
#include "game/login/system_hooks.h"
#include "player/buff_models.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "support/log_in.h"
#include "support/peer.h"
#include "support/reports.h"

namespace {

// These pieces end in a space so that they can be joined in the order of the load. UNTIL_USER
// alone is the traffic of an account without a character.
const std::string UNTIL_USER = "VERSION_REQ VERSION_RES LOGIN_CHECK_REQ LOGIN_CHECK_RES USER_INFO_REQ USER_INFO_RES ";
const std::string LISTS =
    "CURRENT_DATE_REQ CURRENT_DATE_RES INFORMATION_INFO_REQ INFORMATION_INFO_RES "
    "COUPON_INFO_REQ UPDATE_COUPON_NOTIFY COUPON_INFO_RES GUILD_INFO_REQ GUILD_INFO_RES "
    "HOMETOWN_INFO_REQ HOMETOWN_INFO_RES QUEST_INFO_REQ QUEST_INFO_RES FELLOW_INFO_REQ FELLOW_INFO_RES "
    "ITEM_LIST_REQ UPDATE_ITEM_W_EFFECT_NOTIFY UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_W_NOTIFY UPDATE_ITEM_W_EQUIP_NOTIFY "
    "ITEM_LIST_RES MISSION_HISTORY_REQ MISSION_HISTORY_RES ACHIEVEMENT_INFO_REQ ACHIEVEMENT_INFO_RES "
    "PC_PREV_CLASS_INFO_REQ PC_PREV_CLASS_INFO_RES ";
const std::string MEMBERS = "GUILD_MEMBER_LIST_REQ GUILD_MEMBER_LIST_RES ";  // for whoever is in a guild
const std::string END =
    "SWITCH_PARTNER_INFO_REQ SWITCH_PARTNER_INFO_RES "
    "LOADING_COMPLETE_REQ UPDATE_BUFF_NOTIFY UPDATE_COUPON_BUFF_NOTIFY GAME_EVENT_NOTIFY GAME_BANNER_NOTIFY "
    "LOADING_COMPLETE_RES ";

// Writes notices down as words in the order of their arrival, so that a whole course of events can
// be compared as one string. A code is attached to its word: load_failed with -7 becomes
// "load_failed-7 ".
struct Moments : kv_IBase {
  Moments() {
    for (auto* type :
         {&LoginLoad::VERSION_ACCEPTED, &LoginLoad::LOGGED_IN, &LoginLoad::NO_CHARACTER, &LoginLoad::COMPLETE})
      LoginLoad::notices().add<&Moments::hear>(*type, this);
    LoginLoad::notices().add<&Moments::hearCode>(LoginLoad::FAILED, this);
    SOCKET_SYSTEM::notices().add<&Moments::hearCode>(SOCKET_SYSTEM::DISCONNECT, this);
    // This notice brings its own text, which is written down in place of the name of the event.
    SOCKET_SYSTEM::notices().add<&Moments::hearWords>(SOCKET_SYSTEM::EMERGENCY, this);
    kv_NetworkUtil::PhysicalSocket().addEventListener<&Moments::hear>(kv_CoreSocketManager::CLOSE, this);
  }
  void hear(kv_Event& event) { hearWords(event.type.text); }
  void hearCode(kv_Event& event, int code) { hearWords(event.type.text + std::to_string(code)); }
  void hearWords(const std::string& words) { text += words + ' '; }
  std::string text;
};

class Login : public testing::Test {
 protected:
  Login() { server.add("ann", "veteran"); }
  // Closes the connection first and then looks at the reports, so that a report raised by the
  // closing counts as well.
  ~Login() override {
    kv_NetworkUtil::reset();
    EXPECT_EQ(reports.take(), "");
  }
  std::string heard() { return server.settle(), std::exchange(moments->text, {}); }

  platform::TestClock clock;
  SampleServer server;
  Reports reports;
  kv_Ref<Moments> moments = kv_Make<Moments>();
};

TEST_F(Login, RunsTheWholeTableAlsoByteByByteAndAfterARestart) {
  const auto runsTheTable = [&] {
    // Drops what was logged so far, so that the comparison below sees this load alone.
    server.log();
    EXPECT_TRUE(logIn(server, "ann"));
    EXPECT_EQ(heard(), "version_accepted logged_in load_complete ");
    EXPECT_EQ(server.log(), UNTIL_USER + LISTS + MEMBERS + END);
    EXPECT_EQ(kv_NetworkUtil::LoadingMask(), 3919);
  };
  runsTheTable();
  EXPECT_EQ(qd_TimeHelper::GetServerTimeStamp(), SampleServer::DATE);

  // A whisper that still waits for its answer when the connection breaks. The next login has to
  // clear it.
  SOCKET_CHAT::WHISPER_MY_MESSAGE = {"on its way"};
  server.restart();
  EXPECT_EQ(heard(), "close ");
  Peer bob(server, "bob", "neighbour");
  // From here on answers arrive byte by byte, so the client has to put its packets together from
  // pieces, headers included.
  server.trickle();
  runsTheTable();
  EXPECT_TRUE(SOCKET_CHAT::WHISPER_MY_MESSAGE.empty()) << "no answer will take it";
  // Bob's connection was there during the load and must still be answered with his own data.
  EXPECT_EQ(bob.ask<CPacket_USER_INFO_RES>(CPacket_USER_INFO_REQ{}).m_LoginUserData.m_UserBasicInfo.m_wstrUserName,
            "bob");
}

// Only the last step of the load says that they have all been told, and not when.
TEST_F(Login, BuffsCountFromTheConnectionOnAndEndWithIt) {
  bool isTold = true;
  // Sends the buffs as soon as the session has logged in, long before the last step of the load.
  // The client must not clear them on the way.
  server->atLogin.push_back([&](Session& session) {
    if (isTold) session.send(CPacket_UPDATE_BUFF_NOTIFY{{{kv_BuffModel::ATTACK, 1500}}});
    if (isTold) session.send(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{1, 3600}}});
  });
  // Without this the account's own coupon buffs would fill the list, and it would no longer depend
  // on the hook.
  server.account("ann").m_vecCouponBuff.clear();
  // The order matters: the second login is told of no buffs, so those left over from the first
  // would show.
  for (const bool hasBuffs : {true, false}) {
    isTold = hasBuffs;
    EXPECT_TRUE(logIn(server, "ann"));
    EXPECT_EQ(kv_UserDB::BuffModel().GetBuffData(kv_BuffModel::ATTACK) != nullptr, hasBuffs);
    EXPECT_EQ(kv_UserDB::CouponBuffModel().GetBuffListData().empty(), !hasBuffs);
  }
}

TEST_F(Login, WaitsForACharacterAndThenLoadsOnce) {
  server.add("cat", "new");
  EXPECT_FALSE(logIn(server, "cat"));
  EXPECT_EQ(heard(), "version_accepted logged_in no_character ");
  EXPECT_EQ(server.log(), UNTIL_USER);
  EXPECT_EQ(kv_NetworkUtil::LoadingMask(), ELOAD_STATE::LOGIN);

  // Gives the account a character, as if it had just been made, while the connection stays open.
  server.account("cat").m_User = server.account("ann").m_User;
  // The first USER_INFO starts the load. The second finds it done and must neither ask for the
  // lists again nor report completion twice.
  for (const std::string& load : {LISTS + END, std::string()}) {
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_USER_INFO_REQ{});
    EXPECT_EQ(heard(), load.empty() ? "" : "load_complete ");
    EXPECT_EQ(server.log(), "USER_INFO_REQ USER_INFO_RES " + load);
  }
}

TEST_F(Login, AListInPartsSetsItsBitWithTheLast) {
  // With these two left unanswered their bits stay open, and the test can push the parts itself.
  server.next<CPacket_QUEST_INFO_REQ>().ignore();
  server.next<CPacket_FELLOW_INFO_REQ>().ignore();
  server.next<CPacket_USER_INFO_REQ>().refuse<CPacket_USER_INFO_RES>(0);  // only so that logIn() comes back
  logIn(server, "ann");
  // Asks again for what was refused above. This time the answer is good and starts the load.
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_USER_INFO_REQ{});
  heard();

  server.push("ann", CPacket_QUEST_INFO_RES{.m_sRemainCount = 1});
  server.push("ann", CPacket_FELLOW_INFO_RES{.m_sRemainCount = 1});
  EXPECT_EQ(heard(), "");
  // A part that announces another must not set its bit. Subtracting works as clearing here because
  // COMPLETE contains both bits.
  EXPECT_EQ(kv_NetworkUtil::LoadingMask(), ELOAD_STATE::COMPLETE - ELOAD_STATE::QUEST - ELOAD_STATE::FELLOW);
  server.push("ann", CPacket_QUEST_INFO_RES{});
  server.push("ann", CPacket_FELLOW_INFO_RES{});
  EXPECT_EQ(heard(), "load_complete ");
}

// Makes a plain function of a pair of packet types, so that the refusals fit into one list. The -7
// must come back in load_failed.
template <class Request, class Answer>
void refuse(SampleServer& server) {
  server.next<Request>().template refuse<Answer>(-7);
}

TEST_F(Login, EveryRefusalEndsTheLoadOnceAndTheNextLoginWorks) {
  for (const auto spoil :
       {refuse<CPacket_VERSION_REQ, CPacket_VERSION_RES>, refuse<CPacket_LOGIN_CHECK_REQ, CPacket_LOGIN_CHECK_RES>,
        refuse<CPacket_USER_INFO_REQ, CPacket_USER_INFO_RES>,
        refuse<CPacket_INFORMATION_INFO_REQ, CPacket_INFORMATION_INFO_RES>,
        refuse<CPacket_HOMETOWN_INFO_REQ, CPacket_HOMETOWN_INFO_RES>,
        refuse<CPacket_QUEST_INFO_REQ, CPacket_QUEST_INFO_RES>,
        refuse<CPacket_FELLOW_INFO_REQ, CPacket_FELLOW_INFO_RES>, refuse<CPacket_ITEM_LIST_REQ, CPacket_ITEM_LIST_RES>,
        refuse<CPacket_MISSION_HISTORY_REQ, CPacket_MISSION_HISTORY_RES>,
        refuse<CPacket_ACHIEVEMENT_INFO_REQ, CPacket_ACHIEVEMENT_INFO_RES>,
        refuse<CPacket_PC_PREV_CLASS_INFO_REQ, CPacket_PC_PREV_CLASS_INFO_RES>}) {
    spoil(server);
    EXPECT_FALSE(logIn(server, "ann"));
    // heard() has to come first, as it settles the server before the log is read.
    const std::string moments = heard(), log = server.log();
    // How many notices come before the failure depends on the step, so the text is cut at the
    // first "load_": "version_accepted logged_in load_failed-7 " leaves "load_failed-7 ". A second
    // failure behind it would show, and with no such word substr() throws.
    EXPECT_EQ(moments.substr(moments.find("load_")), "load_failed-7 ") << log;
    EXPECT_EQ(log.find("LOADING_COMPLETE"), log.npos) << log;
    EXPECT_NE(kv_UserDB::changes(), 0) << "pages follow the data again: " << log;
  }
  // Kept out of the loop, since here the log does contain LOADING_COMPLETE, which the loop
  // forbids.
  refuse<CPacket_LOADING_COMPLETE_REQ, CPacket_LOADING_COMPLETE_RES>(server);
  EXPECT_FALSE(logIn(server, "ann"));
  EXPECT_TRUE(logIn(server, "ann"));
}

TEST_F(Login, WorksAtOnceAfterAConnectionThatWasLostAtTheEndOfItsLoad) {
  server.next<CPacket_LOADING_COMPLETE_REQ>().dropAfter();
  EXPECT_FALSE(logIn(server, "ann"));
  // Only this short step of the test clock lies between the lost connection and the next login,
  // which must not need a longer pause.
  clock.advance(100);
  EXPECT_TRUE(logIn(server, "ann"));
}

TEST_F(Login, TheServersLastWordsAreHeardBeforeTheClose) {
  logIn(server, "ann");
  heard();
  server.push("ann", CPacket_EMERGENCY_NOTIFY{"Fire!"});
  // A second login to the same account makes the server put the first one out. The emergency text
  // and the code -32003 were sent before the close and must not be lost with the socket.
  Peer twin(server, "ann");
  EXPECT_EQ(heard(), "Fire! disconnect-32003 close ");
}

}  // namespace
