/*
 * Runs the common course of a result popup: the effect starts on opening, the buttons and the back
 * key all end in finish, and closing stops what plays on the frame.
 */
#include "game/party/result_popup.h"

#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/party/cut_in.h"

ResultPopup::ResultPopup(int effectKey, std::string frame) : m_effectKey(effectKey), m_frame(std::move(frame)) {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { finish(false); }}));
}

void ResultPopup::InitializedCall() {
  SetUseItemDetailView();
  onClick("btn_close", [this] { finish(false); });
  if (FindCustomId("btn_continue")) onClick("btn_continue", [this] { finish(true); });
}

void ResultPopup::ActivedCall() {
  Popup_UI::ActivedCall();
  if (m_effectKey != 0) playEffect(m_effectKey);
}

void ResultPopup::DeActivatingCall() {
  Popup_UI::DeActivatingCall();
  // The effect manager may already be gone by the time a popup closes, hence the test.
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(&FindCustomId_Safety(m_frame));
}

void ResultPopup::playEffect(int effectKey) {
  playInMiddle(&FindCustomId_Safety(m_frame), effectKey, DepthType::back, true);
}

// Finished runs before close, while the popup is still open.
void ResultPopup::finish(bool continues) {
  Finished(continues);
  close();
}
