/*
 * Runs the line in which the player types to everybody or in a whisper, and sends it. Key events
 * reach OnKeyboardEventProc, which lets hints and count follow the typing; Enter goes on through
 * onEnter to confirmName or to send, whose checks end in InputMessage. Two states steer this: the
 * chat mode, and in a whisper whether its name or its message is being typed. An edited field's
 * length comes from kv_CaretManager, so onEnter and takeBack end the edit before they read the
 * text.
 */
#include "game/chat/chat_input.h"

#include <fmt/format.h>

#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "engine/keyboard.h"
#include "game/chat/chat_hooks.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/panel.h"
#include "platform/display/edit_field.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/network_util.h"
#include "ui/screens/screen_helper.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t EVERYBODY_TID = 7010400, GUILD_TID = 7010874;
constexpr int BEFORE_MESSAGE = 10;

bool isEdited(const kv_TextInput& input) { return kv_CaretManager::Target() == &input; }

int lengthOf(const kv_TextInput& input) {
  return isEdited(input) ? kv_CaretManager::CaretLength() : int(qd_StringHelper::unitLength(input.text()));
}

// Letters still being composed count as filled even at length 0.
bool isFilled(const kv_TextInput& input) {
  return lengthOf(input) > 0 || (isEdited(input) && kv_CaretManager::Field().isComposing());
}

}  // namespace

// --- The screen ---

void ChattingInput_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  outlivesPages = true;
  m_channels.bind(*this, kv_ConstVars::CHATTINGINPUT_MESSAGE_MAX,
                  {this, [this] {
                     const bool isGuild = Chatting_Mgr::INST().CurrentChat() == Chatting_Mgr::E_CHAT_TYPE_GUILD;
                     qd_UIHelper::SetTextAll(FindCustomId_Safety("btn_chat_change_private"),
                                             localText(isGuild ? GUILD_TID : EVERYBODY_TID));
                   }});
  m_phrases.bind(*this, kv_ConstVars::CHATTINGINPUT_NUM_MAX_INSTANT_MSGLIST,
                 {this, [this](const std::string& phrase) { SendInstantChat(phrase); }});
  bindLine();
  onClick("btn_chat_change_private", [this] { setChattingMode(WHISPER); });
  onClick("btn_chat_change_global", [this] { setChattingMode(EVERYBODY); });
  for (const char* const button : {"btn_chat_close", "btn_close"})
    onClick(button, [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT); });
  onClick("btn_back", [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE); });
}

// Nobody is told that it opens or closes.
void ChattingInput_UI::ActivedCall() {
  m_phrases.hide();
  m_channels.open();
  // The mode may have been changed while the screen was closed, when setChattingMode leaves the
  // line alone; this catches up.
  beginLine();
}

// The mode and the whisper's name stay for the next opening.
void ChattingInput_UI::DeActivatingCall() {
  clearMessage();
  m_warning.close();
}

// What was being written for the guild is for nobody else.
void ChattingInput_UI::redraw() {
  // Read before the update, so that a change of channel during it is noticed.
  const int channel = Chatting_Mgr::INST().CurrentChat();
  m_channels.update();
  if (!isWhisper() && Chatting_Mgr::INST().CurrentChat() != channel) beginLine();
}

void ChattingInput_UI::OnFocusOut() {
  kv_CoreLayerUI::OnFocusOut();
  // Comes before the message is emptied: with an empty message showName could take the name as
  // ready and look it up.
  showName();
  m_message->setText("");
}

void ChattingInput_UI::SetChattingMsg(const ChatLines& lines, int channel) {
  if (!IsGone()) m_channels.SetChattingMsg(lines, channel);
}

// --- The line that is written ---

void ChattingInput_UI::bindLine() {
  const kv_ConstantTable& limits = kv_ConstantTable::INST();
  bind("group_private", m_privateGroup);
  bind("group_global", m_globalGroup);
  bind("talkwhisperuser_id", m_name);
  bind("talkwhisperuserId_sample", m_nameHint);
  bind("userid_bg", m_namePlate);
  bind("input_msg", m_message);
  bind("talkwhisperMsg_sample", m_messageHint);
  bind("label_MessageInputGuide", m_guide);
  bind("label_MessageInputCount", m_count);
  m_guide->setText(localText(TID::CHATTINGINPUT_INPUTGUIDE));
  m_name->maxcharacterlength = limits.m_Chat_nLimitInputID;
  m_message->maxcharacterlength = limits.m_Chat_nLimitInputChar;
  // Taken once, before anything moves the field. Later positions are counted from here, so shifts
  // do not add up.
  m_lineStart = m_message->local_x();
  for (const char* const silent : {"talkwhisperuserId_sample", "talkwhisperMsg_sample", "userid_bg"})
    FindCustomId_Safety(silent).SetInputEnable(false);
  m_guide->SetInputEnable(false);

  on("talkwhisperuser_id", kv_EventType_UIEvent::FOCUS_IN, [this] { typeName(); });
  on("talkwhisperuser_id", kv_EventType_UIEvent::FOCUS_OUT, [this] {
    if (isEdited(*m_name)) kv_CaretManager::EndEdit();  // the soft keyboard was closed
    showName();
  });
  on("input_msg", kv_EventType_UIEvent::FOCUS_IN, [this] {
    if (isWhisper()) setPrivateInputMode(PRIVATE_INPUT_MESSAGE);
  });
}

void ChattingInput_UI::setChattingMode(int mode) {
  m_eChattingMode = mode;
  if (IsActivated()) beginLine();
}

void ChattingInput_UI::setTalkwhisperUserId(const std::string& name) {
  m_strPrivateChattingUserId = name;
  m_name->setText(name);
}

void ChattingInput_UI::beginLine() {
  SetEnableUI(m_privateGroup.get(), isWhisper());
  SetEnableUI(m_globalGroup.get(), !isWhisper());
  clearMessage();
  m_name->setText(m_strPrivateChattingUserId);
  // A visible hint also tells showName that the name was already looked up. Shown here first, it
  // keeps a remembered name from being asked about again.
  m_messageHint->setVisible(isWhisper());
  m_guide->setVisible(!isWhisper());
  m_count->setVisible(isWhisper());
  showCount();
  const bool asksForName = isWhisper() && m_strPrivateChattingUserId.empty();
  if (isWhisper()) setPrivateInputMode(asksForName ? PRIVATE_INPUT_ID : PRIVATE_INPUT_MESSAGE);
  else placeMessage(m_lineStart, m_guide->width());
  kv_CaretManager::BeginEdit(asksForName ? *m_name : *m_message);
}

// Asking for the name forgets the old one, and in a whisper the message too; that is why takeBack
// copies the text before it calls this. A line for everybody keeps its text.
void ChattingInput_UI::setPrivateInputMode(int mode) {
  m_ePrivateInputMode = mode;
  if (mode == PRIVATE_INPUT_ID) {
    m_strPrivateChattingUserId.clear();
    m_name->setText("");
    if (isWhisper()) clearMessage(), showCount();
  }
  showName();
}

// What has been written since stays instead.
void ChattingInput_UI::takeBack(const std::string& refused) {
  if (isEdited(*m_message)) kv_CaretManager::EndEdit();
  const std::string written = m_message->text();
  setPrivateInputMode(PRIVATE_INPUT_ID);
  if (!isWhisper() || !IsActivated()) return;
  m_message->setText(written.empty() ? refused : written);
  showCount();
}

// Sets the mode directly, since setPrivateInputMode would wipe the name that is to be edited.
// Hiding the message's hint lets showName look the name up again afterwards.
void ChattingInput_UI::typeName() {
  if (!IsActivated()) return;  // the focus tells of itself late
  m_ePrivateInputMode = PRIVATE_INPUT_ID;
  m_messageHint->setVisible(false);
  if (isEdited(*m_name)) kv_CaretManager::EndEdit();
  placeName(m_nameHint->width());
  kv_CaretManager::BeginEdit(*m_name);
}

// Whoever is named before anything is written is looked up.
void ChattingInput_UI::showName() {
  if (!isWhisper()) return;
  const std::string& name = m_name->text();
  m_nameHint->setVisible(name.empty());
  m_name->setWidth(m_guide->width());  // or a long name would be measured with its end cut off
  placeName(name.empty() ? m_nameHint->width() : widthOfText(*m_name) + kv_ConstVars::CHATTINGINPUT_WIDTH_MIN);
  const bool isReady = !name.empty() && !isFilled(*m_message);
  // Asks when the hint goes from hidden to visible, so repeated calls with an unchanged line send
  // one request.
  if (isReady && !m_messageHint->visible()) SOCKET_CHAT::askWhetherExists(name);
  m_messageHint->setVisible(isReady);
}

// The message has the rest of the line.
void ChattingInput_UI::placeName(int width) {
  // With a minimum of 20 and a name 80 wide, showName passes 100 and taken is 120. The message
  // then starts 130 after m_lineStart, and a guide of 600 with a count of 60 leaves it 420.
  const int taken = width + kv_ConstVars::CHATTINGINPUT_WIDTH_MIN;
  m_name->setWidth(width);
  m_namePlate->setWidth(taken);
  m_privateGroup->setWidth(m_nameHint->local_x() + taken);
  placeMessage(m_lineStart + taken + BEFORE_MESSAGE, m_guide->width() - taken - m_count->width());
}

void ChattingInput_UI::placeMessage(int x, int width) {
  m_messageHint->setLocal_x(x);
  m_message->setLocal_x(x);
  m_message->setWidth(width);
}

void ChattingInput_UI::clearMessage() {
  if (isEdited(*m_message) || isEdited(*m_name)) kv_CaretManager::EndEdit();
  m_message->setText("");
}

// The hints give way to what is typed.
void ChattingInput_UI::followTyping() {
  // While the name is typed, guide and count stay as they are. Hints are just hidden here;
  // showName and beginLine bring them back.
  if (isWhisper() && m_ePrivateInputMode == PRIVATE_INPUT_ID) {
    if (isFilled(*m_name)) m_nameHint->setVisible(false);
    return;
  }
  if (isFilled(*m_message)) {
    m_guide->setVisible(false);
    m_messageHint->setVisible(false);
    m_count->setVisible(true);
  }
  showCount();
}

void ChattingInput_UI::showCount() {
  const int length = lengthOf(*m_message), most = m_message->maxcharacterlength;
  // The first digit is the mark's colour, not part of the number: 5 of 60 gives "{#05/60#}", and
  // the full 60 gives "{#160/60#}".
  m_count->setText(fmt::format("{{#{}{}/{}#}}", length < most ? 0 : 1, length, most));
}

// --- Sending ---

int ChattingInput_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) {
  constexpr int ENTER = 13;
  followTyping();
  if (!keyboard.IsKeyUpOnce(ENTER)) return kv_ReturnCodeType::S_OK_CONTINUE;
  kv_Ref<kv_CoreLayerUI> front = m_warning.dialog();
  if (!front) front = this;
  if (kv_UIMgr::INST->isAnswerWanted(front.get())) return kv_ReturnCodeType::S_OK_CONTINUE;
  // This Enter just closes the warning and gives the caret back; the message waits for the next
  // one.
  if (m_warning.isOpen()) {
    m_warning.close();
    kv_CaretManager::BeginEdit(*m_message);
    return kv_ReturnCodeType::S_OK_BREAK;
  }
  m_channels.scrollToNewest();
  onEnter();
  return kv_ReturnCodeType::S_OK_CONTINUE;
}

void ChattingInput_UI::onEnter() {
  kv_CaretManager::EndEdit();
  if (isWhisper() && m_ePrivateInputMode == PRIVATE_INPUT_ID) return confirmName();
  // A refused line gets no caret here. After a warning, the Enter that closes it begins the edit
  // again.
  if (!send()) return;
  m_message->setText("");
  if (isWhisper()) setPrivateInputMode(PRIVATE_INPUT_MESSAGE);
  kv_CaretManager::BeginEdit(*m_message);
}

void ChattingInput_UI::confirmName() {
  // Nobody whispers to themselves: the own name is wiped and asked for again.
  const bool isOwn = m_name->text() == kv_UserDB::UserStatusModel().UserName();
  if (isOwn) m_name->setText("");
  else m_ePrivateInputMode = PRIVATE_INPUT_MESSAGE;
  showName();
  kv_CaretManager::BeginEdit(isOwn ? *m_name : *m_message);
}

bool ChattingInput_UI::send() {
  if ((isWhisper() ? m_name : m_message)->text().empty()) return true;
  const std::string message = m_message->text();
  const auto most = std::size_t(kv_ConstVars::CHATTINGMGR_CHAT_MESSAGE_MAX);
  // The cut text stays in the field: with a limit of 100, a message of 120 is cut to 100 and
  // warned about, and another Enter can send it.
  if (qd_StringHelper::unitLength(message) > most) {
    m_message->setText(qd_StringHelper::unitSubstr(message, 0, most));
    return warn(localText(TID::CHATTINGINPUT_WARNING_TID)), false;
  }
  if (const std::string* const word = EtcHelper::FilterChat(message)) {
    m_message->setText("");
    return warn(refusalOf(*word)), false;
  }
  // Asked last, so lines refused above do not reach the guard. The text stays in the field when it
  // says no.
  if (!m_floodGuard.maySend()) return false;
  m_message->setText("");
  InputMessage(message);
  return true;
}

// It shows when it comes back from the server, a whisper when that has answered.
void ChattingInput_UI::InputMessage(const std::string& message) {
  if (message.empty()) return;
  if (!isWhisper()) return Chatting_Mgr::INST().Say(message);
  m_strPrivateChattingUserId = m_name->text();
  // Queued when the send succeeds, because each answer from the server takes the first entry. One
  // for a whisper that never went out would pair later answers with the wrong text.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_WHISPER_MESSAGE_REQ{m_strPrivateChattingUserId, message}))
    SOCKET_CHAT::WHISPER_MY_MESSAGE.push_back(message);
}

// A tapped phrase passes the same checks as a typed line. It replaces what was being written, and
// the field ends empty even when the phrase is refused.
void ChattingInput_UI::SendInstantChat(const std::string& phrase) {
  clearMessage();
  m_message->setText(phrase);
  send();
  m_message->setText("");
  showName();
}

void ChattingInput_UI::warn(const std::string& text) {
  m_warning.close();
  m_warning = kv_DialogCloser::tell(localText(TID::CHATTINGINPUT_WARNING_TITLE), text,
                                    localText(TID::CHATTINGINPUT_WARNING_STR));
}
