/*
 * Runs the chat window with its lists, its phrases and the popup beside a name. Opening and
 * closing go through Chatting_Mgr::setWindowMode, whether the close button, the back key or the
 * menu asks for it. The popup has a state of its own: OpenPopup stores the name and the row of the
 * selected line, act works on that name, and ClosePopup forgets both. Lines and pages are left to
 * m_channels and m_phrases, which InitializedCall binds before the popup.
 */
#include "game/chat/chat_window.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/scenes/panel.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

static constexpr int BELOW_POPUP = 30;  // at the lower edge of the view

// --- The window ---

void ChattingMain_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  outlivesPages = true;
  const auto leave = [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT); };
  SetBackKey(BackKeyHelper::BackKeyBreakFunction(leave));
  onClick("btn_close", leave);
  onClick("btn_chat_input", [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT); });
  m_channels.bind(*this, kv_ConstVars::CHATTINGMAIN_NUM_SHOWMSG, {this, [this] { ClosePopup(); }});
  // maySend counts the phrase as sent and tells the player itself when it refuses, so it is asked
  // once, right before Say.
  m_phrases.bind(*this, kv_ConstVars::CHATTINGMAIN_INSTANT_MSG_LIST_CNT_MAX, {this, [this](const std::string& phrase) {
                                                                                if (m_floodGuard.maySend())
                                                                                  Chatting_Mgr::INST().Say(phrase);
                                                                              }});
  bindPopup();
}

void ChattingMain_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_channels.open();
}

// Nobody is told that it closes.
void ChattingMain_UI::DeActivatingCall() {
  // Without this the popup and the phrases would still be open when the window is shown again.
  ClosePopup();
  m_phrases.hide();
}

void ChattingMain_UI::onMenu(int) {
  const auto isOpen = [](UIFileCID id) { return kv_UIMgr::INST->ckey_isActivated(id); };
  if (isOpen(UIFileCID::ChattingInput)) return;
  const bool closes = isOpen(UIFileCID::ChattingMain);
  Chatting_Mgr::INST().setWindowMode(closes ? Chatting_Mgr::CHAT_WINDOW_DEFAULT
                                            : Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
}

void ChattingMain_UI::SetChattingMsg(const ChatLines& lines, int type) {
  if (!IsGone()) m_channels.SetChattingMsg(lines, type);
}

// --- The popup of a name ---

void ChattingMain_UI::bindPopup() {
  bind("popup_clickid", m_popup);
  // The values of Action are also places among the popup's children, so the enum has to follow the
  // order in the document. A place without a button is passed over.
  for (const Action action : {INVITATION_FRIEND, TALK_WHISPER, DISPDATA, BLOCK_USER})
    if (auto* const button = qd_UIDataSettingHelper::childAt<kv_BitmapButton>(m_popup.get(), action))
      button->setEvt_click({this, [this, action] { act(action); }});
  SetEnableUI(m_popup.get(), false);
}

void ChattingMain_UI::OpenPopup() {
  // Takes the highlight from the row chosen before. If no line is selected, the popup simply stays
  // closed.
  ClosePopup();
  auto* const row = m_channels.selectedLine();
  if (!row) return;
  const auto place =
      row->LocalToGlobal({double(row->local_x() + row->highlightWidth()), row->local_y() + row->height() / 2.0});
  if (!place) return;
  m_chosenName = row->OriginID();
  m_chosenRow = row;
  row->highlight(true);

  const double viewHeight = kv_EngineINST->GetViewPort().height;
  const double lowest = viewHeight - BELOW_POPUP - m_popup->height();
  // Moves the popup up only if it would reach the lower edge. In a view 720 high, a popup of 200
  // at 560 would end at 760, so it goes to 720 - 30 - 200 = 490; at 400 it ends at 600 and stays.
  const double top = place->y + m_popup->height() >= viewHeight ? lowest : place->y;
  // The place was worked out in the view's coordinates, but MoveTo wants those of the window.
  const kv_Point corner = GlobalToLocal({place->x, top});
  m_popup->MoveTo(int(corner.x), int(corner.y));
  SetEnableUI(m_popup.get(), true);
}

void ChattingMain_UI::ClosePopup() {
  SetEnableUI(m_popup.get(), false);
  // The row is held weakly, as the list may have dropped it by now; lock then gives null and there
  // is no highlight to take back.
  if (const auto row = std::exchange(m_chosenRow, {}).lock()) row->highlight(false);
  m_chosenName.clear();
}

void ChattingMain_UI::act(Action action) {
  if (action == BLOCK_USER) return ClosePopup();
  // The name is empty whenever no popup is open, so nothing is sent without an addressee.
  if (m_chosenName.empty()) return;
  if (action == INVITATION_FRIEND)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CONTACT_REQ{.m_wstrUserName = m_chosenName});
  if (action == DISPDATA)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{.m_wstrOtherUserName = m_chosenName});
  // Passes a copy, so that the argument stays whole even if the popup closes during the call and
  // clears m_chosenName.
  if (action == TALK_WHISPER) Chatting_Mgr::INST().SetPrivateChattingMode(std::string(m_chosenName));
}
