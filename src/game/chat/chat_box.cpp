#include "game/chat/chat_box.h"

#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/scenes/navigation/navi_manager.h"
#include "game/town/editing/step_hometown_build_base.h"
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
  onClick("list_chat_msg", [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE); });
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

void ChattingDefault_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  const bool isFree = !isInTheWay();
  SetVisible_NoAnim(isFree);
  inputchildren = isFree;
}

// Of the menu's lower bar or the list of what can be built, or of a page or a window that it would lie over.
bool ChattingDefault_UI::isInTheWay() const {
  if (NaviManager::INSTANCE().GetActiveNode(NaviNodeType::BottomContainer)) return true;
  if (kv_EngineINST->FindFromClass<Step_HometownBuildBase>()) return true;
  for (const auto& screen : kv_UIMgr::INST->ActivatedUIs()) {
    if (screen.get() == this) break;
    if (screen->IsFullScreen() || !screen->modeless) return true;
  }
  return false;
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
