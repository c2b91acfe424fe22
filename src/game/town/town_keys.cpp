/*
 * During a talk no key gets through; otherwise the chat hears each key before the back key closes
 * the menu, or failing that the chat window.
 */
#include "game/town/town_keys.h"

#include "engine/keyboard.h"
#include "game/chat/chat_manager.h"
#include "game/menu/navi_handler.h"
#include "game/story/information_manager.h"
#include "ui/screens/back_key.h"
#include "ui/ui_mgr.h"

bool answerTownKeys(const kv_Keyboard& keyboard) {
  if (kv_InformationManager::isTalking()) return false;
  Chatting_Mgr& chat = Chatting_Mgr::INST();
  chat.answerKey(keyboard);
  if (!keyboard.IsKeyUpOnce(kv_BackKey::KEY)) return false;
  if (!NaviHandler::INSTANCE().IsRoot()) return NaviHandler::INSTANCE().OnUI_Root(), false;
  return !chat.leaveWindow();
}

kv_Call<> unlessCovered(kv_Call<> action) {
  // Tested when the action runs, not when it is reserved.
  return [action = std::move(action)] {
    if (!kv_UIMgr::INST->isPageOpen()) action();
  };
}
