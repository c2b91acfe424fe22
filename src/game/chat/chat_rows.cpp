#include "game/chat/chat_rows.h"

#include "base/numbers.h"
#include "data/constants/const_vars.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/panel.h"
#include "game/scenes/hud/hud_item.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

static const kv_TextLabel* labelOf(const kv_BitmapButton& button) {
  if (const kv_Group* const shown = button.shownGroup())
    for (const auto& child : shown->Children())
      if (const auto* const label = dynamic_cast<const kv_TextLabel*>(child.get())) return label;
  return nullptr;
}

// --- A line ---

void kv_TileChattingDefaultMsgBox::InitializedCall() {
  kv_ItemRenderer::InitializedCall();
  bind("btn_label_userid", m_name);
  bind("label_:", m_colon);
  bind("label_usermsg", m_text);
  bind("panel_id_bg", m_plate);
  bind("panel_id_skin", m_highlight);
  m_colon->setText(":");
  m_plate->setVisible(false);
  m_highlight->setVisible(false);
  onClick("btn_label_userid", [this] { tapName(); });
}

void kv_TileChattingDefaultMsgBox::setData(kv_ListItem item) {
  kv_ItemRenderer::setData(item);
  const auto* const line = dataAs<kv_TileChattingData>();
  const bool hasLine = line && !line->strUserId.empty();
  SetEnableUI(this, hasLine);
  if (!hasLine) return;

  m_strOriginID = ChatMarkup::shown(line->strUserId);
  m_bPlayerIsMe = line->eMessageType == Chatting_Mgr::SYSTEM_MESSAGE ||
                  m_strOriginID == kv_UserDB::UserStatusModel().UserName();
  m_name->SetEnable(!m_bPlayerIsMe);
  m_name->SetInputEnable(!m_bPlayerIsMe);
  writeName(line->strUserId);
  m_highlight->setVisible(false);
  m_plate->setVisible(true);
  m_text->setWidth(std::max(width() - m_text->local_x(), 0));
  m_text->setText(line->strChatMessage);
}

// All that follows the name stands as far to the right as that is wide.
void kv_TileChattingDefaultMsgBox::writeName(const std::string& marked) {
  qd_UIHelper::SetTextAll(*m_name, marked);
  const kv_TextLabel* const label = labelOf(*m_name);
  const int nameWidth = label ? kv_ToInt(std::ceil(label->Field().textWidth())) : 0;
  const int gap = kv_ConstVars::TILECHATTINGDEFAULTMSGBOX_PADDING_USERIDFONT_WIDTH;
  m_name->setWidth(nameWidth + gap);
  m_colon->setLocal_x(m_name->local_x() + nameWidth + gap);
  m_text->setLocal_x(m_colon->local_x() + 2 * gap);
  for (kv_CoreControl* const panel : {m_plate.get(), m_highlight.get()}) panel->setWidth(nameWidth + 2 * gap);
}

void kv_TileChattingDefaultMsgBox::tapName() {
  if (m_bPlayerIsMe || !kv_UIMgr::INST->ckey_isActivated(UIFileCID::ChattingMain)) return;
  highlight(true);
  Chatting_Mgr::INST().dispatchEventWith(kv_EventType_HUD::CHATTING_OPENPOPUP_EVENT);
}

// --- A phrase ---

void kv_TileInstantChatList::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("label_instant_chat", m_phrase);
  bind("panel_selected", m_selected);
  mark(false);
}

void kv_TileInstantChatList::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const phrase = dataAs<InstantChat>();
  SetEnableUI(this, phrase != nullptr);
  if (phrase) m_phrase->setText(phrase->desc);
}

void kv_TileInstantChatList::OnClick() {
  const kv_ListItem kept = data();  // sending may fill the list anew
  if (const auto* const phrase = dataAs<InstantChat>()) phrase->func(phrase->desc);
}

void kv_TileInstantChatList::mark(bool isSelected) {
  selected = isSelected;
  m_selected->setVisible(isSelected);
}
