/*
 * Fills the rows that chat screens are made of: the one line of the box, a line of a list, and a
 * phrase to tap. InitializedCall binds a row's controls, and setData then puts an item into them
 * or switches the row off when there is nothing to show. Names differ in width, so in both kinds
 * of chat line setData measures the name first and places the colon and the text from the result.
 * Taps leave the row again: a name raises an event on Chatting_Mgr, a phrase calls the function
 * that came with its item.
 */
#include "game/chat/chat_rows.h"

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/menu/hud_item.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

// Rounds up, so that the last pixel column of the text is not covered: a width of 41.2 counts as
// 42.
int widthOfText(const kv_TextLabel& label) { return kv_ToInt(std::ceil(label.Field().textWidth())); }

namespace {

// Null for an empty one.
const kv_TileChattingData* lineOf(const kv_ItemRenderer& row) {
  const auto* const line = row.dataAs<kv_TileChattingData>();
  return line && !line->strUserId.empty() ? line : nullptr;
}

// Makes the label as wide as its text, with the gap that follows, and gives the text's own width. Whatever the label's
// width was would cut the text.
int writeWhole(kv_TextLabel& label, std::string_view text, int room, int gap) {
  // The room must be set before the text, because the measured width is only that of the whole
  // text if nothing was cut. With a text of 50 and a gap of 4 the label ends up 54 wide, while 50
  // is returned.
  label.setWidth(room);
  label.setText(text);
  const int textWidth = widthOfText(label);
  label.setWidth(textWidth + gap);
  return textWidth;
}

}  // namespace

// --- The line in the box ---

void kv_TileChattingMsgBox::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("label_userid", m_name);
  bind("label_:", m_colon);
  bind("label_usermsg", m_text);
  bind("sliceback", m_back);
  m_colon->setText(":");
}

// An item without a line or without a sender's name switches the row off and leaves the old texts
// in place.
void kv_TileChattingMsgBox::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const kv_TileChattingData* const line = lineOf(*this);
  SetEnableUI(this, line != nullptr);
  if (!line) return;

  const int gap = kv_ConstVars::TILECHATTINGMSGBOX_PADDING_USERIDFONT_WIDTH, room = m_back->width();
  const auto endOf = [&](const kv_TextLabel& label) { return label.local_x() + label.width() + gap; };
  // The order counts, since endOf reads the place and width that a label has at that moment: name,
  // then colon, then text. With a gap of 4, a name at 10 whose text is 50 wide gets a label of 54,
  // and the colon goes to 10 + 54 + 4 = 68.
  writeWhole(*m_name, line->strUserId, room, gap);
  m_colon->setLocal_x(endOf(*m_name));
  m_text->setLocal_x(endOf(*m_colon));
  // A long name can push the text past the edge of the back; the width then stops at 0 and does
  // not turn negative.
  m_text->setWidth(std::max(room - m_text->local_x(), 0));
  const bool isShort = line->eChatUIType == kv_TileChattingData::BOX_ROW;
  m_text->setText(isShort ? ChatMarkup::shorten(line->strChatMessage) : line->strChatMessage);
}

// --- A line in a list ---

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
  const kv_TileChattingData* const line = lineOf(*this);
  SetEnableUI(this, line != nullptr);
  if (!line) return;

  // The plain name is what can be compared with the player's own and what the popup later takes as
  // the addressee; writeName gets the marked one.
  m_strOriginID = ChatMarkup::shown(line->strUserId);
  m_bPlayerIsMe =
      line->eMessageType == Chatting_Mgr::SYSTEM_MESSAGE || m_strOriginID == kv_UserDB::UserStatusModel().UserName();
  m_name->SetEnable(!m_bPlayerIsMe);
  m_name->SetInputEnable(!m_bPlayerIsMe);
  writeName(line->strUserId);
  // The row may have shown another line before, whose highlight must not pass to this one.
  m_highlight->setVisible(false);
  m_plate->setVisible(true);
  // Has to follow writeName, which moves m_text; what is left of the row's width depends on its
  // new place.
  m_text->setWidth(std::max(width() - m_text->local_x(), 0));
  m_text->setText(line->strChatMessage);
}

// All that follows the name stands as far to the right as that is wide.
void kv_TileChattingDefaultMsgBox::writeName(const std::string& marked) {
  const int gap = kv_ConstVars::TILECHATTINGDEFAULTMSGBOX_PADDING_USERIDFONT_WIDTH;
  int nameWidth = 0;
  // The labels sit one level below the button's children, and a button can have several of them.
  // All get the same text, so the name stays the same whichever is shown. Without a label the
  // width stays 0.
  for (const auto& look : m_name->Children())
    for (const auto& child : look->Children())
      if (auto* const label = dynamic_cast<kv_TextLabel*>(child.get()))
        nameWidth = writeWhole(*label, marked, width(), gap);
  m_name->setWidth(nameWidth + gap);
  // With a gap of 4 and a name at 10 that is 50 wide, the button becomes 54 wide, the colon goes
  // to 64, the text to 72, and both panels become 58 wide.
  m_colon->setLocal_x(m_name->local_x() + nameWidth + gap);
  m_text->setLocal_x(m_colon->local_x() + 2 * gap);
  for (kv_CoreControl* const panel : {m_plate.get(), m_highlight.get()}) panel->setWidth(nameWidth + 2 * gap);
}

void kv_TileChattingDefaultMsgBox::tapName() {
  if (m_bPlayerIsMe || !kv_UIMgr::INST->ckey_isActivated(UIFileCID::ChattingMain)) return;
  highlight(true);
  // The event says nothing about the row. ChattingMain_UI::OpenPopup finds the name through the
  // selected line.
  Chatting_Mgr::INST().dispatchEventWith(kv_EventType_HUD::CHATTING_OPENPOPUP_EVENT);
}

// --- A phrase ---

void kv_TileInstantChatList::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("label_instant_chat", m_phrase);
  bind("panel_selected", m_selected);
  m_selected->setVisible(false);
}

void kv_TileInstantChatList::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const phrase = dataAs<InstantChat>();
  SetEnableUI(this, phrase != nullptr);
  if (phrase) m_phrase->setText(phrase->desc);
}

void kv_TileInstantChatList::OnClick() {
  // The phrase's text is passed by reference, so its item has to live until func returns.
  const kv_ListItem kept = data();  // sending may fill the list anew
  if (const auto* const phrase = dataAs<InstantChat>()) phrase->func(phrase->desc);
}
