#pragma once

#include <string>

// The lines of the chat's channels. So far a line is only traced.
class Chatting_Mgr final {
 public:
  enum : int { E_CHAT_TYPE_UNDEFINED = -1, E_CHAT_TYPE_COMMON, E_CHAT_TYPE_GUILD, E_CHAT_TYPE_COUNT };
  enum : int { PRIVATE_MESSAGE = 1, GLOBAL_MESSAGE, SYSTEM_MESSAGE };
  enum : int { CHAT_WINDOW_NONE, CHAT_WINDOW_DEFAULT, CHAT_WINDOW_INPUT, CHAT_WINDOW_SHOWMESSAGE, CHAT_WINDOW_MAX };

  static Chatting_Mgr& INST();
  void Initialize() {}
  void SetPushChattingMsg(const std::string& name, const std::string& text, int channel,
                          int messageType = GLOBAL_MESSAGE);

  // --- Which of the three chat screens is open ---

  int windowMode() const { return m_windowMode; }
  void setWindowMode(int mode);      // opens that mode's screen and closes the others
  bool isActive() const;             // one of them is open
  void DeActiveCurrentChattingUI();  // the small box stays
  void DeActiveAllChattingUI();

 private:
  int m_windowMode = CHAT_WINDOW_NONE;
};
