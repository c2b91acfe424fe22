#include "game/chat/chat_manager.h"

#include <fmt/format.h>

#include "platform/trace.h"

Chatting_Mgr& Chatting_Mgr::INST() {
  static Chatting_Mgr manager;
  return manager;
}

void Chatting_Mgr::SetPushChattingMsg(const std::string& name, const std::string& text, int channel, int messageType) {
  platform::trace(fmt::format("chat({},{},{},{})", name, text, channel, messageType));
}
