/*
 * Does the work of the guild menu's tabs, which ask for fresh data when they are entered and draw
 * from the guild model when it changes. The main tab switches its message between reading and
 * editing: edit() opens the field, confirm() checks and sends the text, and showMessage() puts the
 * guild's own text back. The two member tabs share the filling of their list, which marks new
 * members, merges the model's members into the rows and sorts them. They differ in what leaving
 * does and in the counts and the invitation.
 */
#include "game/guild/guild_menu_tabs.h"

#include <set>

#include "data/enums/screen_ids.h"
#include "game/fillers/calendar.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_member_row.h"
#include "game/guild/guild_member_tile.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/panel.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;

namespace {

constexpr std::uint32_t EMPTY_MESSAGE_TID = 7120819, LEAVE_TID = 7120842, YES_TID = 7010891, CANCEL_TID = 7010758;
constexpr int LONGEST_MESSAGE = 272, MOST_LINES = 8;

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }
bool isMaster() { return guild().MemberLevel() == GuildMemberLevelType::Master; }

// The hint is for the master alone. To other members an empty message stays empty.
const std::string& messageOrHint() {
  return isMaster() && guild().GuildMsg().empty() ? localText(EMPTY_MESSAGE_TID) : guild().GuildMsg();
}

void askToLeave() {
  kv_DialogCloser::ask(
      localText(LEAVE_TID), localText(YES_TID),
      [] { kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_LEAVE_REQ{}); }, localText(CANCEL_TID));
}

}  // namespace

// --- About the guild ---

GuildMenu_Main::GuildMenu_Main(kv_CoreLayerUI& ui) : GuildMenu_Base(ui) {
  ui.bind("label_guild_name_main", m_name);
  ui.bind("input_guild_msg_main", m_message);
  ui.bind("btn_write_msg_main", m_write);
  ui.bind("btn_confirm_msg_main", m_confirm);
  ui.bind("btn_cancel_msg_main", m_cancel);
  ui.bind("label_guild_created_date_main", m_created);
  ui.bind("label_guild_member_count_main", m_memberCount);
  ui.bind("btn_drop_out_main", m_dropOut);
  m_message->maxcharacterlength = LONGEST_MESSAGE;
  m_message->maxLineNum = MOST_LINES;
  m_message->Field().setMultiline(true);
  m_message->Field().setWordWrap(true);
  m_write->setEvt_click({this, [this] { edit(); }});
  m_confirm->setEvt_click({this, [this] { confirm(); }});
  m_cancel->setEvt_click({this, [this] { showMessage(); }});
  m_dropOut->setEvt_click(askToLeave);
  // Has to come after the binding, as it touches the field and three of the buttons. It starts the
  // tab in the reading state, with writing on and confirm and cancel off.
  setEditing(false);
}

void GuildMenu_Main::OnEnter() { qd_GuildManager::SendGuildInfo(); }

void GuildMenu_Main::OnExit() {
  setEditing(false);
  // With nothing remembered, the next OnUpdateInfo() sets the guild's text again, so a draft that
  // was not sent does not outlast the visit.
  m_shownMessage.reset();
}

// Members come and go while the master writes. What the server has refused still stands there, to be mended.
void GuildMenu_Main::OnUpdateInfo() {
  m_name->setText(kv_TextMarkup::plain(guild().GuildName()));
  m_created->setText(utcDate(guild().CreatedDate()));
  m_memberCount->setText(std::to_string(guild().MemberCount()) + "/" + std::to_string(guild().MemberCountMax()));
  // Compares with the guild's text that was last put into the field, not with what the field holds
  // now. If the master sends "b" over "a" and is refused, the guild's text is still "a", nothing
  // differs and "b" stays. If "b" is accepted, it differs from "a" and is shown.
  if (!m_isEditing && m_shownMessage != messageOrHint()) showMessage();
  m_write->SetEnable(isMaster());
  m_dropOut->SetEnable(!isMaster());
}

void GuildMenu_Main::setEditing(bool isEditing) {
  m_isEditing = isEditing;
  // The caret may be in another field, whose editing must not be ended from here.
  if (!isEditing && kv_CaretManager::Target() == m_message.get()) kv_CaretManager::EndEdit();
  m_message->SetInputEnable(isEditing);
  SetEnableUI(m_write.get(), !isEditing);
  for (const auto& button : {m_confirm, m_cancel}) SetEnableUI(button.get(), isEditing);
}

void GuildMenu_Main::showMessage() {
  setEditing(false);
  m_shownMessage = messageOrHint();
  m_message->setText(*m_shownMessage);
}

void GuildMenu_Main::edit() {
  // The hint stands in the field as ordinary text and would otherwise be sent as part of the
  // message.
  if (m_message->text() == localText(EMPTY_MESSAGE_TID)) m_message->setText("");
  setEditing(true);
  kv_CaretManager::BeginEdit(*m_message);
}

void GuildMenu_Main::confirm() {
  setEditing(false);
  const std::string message = m_message->text();
  // A forbidden word is named and the draft is replaced by the guild's text. A changed text is
  // sent and stays in the field. An unchanged one sends nothing, but the field is still set again:
  // if the message was empty, edit() has taken out the hint, and this brings it back.
  if (const std::string* const word = EtcHelper::FilterChat(message)) {
    warnOfWord(*word);
    showMessage();
  } else if (message != guild().GuildMsg()) {
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_SET_MESSAGE_REQ{message});
  } else {
    showMessage();
  }
}

// --- Members ---

GuildMenu_Members::GuildMenu_Members(kv_CoreLayerUI& ui, std::string_view list) : GuildMenu_Base(ui) {
  ui.bind(list, m_list);
  m_list->setItemRendererClass<GuildMember_Tile>();
}

void GuildMenu_Members::OnEnter() {
  qd_GuildManager::SendGuildMemberList();
  OnUpdateMemberList();  // those of the last visit may have been another guild's
}

// The rows show who is new.
void GuildMenu_Members::OnUpdateMemberList() {
  // Has to run before the list gets its rows, since the tiles read from the archive who is new.
  qd_GuildManager::MarkNewMemberNoti();
  const auto& members = guild().MemberList();
  std::set<std::uint32_t> shown;
  // Keeps the row objects of members who are still there and refreshes them in place, noting their
  // ids on the way. With rows for 3 and 5 and members 5 and 8, row 3 goes, row 5 gets new data and
  // 8 is appended below.
  std::erase_if(m_rows->items, [&](const kv_Ref<GuildMember_Data>& row) {
    const auto member = members.find(row->DATA().m_GuildMemberId);
    if (member == members.end()) return true;
    row->SetData(member->second);
    shown.insert(member->first);
    return false;
  });
  for (const auto& [id, member] : members)
    if (!shown.contains(id)) m_rows->items.push_back(kv_Make<GuildMember_Data>(member));
  // Sorted after the merge, because new rows stand at the end and refreshed ones may have another
  // rank or level.
  qd_GuildManager::SortMemberList(m_rows->items);
  m_list->DataProvider().SetReference(m_rows);
}

// The managing tab has no such step, so leaving that one keeps the members new.
void GuildMenu_MemberList::OnExit() {
  if (kv_UserDB::exists()) qd_GuildManager::UnMarkNewMemberNoti();  // it has gone when the game is closed here
}

// --- Managing them ---

GuildMenu_MemberManage::GuildMenu_MemberManage(kv_CoreLayerUI& ui) : GuildMenu_Members(ui, "list_member_manage") {
  ui.bind("label_member_count_manage", m_count);
  ui.bind("label_member_count_max_manage", m_maximum);
  ui.bind("btn_invite", m_invite);
  m_invite->setEvt_click([] { kv_UIMgr::INST->ckey_active(UIFileCID::GuildInvite); });
}

// The counts come from what the model holds already; entering this tab asks for the members but
// not for the guild's information.
void GuildMenu_MemberManage::OnEnter() {
  GuildMenu_Members::OnEnter();
  OnUpdateInfo();
}

void GuildMenu_MemberManage::OnUpdateInfo() {
  const int count = guild().MemberCount(), maximum = guild().MemberCountMax();
  m_count->setText(std::to_string(count) + "/");
  m_maximum->setText(std::to_string(maximum));
  // A full guild, such as 30 of 30, cannot invite.
  m_invite->SetEnable(count < maximum);
}
