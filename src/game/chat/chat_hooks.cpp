/*
 * Handles the chat packets on their way out and in. Outgoing lines are either turned into builder
 * commands or put through ConvChat. Incoming ones become chat lines, speech bubbles or notices,
 * and two reserved sender names make a line an instruction for a bubble. Whispers go by the queue
 * WHISPER_MY_MESSAGE, whose texts are matched to the server's answers by their order.
 * registerHooks ties the handlers to their packets, and askWhetherExists sends a user query with a
 * flag raised around it.
 */
#include "game/chat/chat_hooks.h"

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/chat/chat_input.h"
#include "game/chat/chat_manager.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/ticker/system_messages.h"
#include "platform/trace.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"

namespace SOCKET_CHAT {
namespace {

// The line of a control name: a word and up to two numbers, between commas.
struct ControlLine {
  // "SpeechBubbleFromTID,2,4501" gives that word, first 2 and second 4501; piece 0 is the word's
  // own place and is passed over. The word is a view into the text, so the packet must outlive
  // this object.
  explicit ControlLine(std::string_view text) : word(text.substr(0, text.find(','))) {
    double pieces[3];
    kv_TextNumbers(text, pieces);
    first = kv_ToInt(pieces[1]);
    second = kv_ToInt(pieces[2]);
  }
  std::string_view word;
  int first, second;
};

// Null when the sender is not among the running entities or is no kv_FsmEntity.
kv_FsmEntity* speakerOf(const CPacket_CHAT_MESSAGE_RES& line) {
  return dynamic_cast<kv_FsmEntity*>(kv_EntityFactory::GetInRunning(line.m_UserUID));
}

void command(kv_IRunningScene& scene, kv_FsmEntity* speaker, const ControlLine& line) {
  if (line.word == "Situation" && line.first != 0)
    qd_SpeechBubbleHelper::DispatchEventSpeechBubbleDrawSituation(scene, speaker, line.first);
  // The numbers change places here: the second is the text's id and the first the kind of bubble.
  if (line.word == "SpeechBubbleFromTID" && line.first != 0 && line.second != 0)
    qd_SpeechBubbleHelper::PlayTextTID_SpeechBubbleUI(scene, speaker, line.second, line.first);
}

// A whisper shows whichever channel is open.
void pushOnBothChannels(const std::string& name, const std::string& text, int messageType) {
  for (int channel : {Chatting_Mgr::E_CHAT_TYPE_COMMON, Chatting_Mgr::E_CHAT_TYPE_GUILD})
    Chatting_Mgr::INST().SetPushChattingMsg(name, text, channel, messageType);
}

bool Send_CHAT_MESSAGE_REQ(CPacket_CHAT_MESSAGE_REQ& request) {
  // Tested on the text as typed, before ConvChat can alter it. The command goes out in a packet of
  // its own, and false keeps the line from being sent as chat too.
  if (request.m_wstrMessage.starts_with('/')) {
    kv_NetworkUtil::CurrentSocket().Send(CPacket_BUILDER_COMMAND_REQ{request.m_wstrMessage});
    return false;
  }
  request.m_wstrMessage = EtcHelper::ConvChat(request.m_wstrMessage);
  // A line of which ConvChat leaves nothing is not sent either.
  return !request.m_wstrMessage.empty();
}

void Recv_CHAT_MESSAGE_RES(const CPacket_CHAT_MESSAGE_RES& line) {
  // Hands over this very handler with the line, so that a deferred line can come back through it
  // later and take the same path.
  if (CityArrival::defer(Recv_CHAT_MESSAGE_RES, line)) return;
  // Has to come before the next line, which dereferences the running scene.
  if (!kv_EntityFactory::Running()) return;
  kv_IRunningScene& scene = *kv_RunningScene();
  if (line.m_wstrNickName == "$COMMANDER$") {
    command(scene, speakerOf(line), ControlLine(line.m_wstrMessage));
  } else if (line.m_wstrNickName == "$SITUATION$") {
    qd_SpeechBubbleHelper::PlayTextTID_SpeechBubbleUI(scene, speakerOf(line), ControlLine(line.m_wstrMessage).first,
                                                      ESpeechBubbleType::NORMAL);
  } else {
    const std::string text = EtcHelper::ConvChat(line.m_wstrMessage);
    // The chat list gets the whole text; only the bubble's copy is put on one line and limited in
    // length.
    Chatting_Mgr::INST().SetPushChattingMsg(line.m_wstrNickName, text, Chatting_Mgr::E_CHAT_TYPE_COMMON);
    // Only a changed client sends more than can be typed, and a bubble is as large as its text.
    const auto longest = std::size_t(kv_ConstVars::CHATTINGMGR_CHAT_MESSAGE_MAX);
    qd_SpeechBubbleHelper::PlayStrMessage_SpeechBubbleUI(scene, speakerOf(line), ChatMarkup::onOneLine(text, longest));
  }
}

void Recv_SYSTEM_MESSAGE_NOTIFY(const CPacket_SYSTEM_MESSAGE_NOTIFY& notice) {
  if (!notice.m_wstrMessage.starts_with("[AI]")) EtcHelper::PrintIndicatingMessage(notice.m_wstrMessage);
}

void Recv_WHISPER_MESSAGE(const CPacket_WHISPER_MESSAGE_RES& answer) {
  std::string message;
  // The answer does not bring the text, so the oldest waiting one is taken as its own. It is
  // removed on failure as well, or every later answer would be paired with the wrong text.
  if (!WHISPER_MY_MESSAGE.empty()) message = std::move(WHISPER_MY_MESSAGE.front()), WHISPER_MY_MESSAGE.pop_front();
  WHISPER_SUCESS = answer.m_sErrorCode == 0;
  if (!WHISPER_SUCESS) {
    PopupHelper::OpenErrorMsgPopup(answer.m_sErrorCode);
    // The refused text goes back to the input screen if that is awake, so the player need not type
    // it again.
    if (auto* input = kv_AwakeScreen<ChattingInput_UI>(UIFileCID::ChattingInput)) input->takeBack(message);
    platform::trace("privateMode Error!");
  } else if (!message.empty()) {
    pushOnBothChannels(kv_UserDB::UserStatusModel().UserName(), message, Chatting_Mgr::GLOBAL_MESSAGE);
  }
}

void Recv_WHISPER_MESSAGE_NOTIFY(const CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY& whisper) {
  WHISPER_SUCESS = false;
  pushOnBothChannels(whisper.m_wstrSenderName, EtcHelper::ConvChat(whisper.m_wstrMessage),
                     Chatting_Mgr::PRIVATE_MESSAGE);
}

}  // namespace

void askWhetherExists(const std::string& name) {
  // The flag is up only while Send runs, so whatever reads it has to do so within that call.
  // Lowering it at once keeps other queries for a user from being taken for this one.
  asksForNameOnly = true;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{.m_wstrOtherUserName = name});
  asksForNameOnly = false;
}

void registerHooks(kv_DefClientPacket& packets) {
  // No packet ids are given: the parameter type of each handler tells which packet it is for.
  packets.onSends(Send_CHAT_MESSAGE_REQ);
  packets.onAnswers(Recv_CHAT_MESSAGE_RES, Recv_SYSTEM_MESSAGE_NOTIFY, Recv_WHISPER_MESSAGE,
                    Recv_WHISPER_MESSAGE_NOTIFY);
}

}  // namespace SOCKET_CHAT
