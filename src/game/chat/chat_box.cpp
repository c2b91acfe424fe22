#include "game/chat/chat_box.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "data/constants/const_vars.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/panel.h"
#include "game/scenes/hud/hud_manager.h"
#include "game/town/step_hometown.h"
#include "game/town/step_metropolis.h"
#include "protocol/messages/channel_messages.h"
#include "protocol/network_util.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

void ChattingDefault_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetBackKey(BackKeyHelper::BackKeyContinueNone());
  bind("list_chat_msg", m_listChatMsg);
  m_listChatMsg->setItemRendererClass<kv_TileChattingMsgBox>();
  m_listChatMsg->DataProvider().Set(ChatLines{kv_Make<kv_TileChattingData>()});
  onClick("list_chat_msg", [this] { openWindow(); });
  bindOptional("btn_channel", m_btnChannelInfoUIActive);
  if (m_btnChannelInfoUIActive) onClick("btn_channel", [this] { chooseChannel(); });
  if (m_nChannel > 0) SetChannelBtnIndex(m_nChannel);
}

void ChattingDefault_UI::SetCurrentMsg(const std::string& markedId, const std::string& markedText) {
  if (IsGone()) return;
  const auto line = kv_Make<kv_TileChattingData>();
  line->strUserId = markedId;
  line->strChatMessage = markedText;
  line->eChatUIType = kv_TileChattingData::BOX_ROW;
  m_listChatMsg->DataProvider().Set(ChatLines{line});
}

void ChattingDefault_UI::openWindow() {
  if (HudItem* const button = HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT)) button->setNotiCount(0);
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
}

// --- The channel's button ---

void ChattingDefault_UI::SetChannelBtnIndex(int channel) {
  m_nChannel = channel;
  if (m_btnChannelInfoUIActive) qd_UIHelper::SetTextAll(*m_btnChannelInfoUIActive, fmt::format("Ch. {}", channel));
}

void ChattingDefault_UI::CheckChannelButtonEnable() {
  if (!m_btnChannelInfoUIActive) return;
  const bool isAtHome = Step_Hometown::running() != nullptr;
  if (isAtHome) qd_UIHelper::SetTextAll(*m_btnChannelInfoUIActive, "");
  m_btnChannelInfoUIActive->SetEnable(!isAtHome);
}

void ChattingDefault_UI::chooseChannel() {
  if (!Step_MetroPolis::running()) return;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CHANNEL_INFO_REQ{});
  kv_UIMgr::INST->ckey_active(UIFileCID::ChannelUI);
}

// --- The row ---

void kv_TileChattingMsgBox::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("label_userid", m_name);
  bind("label_:", m_colon);
  bind("label_usermsg", m_text);
  bind("sliceback", m_back);
}

void kv_TileChattingMsgBox::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const line = dataAs<kv_TileChattingData>();
  const bool hasLine = line && !line->strUserId.empty();
  qd_UIDataSettingHelper::SetEnableUI(this, hasLine);
  if (!hasLine) return;

  const int gap = kv_ConstVars::TILECHATTINGMSGBOX_PADDING_USERIDFONT_WIDTH;
  const int room = m_back->width();
  const auto placeAfter = [&](const kv_TextLabel& before, kv_TextLabel& label) {
    label.setLocal_x(before.local_x() + before.width() + gap);
  };
  m_name->setWidth(room);
  m_name->setText(line->strUserId);
  m_name->setWidth(kv_ToInt(std::ceil(m_name->Field().textWidth())) + gap);
  m_colon->setText(":");
  placeAfter(*m_name, *m_colon);
  placeAfter(*m_colon, *m_text);
  m_text->setWidth(std::max(room - m_text->local_x(), 0));
  const bool isShort = line->eChatUIType == kv_TileChattingData::BOX_ROW;
  m_text->setText(isShort ? ChatMarkup::shorten(line->strChatMessage) : line->strChatMessage);
}
