#pragma once

#include "game/chat/chat_line.h"

// What others ask of the screen UIFileCID::ChattingInput.
class ChatInputReceiver {
 public:
  enum : int { CHAT, WHISPER };
  enum : int { NONE, PRIVATE_INPUT_ID, PRIVATE_INPUT_MESSAGE };  // what is being typed of a whisper

  virtual void SetChattingMsg(const ChatLines& lines, int channel) = 0;
  virtual void setTalkwhisperUserId(const std::string& name) = 0;
  virtual void setChattingMode(int mode) = 0;
  virtual void setPrivateInputMode(int mode) = 0;

 protected:
  ~ChatInputReceiver() = default;
};
