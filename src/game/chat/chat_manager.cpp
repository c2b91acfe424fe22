#include "game/chat/chat_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "platform/trace.h"
#include "ui/ui_mgr.h"

namespace {

struct ChatWindow {
  int mode;
  UIFileCID screen;
};
constexpr ChatWindow WINDOWS[] = {{Chatting_Mgr::CHAT_WINDOW_DEFAULT, UIFileCID::ChattingDefault},
                                  {Chatting_Mgr::CHAT_WINDOW_INPUT, UIFileCID::ChattingInput},
                                  {Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE, UIFileCID::ChattingMain}};

bool isOpen(const ChatWindow& window) { return kv_UIMgr::INST->ckey_isActivated(window.screen); }

void close(const ChatWindow& window) {
  if (isOpen(window)) kv_UIMgr::INST->ckey_deActive(window.screen);
}

}  // namespace

Chatting_Mgr& Chatting_Mgr::INST() {
  static Chatting_Mgr manager;
  return manager;
}

void Chatting_Mgr::SetPushChattingMsg(const std::string& name, const std::string& text, int channel, int messageType) {
  platform::trace(fmt::format("chat({},{},{},{})", name, text, channel, messageType));
}

void Chatting_Mgr::setWindowMode(int mode) {
  m_windowMode = mode;
  for (const ChatWindow& window : WINDOWS) {
    if (window.mode == mode) kv_UIMgr::INST->ckey_active(window.screen);
    else close(window);
  }
}

bool Chatting_Mgr::isActive() const { return std::any_of(std::begin(WINDOWS), std::end(WINDOWS), isOpen); }

void Chatting_Mgr::DeActiveCurrentChattingUI() {
  for (const ChatWindow& window : WINDOWS)
    if (window.mode == m_windowMode && window.mode != CHAT_WINDOW_DEFAULT) close(window);
}

void Chatting_Mgr::DeActiveAllChattingUI() {
  for (const ChatWindow& window : WINDOWS) close(window);
}
