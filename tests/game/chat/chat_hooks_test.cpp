#include "game/chat/chat_hooks.h"

#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/system_messages.h"
#include "support/answer_stage.h"
#include "support/plain_actor.h"

namespace {

using namespace SOCKET_CHAT;

struct Input final : kv_CoreLayerUI, ChatInputReceiver {
  void setPrivateInputMode(int mode) override { AnswerStage::note("mode", mode); }
};

constexpr ScreenDef INPUT[] = {{UIFileCID::ChattingInput, "None", UILayerGroup::NORMAL, makeScreen<Input>}};

struct Chat : AnswerStage {
  Chat() : AnswerStage(INPUT) { kv_UserDB::UserStatusModel().InitUserData({{.m_wstrUserName = "me"}}); }
};

TEST_F(Chat, ALineWithASlashGoesAsACommandAndAnEmptyOneNotAtAll) {
  vs_SocketServer& server = kv_NetworkUtil::VirtualServerSocket();
  EXPECT_FALSE(send(CPacket_CHAT_MESSAGE_REQ{"/heal 5"}));
  EXPECT_FALSE(send(CPacket_CHAT_MESSAGE_REQ{""}));
  EXPECT_TRUE(send(CPacket_CHAT_MESSAGE_REQ{"and/or"}));
  ASSERT_EQ(server.AvailableC2S(), 2u);
  EXPECT_EQ(server.ReadC2S()->as<CPacket_BUILDER_COMMAND_REQ>()->m_wstrCommand, "/heal 5");
  EXPECT_EQ(server.ReadC2S()->as<CPacket_CHAT_MESSAGE_REQ>()->m_wstrMessage, "and/or");
}

TEST_F(Chat, ControlNamesDriveBubblesAndOtherLinesAreShown) {
  EXPECT_EQ(answer(CPacket_CHAT_MESSAGE_RES{0, 7, "bob", "nobody is there yet"}), "");
  const auto scene = kv_Make<BareScene>();
  scene->entities->Register(kv_MakeEntity<PlainActor>(7u));
  kv_EngineINST->EnterRunning(scene, true);

  const struct {
    const char *name, *line, *effect;
  } cases[] = {
      {"bob", "Situation,3", "chat(bob,Situation,3,0,2) bubble(Situation,3) "},
      {"$COMMANDER$", "Situation,3", "situation(3) "},
      {"$COMMANDER$", "Situation,0", ""},
      {"$COMMANDER$", "Situation,x", ""},
      {"$COMMANDER$", "SpeechBubbleFromTID,2,900,5", "bubble(900,2) "},
      {"$COMMANDER$", "SpeechBubbleFromTID,2", ""},
      {"$COMMANDER$", "SpeechBubbleFromTID,,900", ""},
      {"$COMMANDER$", "Situations,3", ""},
      {"$COMMANDER$", "", ""},
      {"$SITUATION$", "x,900", "bubble(900,1) "},
      {"$SITUATION$", "x", "bubble(0,1) "},
      {"$SITUATION$", "x,1e999", "bubble(0,1) "},
  };
  for (const auto& [name, line, effect] : cases)
    EXPECT_EQ(answer(CPacket_CHAT_MESSAGE_RES{0, 7, name, line}), effect) << name << " " << line;
  EXPECT_EQ(answer(CPacket_CHAT_MESSAGE_RES{0, 8, "eve", "from afar"}), "chat(eve,from afar,0,2) ");
}

TEST_F(Chat, TheAIsRemarksStayOutOfTheTicker) {
  EXPECT_EQ(answer(CPacket_SYSTEM_MESSAGE_NOTIFY{"[AI] thinks"}), "");
  EXPECT_EQ(answer(CPacket_SYSTEM_MESSAGE_NOTIFY{"An [AI]"}), "ticker(An [AI]) ");
}

TEST_F(Chat, WhispersShowOnBothChannelsAndOneThatIsReceivedClearsTheWaitingOne) {
  WHISPER_MY_MESSAGE = "psst";
  EXPECT_EQ(answer(CPacket_WHISPER_MESSAGE_RES{}), "chat(me,psst,0,2) chat(me,psst,1,2) ");
  EXPECT_TRUE(WHISPER_SUCESS);
  EXPECT_EQ(answer(CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY{"bob", "hi"}), "chat(bob,hi,0,1) chat(bob,hi,1,1) ");
  EXPECT_FALSE(WHISPER_SUCESS);
  EXPECT_EQ(answer(CPacket_WHISPER_MESSAGE_RES{}), "");
}

TEST_F(Chat, ARefusedWhisperAsksForTheNameAgain) {
  WHISPER_MY_MESSAGE = "psst";
  EXPECT_EQ(answer(CPacket_WHISPER_MESSAGE_RES{REFUSED}), "privateMode Error! ");
  EXPECT_TRUE(confirmRefusal());
  kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::ChattingInput);
  EXPECT_EQ(answer(CPacket_WHISPER_MESSAGE_RES{REFUSED}), "mode(1) privateMode Error! ");
}

}  // namespace
