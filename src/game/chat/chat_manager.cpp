/*
 * Keeps the lines of each channel and decides which chat screen is open. A line enters through
 * SetPushChattingMsg, is coloured and stored, and goes on to the screen of the present mode and to
 * the small box. setWindowMode changes that mode, on which fillScreen and closeOthers depend. A
 * screen can be closed while the mode stays, so isReading asks the UI manager instead.
 */
#include "game/chat/chat_manager.h"

#include <algorithm>
#include <ranges>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/message_tables.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "game/chat/chat_box.h"
#include "game/chat/chat_input.h"
#include "game/chat/chat_window.h"
#include "game/menu/hud_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/network_util.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

namespace {

struct ChatWindow {
  int mode;
  UIFileCID screen;
};
// CHAT_WINDOW_NONE has no row, so setting that mode opens nothing and closes all three.
constexpr ChatWindow WINDOWS[] = {{Chatting_Mgr::CHAT_WINDOW_DEFAULT, UIFileCID::ChattingDefault},
                                  {Chatting_Mgr::CHAT_WINDOW_INPUT, UIFileCID::ChattingInput},
                                  {Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE, UIFileCID::ChattingMain}};

kv_Ref<Chatting_Mgr>& instance = *new kv_Ref<Chatting_Mgr>;

bool isOpen(const ChatWindow& window) { return kv_UIMgr::INST && kv_UIMgr::INST->ckey_isActivated(window.screen); }

// A page closes them without a change of the mode.
bool isReading() {
  return std::ranges::any_of(WINDOWS, [](const ChatWindow& window) {
    return window.mode != Chatting_Mgr::CHAT_WINDOW_DEFAULT && isOpen(window);
  });
}

void close(const ChatWindow& window) {
  if (isOpen(window)) kv_UIMgr::INST->ckey_deActive(window.screen);
}

ChattingDefault_UI* box() { return kv_AwakeScreen<ChattingDefault_UI>(UIFileCID::ChattingDefault); }
ChattingMain_UI* window() { return kv_AwakeScreen<ChattingMain_UI>(UIFileCID::ChattingMain); }
ChattingInput_UI* input() { return kv_AwakeScreen<ChattingInput_UI>(UIFileCID::ChattingInput); }

// Outside a place there is no HUD.
HudItem* hudItem(int cid) { return kv_RunningScene() ? HudManager::INSTANCE().GetHUDItem(cid) : nullptr; }

// The open chat, or the button that leads there.
const kv_CoreLayerUI* wayToChat() {
  // Goes backwards, so the window with all lines comes before the input screen.
  for (const ChatWindow& window : WINDOWS | std::views::reverse)
    if (window.mode != Chatting_Mgr::CHAT_WINDOW_DEFAULT && isOpen(window))
      return kv_UIMgr::INST->ckey_find(window.screen);
  const HudItem* const button = hudItem(HudItemId::CHAT);
  return button ? button->HUDItemUI() : nullptr;
}

void refreshChannel() {
  if (HudItem* const channel = hudItem(HudItemId::CHANNEL)) channel->Update();
}

// The type outranks the name, and the own name outranks the channel: in the guild, one's own
// global line gets 2 and another member's gets 5.
int colorOf(const std::string& name, int channel, int messageType) {
  using M = Chatting_Mgr;
  if (messageType == M::PRIVATE_MESSAGE) return M::WHISPER_ID_FONT_COLOR;
  if (messageType == M::SYSTEM_MESSAGE) return M::SYSTEM_FONT_COLOR;
  if (messageType != M::GLOBAL_MESSAGE) return M::OTHER_FONT_COLOR;
  if (name == kv_UserDB::UserStatusModel().UserName()) return M::MY_ID_FONT_COLOR;
  return channel == M::E_CHAT_TYPE_GUILD ? M::GUILD_FONT_COLOR : M::OTHER_FONT_COLOR;
}

}  // namespace

// --- Its life ---

// The screens ask for the manager while they wake.
Chatting_Mgr& Chatting_Mgr::INST() {
  // The instance is stored before the screens wake, so their nested calls find it instead of
  // making another manager.
  if (!instance) instance = kv_Make<Chatting_Mgr>(), instance->wakeScreens();
  return *instance;
}

void Chatting_Mgr::reset() {
  if (instance) instance->dispose();
  instance = nullptr;
}

void Chatting_Mgr::wakeScreens() {
  addEventListener<&Chatting_Mgr::onOpenPopup>(kv_EventType_HUD::CHATTING_OPENPOPUP_EVENT, this);
  if (!kv_UIMgr::INST) return;
  for (const ChatWindow& window : WINDOWS)
    kv_UIMgr::INST->ckey_force_awake_immediately(window.screen, nullptr, false, true);
}

void Chatting_Mgr::dispose() {
  for (ChatLines& lines : m_lines) lines.clear();
  m_usualPhrases.clear(), m_missionPhrases.clear();
  if (kv_UIMgr::INST)
    for (const ChatWindow& window : WINDOWS) kv_UIMgr::INST->ckey_force_sleep(window.screen);
  kv_EventDispatcher::dispose();
}

// Clearing first lets this run again without doubling the phrases. A row marked neither Mission
// nor Usual lands in both lists.
void Chatting_Mgr::Initialize() {
  setWindowMode(CHAT_WINDOW_NONE);
  m_usualPhrases.clear(), m_missionPhrases.clear();
  for (const kv_InstantChattingInfoType& row : kv_DataFactory::InstantChattingInfo()) {
    const std::string& phrase = kv_TextL10N::INST().Get(std::uint32_t(row.m_nTID));
    if (row.m_eState != InstantChattingType::Mission) m_usualPhrases.push_back(phrase);
    if (row.m_eState != InstantChattingType::Usual) m_missionPhrases.push_back(phrase);
  }
}

// --- Lines ---

void Chatting_Mgr::SetPushChattingMsg(const std::string& name, const std::string& text, int channel, int messageType) {
  const int color = colorOf(name, channel, messageType);
  const auto line = kv_Make<kv_TileChattingData>();
  line->strUserId = ChatMarkup::mark(color, name);
  line->strChatMessage = ChatMarkup::mark(color, text);
  line->eMessageType = messageType;

  // Needs a real channel: E_CHAT_TYPE_UNDEFINED turns into a huge index, and at() throws.
  ChatLines& lines = m_lines.at(std::size_t(channel));
  const auto most = std::size_t(std::max(kv_ConstVars::CHATTINGMGR_MAX, 1));
  // Makes room for the new line: with a limit of 50 and 50 lines, the oldest goes and 49 stay. A
  // limit of 0 or less counts as 1, which leaves just the new line.
  if (lines.size() >= most) lines.erase(lines.begin(), lines.end() - std::ptrdiff_t(most - 1));
  lines.push_back(line);

  // In this mode lines are still stored, but the screens are kept closed.
  if (m_windowMode == CHAT_WINDOW_NONE) DeActiveAllChattingUI();
  // A whisper comes in both channels, and counts once.
  const bool isNews = messageType == PRIVATE_MESSAGE && channel == E_CHAT_TYPE_COMMON && !isReading();
  if (HudItem* const button = hudItem(HudItemId::CHAT); button && isNews && m_windowMode != CHAT_WINDOW_NONE)
    button->setNotiCount(button->NotiCount() + 1);
  fillScreen();
  if (box()) box()->SetCurrentMsg(line->strUserId, line->strChatMessage);
}

void Chatting_Mgr::Say(const std::string& line, int channel) const {
  // Any negative channel means the one that shows. Guild lines take the physical socket, the
  // others the current one.
  if ((channel < 0 ? m_currentChat : channel) == E_CHAT_TYPE_GUILD)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_CHAT_REQ{line});
  else kv_NetworkUtil::CurrentSocket().Send(CPacket_CHAT_MESSAGE_REQ{line});
}

// Fills just the screen of the present mode, with every channel. A screen opened later gets its
// lines from the call in setWindowMode.
void Chatting_Mgr::fillScreen() {
  for (int channel = 0; channel < E_CHAT_TYPE_COUNT; ++channel) {
    if (m_windowMode == CHAT_WINDOW_INPUT && input()) input()->SetChattingMsg(GetListUserIdMsg(channel), channel);
    if (m_windowMode == CHAT_WINDOW_SHOWMESSAGE && window())
      window()->SetChattingMsg(GetListUserIdMsg(channel), channel);
  }
}

void Chatting_Mgr::showNewest() {
  // Takes the first channel that has lines, so common goes before guild even when the guild's last
  // line is newer.
  const auto channel = std::ranges::find_if(m_lines, [](const ChatLines& lines) { return !lines.empty(); });
  if (channel != m_lines.end() && box())
    box()->SetCurrentMsg(channel->back()->strUserId, channel->back()->strChatMessage);
}

// --- Screens ---

void Chatting_Mgr::setWindowMode(int mode) {
  // Stored first, because fillScreen and closeOthers below go by it.
  m_windowMode = mode;
  for (const ChatWindow& window : WINDOWS)
    if (window.mode == mode && kv_UIMgr::INST) kv_UIMgr::INST->ckey_active(window.screen);
  if (mode == CHAT_WINDOW_DEFAULT) showNewest();
  if (HudItem* const button = hudItem(HudItemId::CHAT); button && mode > CHAT_WINDOW_DEFAULT)
    button->setNotiCount(0);  // all of them are read now
  fillScreen();
  closeOthers();
  if (box()) box()->CheckChannelButtonEnable();
  refreshChannel();
}

// Who is typing types it.
void Chatting_Mgr::answerKey(const kv_Keyboard& keyboard) {
  constexpr int CHAT_KEY = 192;  // the backquote
  if (keyboard.IsKeyUpOnce(CHAT_KEY) && !kv_CaretManager::IsEditing() && !kv_UIMgr::INST->isAnswerWanted(wayToChat()))
    setWindowMode(isReading() ? CHAT_WINDOW_DEFAULT : CHAT_WINDOW_INPUT);
}

bool Chatting_Mgr::leaveWindow() {
  // Asked before the switch, which closes the very screens it looks for.
  const bool reads = isReading();
  if (reads) setWindowMode(CHAT_WINDOW_DEFAULT);
  return reads;
}

void Chatting_Mgr::closeOthers() {
  for (const ChatWindow& window : WINDOWS)
    if (window.mode != m_windowMode) close(window);
}

// The name must be set before the mode: setChattingMode begins the line anew on an open screen,
// and without a name it would ask for one.
void Chatting_Mgr::SetPrivateChattingMode(const std::string& name) {
  setWindowMode(CHAT_WINDOW_INPUT);
  if (!input()) return;
  input()->setTalkwhisperUserId(name);
  input()->setChattingMode(ChattingInput_UI::WHISPER);
  input()->setPrivateInputMode(ChattingInput_UI::PRIVATE_INPUT_MESSAGE);
}

void Chatting_Mgr::onOpenPopup() {
  if (m_windowMode == CHAT_WINDOW_SHOWMESSAGE && window()) window()->OpenPopup();
}

bool Chatting_Mgr::isActive() const { return std::any_of(std::begin(WINDOWS), std::end(WINDOWS), isOpen); }

// The screen need not be open for this, just awake.
std::uint32_t Chatting_Mgr::GetID() const {
  for (const ChatWindow& window : WINDOWS)
    if (const kv_CoreLayerUI* const screen = kv_AwakeScreen<kv_CoreLayerUI>(window.screen);
        screen && window.mode == m_windowMode)
      return screen->GetID();
  return 0;
}

// The mode stays as it was, so isReading turns false while m_windowMode still names the closed
// screen.
void Chatting_Mgr::DeActiveCurrentChattingUI() {
  for (const ChatWindow& window : WINDOWS)
    if (window.mode == m_windowMode && window.mode != CHAT_WINDOW_DEFAULT) close(window);
}

void Chatting_Mgr::DeActiveAllChattingUI() {
  for (const ChatWindow& window : WINDOWS) close(window);
  refreshChannel();
}
