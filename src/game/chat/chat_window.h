#pragma once

#include <array>

#include "game/chat/chat_line.h"
#include "game/chat/flood_guard.h"
#include "game/chat/phrase_pager.h"
#include "ui/controls/group.h"
#include "ui/lists/list_control.h"
#include "ui/screens/layer_ui.h"

// The chat window: the lines of both channels under two tabs, phrases that are said with a tap, and a popup beside a
// tapped name.
class ChattingMain_UI final : public kv_CoreLayerUI {
 public:
  void SetChattingMsg(const ChatLines& lines, int type = -1);  // -1: of the channel that shows
  void OpenPopup();                                            // at the selected line

 private:
  static constexpr int CHANNELS = 2;
  enum Action { INVITATION_FRIEND = 1, TALK_WHISPER, DISPDATA, BLOCK_USER };  // the popup's buttons, by their places

  struct Channel {
    kv_Ref<kv_ListControl> list;
    kv_Ref<kv_CoreControl> tab;
    ChatLines lines;
    bool isStale = false;  // the list does not have them yet
    int scrolledFor = 0;   // so many lines
  };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void bindChannels();
  void bindPopup();
  void leaveFor(int windowMode);
  void applyChannel(int channel, bool isForced = false);
  void fill(Channel& channel);

  void ClosePopup();
  void act(Action action);
  void whisper();

  void say(const std::string& phrase);

  std::array<Channel, CHANNELS> m_channels;
  kv_Ref<kv_Group> m_popup;
  PhrasePager m_phrases;
  std::string m_chosenName;     // whose popup is open. His line may move on meanwhile
  int m_chosenLine = -1;
  FloodGuard m_floodGuard;
};
