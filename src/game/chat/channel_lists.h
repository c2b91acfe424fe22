#pragma once

#include <array>

#include "game/chat/chat_line.h"
#include "ui/lists/list_control.h"

class kv_TileChattingDefaultMsgBox;

// The lines of both channels under two tabs. It is a member of its screen, whose document has "list_chat_msg_common",
// "btn_tab_common" and the same two for "guild".
class ChannelLists {
 public:
  // A list scrolls to its newest line once it has more than are in view.
  void bind(kv_CoreLayerUI& screen, int linesInView, kv_Call<> onChosen);
  void open();    // with the screen: in a mission on the common channel
  void update();  // whoever is in no guild has only that

  void SetChattingMsg(const ChatLines& lines, int type);  // -1: of the channel that shows
  void scrollToNewest();
  kv_TileChattingDefaultMsgBox* selectedLine();  // null when it is out of view

 private:
  struct Channel {
    kv_Ref<kv_ListControl> list;
    kv_Ref<kv_CoreControl> tab;
    ChatLines lines;
    bool isStale = false;  // the list does not have them yet
    int scrolledFor = 0;   // so many lines
  };

  void choose(int channel, bool isForced = false);
  Channel& shown();
  void fillShown();

  std::array<Channel, 2> m_channels;
  int m_linesInView = 0;
  kv_Call<> m_onChosen;
};
