#pragma once

#include <string>

// The lines of the chat's channels. So far a line is only traced.
class Chatting_Mgr final {
 public:
  enum : int { E_CHAT_TYPE_UNDEFINED = -1, E_CHAT_TYPE_COMMON, E_CHAT_TYPE_GUILD, E_CHAT_TYPE_COUNT };
  enum : int { PRIVATE_MESSAGE = 1, GLOBAL_MESSAGE, SYSTEM_MESSAGE };

  static Chatting_Mgr& INST();
  void Initialize() {}
  void DeActiveCurrentChattingUI() {}
  void SetPushChattingMsg(const std::string& name, const std::string& text, int channel,
                          int messageType = GLOBAL_MESSAGE);
};
