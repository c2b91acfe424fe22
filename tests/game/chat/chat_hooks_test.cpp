/*
 * Checks what the chat hooks do with lines going out and with messages coming in. Chat hands over
 * single answers and compares what they add to channels 0 and 1 of Chatting_Mgr. InBattle puts a
 * monster into a field and looks at its bubble and at the situation event, because two special
 * sender names turn a line into a command. Whispers of one's own wait in the shared
 * WHISPER_MY_MESSAGE until their answers come, in the order of sending.
 */
#include "game/chat/chat_hooks.h"

#include <ranges>

#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/player_field.h"
#include "game/chat/chat_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/system_messages.h"
#include "support/journeys/speech_reader.h"
#include "support/stages/answer_stage.h"

namespace {

using namespace SOCKET_CHAT;

struct Chat : AnswerStage {
  // Whispers of one's own are shown under this name.
  Chat() { kv_UserDB::UserStatusModel().InitUserData({{.m_wstrUserName = "me"}}); }

  // What an answer adds to both channels.
  std::string linesAfter(kv_MessageView message) {
    // Notes the length of both lists and later drops that many lines, so only the new ones are
    // returned, each as "channel name: line".
    std::size_t before[Chatting_Mgr::E_CHAT_TYPE_COUNT];
    for (int channel : {0, 1}) before[channel] = Chatting_Mgr::INST().GetListUserIdMsg(channel).size();
    answer(message);
    std::string added;
    for (int channel : {0, 1})
      for (const auto& line : Chatting_Mgr::INST().GetListUserIdMsg(channel) | std::views::drop(before[channel]))
        added += fmt::format("{} {}: {}\n", channel, line->strUserId, line->strChatMessage);
    return added;
  }
};

TEST_F(Chat, ALineWithASlashGoesAsACommandAndAnEmptyOneNotAtAll) {
  vs_SocketServer& server = kv_NetworkUtil::VirtualServerSocket();
  EXPECT_FALSE(send(CPacket_CHAT_MESSAGE_REQ{"/heal 5"}));
  EXPECT_FALSE(send(CPacket_CHAT_MESSAGE_REQ{""}));
  EXPECT_TRUE(send(CPacket_CHAT_MESSAGE_REQ{"and/or"}));
  // Two, not three: the empty line sends nothing. The command goes out as another packet although
  // send returns false for it, and a slash inside a line makes no command.
  ASSERT_EQ(server.AvailableC2S(), 2u);
  EXPECT_EQ(server.ReadC2S()->as<CPacket_BUILDER_COMMAND_REQ>()->m_wstrCommand, "/heal 5");
  EXPECT_EQ(server.ReadC2S()->as<CPacket_CHAT_MESSAGE_REQ>()->m_wstrMessage, "and/or");
}

TEST_F(Chat, OrdinaryLinesAreShown) {
  EXPECT_EQ(linesAfter(CPacket_CHAT_MESSAGE_RES{0, 7, "bob", "nobody is there yet"}), "");
  // Without a running scene the line before was dropped. From here on lines are listed, with a
  // forbidden word masked: "grobble" becomes "gr***".
  kv_EngineINST->EnterRunning(kv_Make<BareScene>(), true);
  EXPECT_EQ(linesAfter(CPacket_CHAT_MESSAGE_RES{0, 8, "eve", "a grobble"}), "0 {#1eve#}: {#1a  [ gr*** ] #}\n");
}

TEST_F(Chat, TheAIsRemarksStayOutOfTheTicker) {
  TickerReader ticker(robot);
  answer(CPacket_SYSTEM_MESSAGE_NOTIFY{"[AI] thinks"});
  EXPECT_EQ(ticker.look(), "");
  // Only a line that begins with the mark is held back.
  answer(CPacket_SYSTEM_MESSAGE_NOTIFY{"An [AI]"});
  EXPECT_EQ(ticker.look(), "An [AI] ");
}

TEST_F(Chat, EachWhisperShowsOnBothChannelsWhenItsOwnAnswerComes) {
  // Each answer to a whisper uses up the oldest entry: "psst" is shown, "refused" goes without a
  // trace, then "hey" is shown. The whisper received in between takes none, and an answer with
  // nothing left waiting shows nothing.
  WHISPER_MY_MESSAGE = {"psst", "refused", "hey"};
  EXPECT_EQ(linesAfter(CPacket_WHISPER_MESSAGE_RES{}), "0 {#2me#}: {#2psst#}\n1 {#2me#}: {#2psst#}\n");
  EXPECT_TRUE(WHISPER_SUCESS);
  EXPECT_EQ(linesAfter(CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY{"bob", "hi"}),
            "0 {#3bob#}: {#3hi#}\n1 {#3bob#}: {#3hi#}\n");
  EXPECT_EQ(linesAfter(CPacket_WHISPER_MESSAGE_RES{REFUSED}), "");
  EXPECT_FALSE(WHISPER_SUCESS);
  EXPECT_EQ(linesAfter(CPacket_WHISPER_MESSAGE_RES{}), "0 {#2me#}: {#2hey#}\n1 {#2me#}: {#2hey#}\n");
  EXPECT_EQ(linesAfter(CPacket_WHISPER_MESSAGE_RES{}), "");
}

// In a mission, where bubbles can show any text.
struct InBattle : PlayerField {
  InBattle() {
    kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();
    kv_SpeechBubbleMgr::INST().addEventListener<&Ears::onSituation>(kv_EventType_SpeechBubble::SPEECHBUBBLE_SITUATION,
                                                                    ears.get());
  }
  struct Ears : kv_IBase {
    // Assigns instead of appending, so the log holds the latest situation only.
    void onSituation(const kv_Weak<kv_FsmEntity>&, int situation) { log = "situation " + std::to_string(situation); }
    std::string log;
  };
  // Members are initialised before the constructor's body runs, so the listener can already be
  // registered there.
  const kv_Ref<Ears> ears = kv_Make<Ears>();
};

TEST_F(InBattle, ControlNamesDriveBubblesAndOtherLinesStandInOne) {
  add(ActorCreateHelper::CreateMonster(WOLF, MonsterCID::names().value("wolf"), 1, AllianceType::Red, 0), 320);
  robot.wait(200);
  // The same "Situation,3" is plain text from an ordinary sender and an event from a control name.
  // A zero, a letter, a missing or overflowing number or an unknown word has no effect. The long
  // line is cut to two rows of 15 characters, divided by "|", with its line breaks turned into
  // blanks.
  const struct {
    const char *name, *line, *effect;
  } cases[] = {
      {"bob", "Situation,3", "Situation,3"},
      {"bob", "{#1a wolf?#}", "{#1a wolf?#}"},
      {"bob", "You have been\nbanned.\n\nWrite your password to get your things back",
       "You have been b|anned.  Write y"},
      {"$COMMANDER$", "Situation,3", "situation 3"},
      {"$COMMANDER$", "Situation,0", ""},
      {"$COMMANDER$", "Situation,x", ""},
      {"$COMMANDER$", "SpeechBubbleFromTID,2,7110038,5", "OK"},
      {"$COMMANDER$", "SpeechBubbleFromTID,2", ""},
      {"$COMMANDER$", "SpeechBubbleFromTID,,7110038", ""},
      {"$COMMANDER$", "Situations,3", ""},
      {"$COMMANDER$", "", ""},
      {"$SITUATION$", "x,7110038", "OK"},
      {"$SITUATION$", "x", ""},
      {"$SITUATION$", "x,1e999", ""},
  };
  for (const auto& [name, line, effect] : cases) {
    ears->log.clear();
    kv_NetworkUtil::VirtualServerSocket().SendS2C(CPacket_CHAT_MESSAGE_RES{0, WOLF, name, line});
    robot.wait(100);
    // The event and the bubble are joined, so a case also fails if it causes both.
    EXPECT_EQ(ears->log + speechBubbles()[WOLF], effect) << name << ' ' << line;
    // Lets bubbles run again, so that no case depends on what the one before did to them.
    kv_SpeechBubbleMgr::INST().setStop(false);
  }
  kv_NetworkUtil::VirtualServerSocket().SendS2C(CPacket_DISPLAY_BUBBLETEXT__NOTIFY{WOLF, 7110038});
  robot.wait(100);
  EXPECT_EQ(speechBubbles()[WOLF], "OK") << "a mission's own notice";
  kv_NetworkUtil::VirtualServerSocket().SendS2C(CPacket_CHAT_MESSAGE_RES{0, WOLF, "wolf", "Who walks in my bog?"});
  kv_NetworkUtil::VirtualServerSocket().SendS2C(CPacket_CHAT_MESSAGE_RES{0, player->ID(), "me", "I do."});
  robot.wait(800);
  robot.picture("words");
}

}  // namespace
