/*
 * Keeps the lines of both channels and gives a list its lines only while it shows. New lines are
 * stored with their channel and marked stale; the open channel is filled at once, the other when
 * choose switches to it. Which one is open is held by Chatting_Mgr and not here, so choose writes
 * it there before it asks for the shown channel. bind must come first, as the other methods work
 * on the controls it finds.
 */
#include "game/chat/channel_lists.h"

#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"

using qd_UIDataSettingHelper::SetEnableUI;

// In the order of the E_CHAT_TYPE values, since a place in this array serves both as index into
// m_channels and as the chat type given to choose.
static constexpr const char* CHANNEL_WORDS[] = {"common", "guild"};

void ChannelLists::bind(kv_CoreLayerUI& screen, int linesInView, kv_Call<> onChosen) {
  m_linesInView = linesInView;
  m_onChosen = std::move(onChosen);
  for (std::size_t i = 0; i < std::size(CHANNEL_WORDS); ++i) {
    const std::string word = CHANNEL_WORDS[i];
    Channel& channel = m_channels[i];
    screen.bind("list_chat_msg_" + word, channel.list);
    screen.bind("btn_tab_" + word, channel.tab);
    channel.list->setItemRendererClass<kv_TileChattingDefaultMsgBox>();
    screen.onClick("btn_tab_" + word, [this, i] { choose(int(i)); });
  }
}

void ChannelLists::open() {
  update();
  if (GamePlace::here() == GamePlace::MISSION) Chatting_Mgr::INST().setCurrentChat(Chatting_Mgr::E_CHAT_TYPE_COMMON);
  // Forced, because the current chat may already be the right one while the tabs and lists have
  // not been set to it yet.
  choose(Chatting_Mgr::INST().CurrentChat(), true);
}

void ChannelLists::update() {
  const bool hasGuild = kv_UserDB::GuildModel().isMember();
  SetEnableUI(m_channels[Chatting_Mgr::E_CHAT_TYPE_GUILD].tab.get(), hasGuild);
  if (!hasGuild) choose(Chatting_Mgr::E_CHAT_TYPE_COMMON);
}

void ChannelLists::choose(int chosen, bool isForced) {
  if (chosen == Chatting_Mgr::INST().CurrentChat() && !isForced) return;
  Chatting_Mgr::INST().setCurrentChat(chosen);
  for (std::size_t i = 0; i < m_channels.size(); ++i) {
    const bool isChosen = int(i) == chosen;
    m_channels[i].tab->SetEnable(!isChosen);  // an open tab is a disabled button
    SetEnableUI(m_channels[i].list.get(), isChosen);
  }
  if (shown().isStale) fillShown();
  m_onChosen();
}

ChannelLists::Channel& ChannelLists::shown() { return m_channels.at(std::size_t(Chatting_Mgr::INST().CurrentChat())); }

// The other list is filled once it shows.
void ChannelLists::SetChattingMsg(const ChatLines& lines, int type) {
  Channel& channel = m_channels.at(std::size_t(type < 0 ? Chatting_Mgr::INST().CurrentChat() : type));
  channel.lines = lines;
  channel.isStale = true;
  if (&channel == &shown()) fillShown();
}

void ChannelLists::fillShown() {
  Channel& channel = shown();
  channel.isStale = false;
  channel.list->DataProvider().Set(channel.lines);
  const int count = int(channel.lines.size());
  // With 6 lines in view, 6 lines need no scrolling and 7 scroll to the end. Filling again with 7
  // does not scroll, and 8 do once more.
  if (count == channel.scrolledFor || count <= m_linesInView) return;
  channel.scrolledFor = count;
  scrollToNewest();
}

void ChannelLists::scrollToNewest() {
  kv_ListControl& list = *shown().list;
  list.setVerticalScrollPosition(list.maxVerticalScrollPosition());
}

kv_TileChattingDefaultMsgBox* ChannelLists::selectedLine() {
  const kv_ListControl& list = *shown().list;
  const int line = list.selectedIndex();
  auto* const tile = line < 0 ? nullptr : list.GetItemRenderer<kv_TileChattingDefaultMsgBox>(line);
  // The tile found may carry another line than the selected one, so it counts only if its own
  // index agrees.
  return tile && tile->dataIndex == line ? tile : nullptr;
}
