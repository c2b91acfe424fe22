#include "game/friends/friend_code_popup.h"

#include "base/events/event_helper.h"
#include "game/friends/friend_code_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"

FriendCodePopup_UI::FriendCodePopup_UI() {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void FriendCodePopup_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  CodeFields::Inputs inputs;
  for (std::size_t place = 0; place < inputs.size(); ++place)
    bind("input_code_0" + std::to_string(place + 1), inputs[place]);
  m_fields.bind(std::move(inputs));
  onClick("btn_confirm", [this] { confirm(); });
  onClick("btn_skip", [this] {
    FriendCodeHelper::friendCodeInput = true;
    close();
  });
  onClick("btn_close", [this] { close(); });
}

void FriendCodePopup_UI::setVisibleMode(int mode, kv_Call<> onDone) {
  m_onDone = std::move(onDone);
  if (mode < CHARACTER_MAKING_COMPLETE || mode > CONFIRM_MODE) return;
  const qd_UIDataSettingHelper::Panel panel(this);
  panel.enable("btn_skip", mode != CONFIRM_MODE);
  panel.enable("btn_close", mode == CONFIRM_MODE);
}

void FriendCodePopup_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  m_fields.takePastes();
}

void FriendCodePopup_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  m_fields.releasePastes();
  if (m_endOfWait == -1) takeOnDone()();
  m_fields.clear();
}

// A server that never answers holds nobody up. After a lost connection the next login leads on.
void FriendCodePopup_UI::confirm() {
  constexpr double LONGEST_WAIT_MS = 5000;
  const auto stopWaiting = [this] {
    const bool isOnline = kv_NetworkUtil::PhysicalSocket().Connected();
    if (isOnline && !Step_RestoreDisconnecting::DoingRestoreDisconnecting()) takeOnDone()();
    else m_endOfWait = -1;
  };
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_REGISTER_FRIEND_CODE_REQ{m_fields.code()})) {
    qd_LoadingBarHelper::StartSemiLoading();
    m_endOfWait = qd_EventHelper::DispatchEvent(LONGEST_WAIT_MS, {this, stopWaiting});
  }
  close();
}

kv_Call<> FriendCodePopup_UI::takeOnDone() {
  if (const int wait = std::exchange(m_endOfWait, -1); wait != -1) {
    qd_EventHelper::CancelEvent(wait);
    qd_LoadingBarHelper::EndSemiLoading();
  }
  return std::exchange(m_onDone, nullptr);
}
