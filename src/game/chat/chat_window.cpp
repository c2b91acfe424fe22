#include "game/chat/chat_window.h"

#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "game/battle/step_mission_play.h"
#include "game/chat/chat_input.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/fillers/panel.h"
#include "game/guild/guild_manager.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::childAt;
using qd_UIDataSettingHelper::SetEnableUI;

namespace {

constexpr const char* CHANNEL_WORDS[] = {"common", "guild"};
constexpr int BELOW_POPUP = 30;  // at the lower edge of the view

Chatting_Mgr& chat() { return Chatting_Mgr::INST(); }

void show(kv_CoreControl& control, bool isShown) {
  SetEnableUI(&control, isShown);
  control.SetEnable(isShown);
}

}  // namespace

// --- The window ---

void ChattingMain_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { leaveFor(Chatting_Mgr::CHAT_WINDOW_DEFAULT); }}));
  bindChannels();
  m_phrases.bind(*this, kv_ConstVars::CHATTINGMAIN_INSTANT_MSG_LIST_CNT_MAX,
                 {this, [this](const std::string& phrase) { say(phrase); }});
  bindPopup();
  onClick("btn_close", [this] { leaveFor(Chatting_Mgr::CHAT_WINDOW_DEFAULT); });
  onClick("btn_chat_input", [this] { leaveFor(Chatting_Mgr::CHAT_WINDOW_INPUT); });
}

void ChattingMain_UI::bindChannels() {
  for (int i = 0; i < CHANNELS; ++i) {
    const std::string word = CHANNEL_WORDS[i];
    Channel& channel = m_channels[std::size_t(i)];
    bind("list_chat_msg_" + word, channel.list);
    bind("btn_tab_" + word, channel.tab);
    channel.list->setItemRendererClass<kv_TileChattingDefaultMsgBox>();
    onClick("btn_tab_" + word, [this, i] { applyChannel(i); });
  }
}

void ChattingMain_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const bool hasGuild = qd_GuildManager::IsJoinedGuild();
  SetEnableUI(m_channels[Chatting_Mgr::E_CHAT_TYPE_GUILD].tab.get(), hasGuild);
  const bool isCommonOnly = !hasGuild || Step_MissionPlay::running();
  applyChannel(isCommonOnly ? int(Chatting_Mgr::E_CHAT_TYPE_COMMON) : chat().CurrentChat(), true);
}

void ChattingMain_UI::DeActivatingCall() {
  ClosePopup();
  m_phrases.hide();
  kv_CoreLayerUI::DeActivatingCall();
}

void ChattingMain_UI::leaveFor(int windowMode) {
  chat().DeActiveCurrentChattingUI();
  chat().setWindowMode(windowMode);
}

// --- The lines ---

void ChattingMain_UI::applyChannel(int chosen, bool isForced) {
  if (chosen < 0 || (chosen == chat().CurrentChat() && !isForced)) return;
  chat().setCurrentChat(chosen);
  ClosePopup();
  for (int i = 0; i < CHANNELS; ++i) {
    Channel& channel = m_channels[std::size_t(i)];
    channel.tab->SetEnable(i != chosen);  // an open tab is a disabled button
    show(*channel.list, i == chosen);
    if (i == chosen && channel.isStale) fill(channel);
  }
}

// The other list is filled once it shows.
void ChattingMain_UI::SetChattingMsg(const ChatLines& lines, int type) {
  if (IsGone()) return;
  const int index = type < 0 ? chat().CurrentChat() : type;
  Channel& channel = m_channels.at(std::size_t(index));
  channel.lines = lines;
  channel.isStale = true;
  if (index == chat().CurrentChat()) fill(channel);
}

void ChattingMain_UI::fill(Channel& channel) {
  channel.isStale = false;
  channel.list->DataProvider().Set(channel.lines);
  const int count = int(channel.lines.size());
  if (count == channel.scrolledFor || count <= kv_ConstVars::CHATTINGMAIN_NUM_SHOWMSG) return;
  channel.scrolledFor = count;
  channel.list->setVerticalScrollPosition(channel.list->maxVerticalScrollPosition());
}

// --- The popup of a name ---

void ChattingMain_UI::bindPopup() {
  bind("popup_clickid", m_popup);
  for (const Action action : {INVITATION_FRIEND, TALK_WHISPER, DISPDATA, BLOCK_USER})
    if (auto* const button = childAt<kv_BitmapButton>(m_popup.get(), action))
      button->SetEventFormHandler(kv_EventType_UIEvent::CLICK, {this, [this, action] { act(action); }});
  show(*m_popup, false);
}

void ChattingMain_UI::OpenPopup() {
  ClosePopup();
  const kv_ListControl& list = *m_channels.at(std::size_t(chat().CurrentChat())).list;
  const int line = list.selectedIndex();
  auto* const tile = line < 0 ? nullptr : list.GetItemRenderer<kv_TileChattingDefaultMsgBox>(line);
  if (!tile || tile->dataIndex != line) return;
  const auto place = tile->LocalToGlobal({double(tile->local_x() + tile->highlightWidth()),
                                          tile->local_y() + tile->height() / 2.0});
  if (!place) return;
  m_chosenName = tile->OriginID();
  m_chosenLine = line;
  tile->highlight(true);

  const double viewHeight = kv_EngineINST->GetViewPort().height;
  const double lowest = viewHeight - BELOW_POPUP - m_popup->height();
  const double top = place->y + m_popup->height() >= viewHeight ? lowest : place->y;
  const kv_Point corner = GlobalToLocal({place->x, top});
  m_popup->MoveTo(int(corner.x), int(corner.y));
  show(*m_popup, true);
}

void ChattingMain_UI::ClosePopup() {
  show(*m_popup, false);
  for (const Channel& channel : m_channels)
    if (auto* const tile = channel.list->GetItemRenderer<kv_TileChattingDefaultMsgBox>(m_chosenLine))
      tile->highlight(false);
  m_chosenName.clear();
  m_chosenLine = -1;
}

void ChattingMain_UI::act(Action action) {
  if (action == BLOCK_USER) return ClosePopup();
  if (m_chosenName.empty()) return;
  if (action == INVITATION_FRIEND)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CONTACT_REQ{.m_wstrUserName = m_chosenName});
  if (action == DISPDATA)
    kv_NetworkUtil::CurrentSocket().Send(CPacket_OTHER_USER_INFO_REQ{.m_wstrOtherUserName = m_chosenName});
  if (action == TALK_WHISPER) whisper();
}

void ChattingMain_UI::whisper() {
  auto* const input = kv_AwakeScreen<ChatInputReceiver>(UIFileCID::ChattingInput);
  if (!input) return;
  input->setTalkwhisperUserId(m_chosenName);
  leaveFor(Chatting_Mgr::CHAT_WINDOW_INPUT);
  input->setChattingMode(ChatInputReceiver::WHISPER);
}

// --- Phrases ---

// It shows when it comes back from the server.
void ChattingMain_UI::say(const std::string& phrase) {
  if (!m_floodGuard.maySend()) return;
  if (chat().CurrentChat() == Chatting_Mgr::E_CHAT_TYPE_GUILD)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_CHAT_REQ{phrase});
  else kv_NetworkUtil::CurrentSocket().Send(CPacket_CHAT_MESSAGE_REQ{phrase});
}
