#pragma once

#include "game/chat/channel_lists.h"
#include "game/chat/flood_guard.h"
#include "game/chat/phrase_pager.h"
#include "game/menu/menu_screen.h"

// The chat window: the lines of both channels under two tabs, phrases that are said with a tap, and a popup beside a
// tapped name.
class ChattingMain_UI final : public kv_CoreLayerUI, public MenuScreen {
 public:
  void SetChattingMsg(const ChatLines& lines, int type = -1);  // -1: of the channel that shows
  void onMenu(int) override;                                   // opens or closes, but not while the player writes
  void OpenPopup();                                            // at the selected line

 private:
  enum Action { INVITATION_FRIEND = 1, TALK_WHISPER, DISPDATA, BLOCK_USER };  // the popup's buttons, by their places

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override { m_channels.update(); }

  void bindPopup();
  void ClosePopup();
  void act(Action action);

  ChannelLists m_channels;
  kv_Ref<kv_Group> m_popup;
  PhrasePager m_phrases;
  std::string m_chosenName;  // whose popup is open. Another line may stand in the row meanwhile
  kv_Weak<kv_TileChattingDefaultMsgBox> m_chosenRow;
  FloodGuard m_floodGuard;
};
