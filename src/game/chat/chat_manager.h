#pragma once

#include <array>

#include "base/events/event_dispatcher.h"
#include "game/chat/chat_line.h"

class kv_Keyboard;

// The lines of the chat's channels, kept for the whole run, and which of the three chat screens is open: the small box
// of the HUD, the window with all lines, or the screen where the player writes. Those three are awake from the start,
// and get each line from here.
//   Chatting_Mgr::INST().SetPushChattingMsg(name, text, Chatting_Mgr::E_CHAT_TYPE_GUILD);
class Chatting_Mgr final : public kv_EventDispatcher {
 public:
  enum : int { E_CHAT_TYPE_UNDEFINED = -1, E_CHAT_TYPE_COMMON, E_CHAT_TYPE_GUILD, E_CHAT_TYPE_COUNT };
  enum : int { PRIVATE_MESSAGE = 1, GLOBAL_MESSAGE, SYSTEM_MESSAGE };
  enum : int { CHAT_WINDOW_NONE, CHAT_WINDOW_DEFAULT, CHAT_WINDOW_INPUT, CHAT_WINDOW_SHOWMESSAGE, CHAT_WINDOW_MAX };
  enum : int { OTHER_FONT_COLOR = 1, MY_ID_FONT_COLOR, WHISPER_ID_FONT_COLOR, SYSTEM_FONT_COLOR, GUILD_FONT_COLOR };

  static Chatting_Mgr& INST();  // its first use wakes the screens
  static void reset();
  void Initialize();  // once the tables and the texts are there
  void dispose() override;

  // --- Lines. Each channel keeps its last CHATTINGMGR_MAX. ---

  void SetPushChattingMsg(const std::string& name, const std::string& text, int channel,
                          int messageType = GLOBAL_MESSAGE);
  const ChatLines& GetListUserIdMsg(int channel) const { return m_lines.at(std::size_t(channel)); }

  int CurrentChat() const { return m_currentChat; }  // the channel that the screens show
  void setCurrentChat(int channel) { m_currentChat = channel; }
  // In the channel that shows, unless another is named. It shows when it comes back from the server.
  void Say(const std::string& line, int channel = E_CHAT_TYPE_UNDEFINED) const;

  // --- What can be said with a tap. The second is for missions. ---

  const std::vector<std::string>& InstantMsgUsual() const { return m_usualPhrases; }
  const std::vector<std::string>& InstantMsgMission() const { return m_missionPhrases; }

  // --- Which of the three screens is open ---

  void setWindowMode(int mode);                          // opens that mode's screen and closes the others
  void answerKey(const kv_Keyboard& keyboard);           // the towns' chat key: to write, or back to the small box
  bool leaveWindow();                                    // back to the small box; false when only that was open
  void SetPrivateChattingMode(const std::string& name);  // to whisper to that player
  bool isActive() const;                                 // one of them is open
  std::uint32_t GetID() const;                           // of the present mode's screen; 0 when there is none
  void DeActiveCurrentChattingUI();                      // the small box stays
  void DeActiveAllChattingUI();

 private:
  void wakeScreens();
  void onOpenPopup();
  void fillScreen();
  void showNewest();
  void closeOthers();

  std::array<ChatLines, E_CHAT_TYPE_COUNT> m_lines;
  int m_currentChat = E_CHAT_TYPE_COMMON;
  std::vector<std::string> m_usualPhrases, m_missionPhrases;
  int m_windowMode = CHAT_WINDOW_NONE;
};
