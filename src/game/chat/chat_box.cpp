#include "game/chat/chat_box.h"

#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/chat/channel_screen.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/place.h"
#include "ui/screens/screen_helper.h"
#include "ui/ui_mgr.h"

// Below them the home town is being built, and has its own buttons there.
constexpr int EDITORS[] = {UIFileCID::HometownBuildList, UIFileCID::HometownDecoPlacement,
                           UIFileCID::HometownBuildSelect};

void ChattingDefault_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  belongToPlace();
  bind("list_chat_msg", m_listChatMsg);
  m_listChatMsg->setItemRendererClass<kv_TileChattingMsgBox>();
  SetCurrentMsg("", "");
  onClick("list_chat_msg", [] { Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE); });
  bindOptional("btn_channel", m_btnChannelInfoUIActive);
  if (m_btnChannelInfoUIActive)
    onClick("btn_channel", [] {
      if (GamePlace::here() == GamePlace::METROPOLIS) Channel_UI::open();
    });
  if (m_nChannel > 0) SetChannelBtnIndex(m_nChannel);
}

void ChattingDefault_UI::SetCurrentMsg(const std::string& markedId, const std::string& markedText) {
  if (IsGone()) return;
  const auto line = kv_Make<kv_TileChattingData>();
  line->strUserId = markedId;
  line->strChatMessage = markedText;
  line->eChatUIType = kv_TileChattingData::BOX_ROW;
  m_listChatMsg->DataProvider().Set(ChatLines{line});
  m_listChatMsg->SetInputEnable(!markedId.empty());  // its row hides without a line, and would be tapped all the same
}

void ChattingDefault_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  const bool isFree = !isInTheWay();
  SetVisible_NoAnim(isFree);
  if (isFree) m_hold.reset();
  else if (!m_hold) m_hold.emplace(*this, kv_InputHold::WHOLE);
}

// Of the menu's lower bar or the list of what can be built, or of a page or a window that it would lie over.
bool ChattingDefault_UI::isInTheWay() const {
  if (NaviManager::INSTANCE().GetActiveNode(NaviNodeType::BottomContainer)) return true;
  for (const auto& screen : kv_UIMgr::INST->ActivatedUIs()) {
    if (screen.get() == this) break;
    if (screen->IsFullScreen() || screen->wantsAnswer() || std::ranges::count(EDITORS, screen->screenId)) return true;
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
  const bool isAtHome = GamePlace::here() == GamePlace::HOME_TOWN;
  if (isAtHome) qd_UIHelper::SetTextAll(*m_btnChannelInfoUIActive, "");
  m_btnChannelInfoUIActive->SetEnable(!isAtHome);
}
