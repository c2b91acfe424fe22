/*
 * Runs the friend screen with its three tabs: friends, requests, and the player's own code with
 * its rewards. redraw builds both lists anew from the friend model, sets the badges and ends in
 * switchMode, which shows the current tab through showList or FriendCodeRewards. The code and the
 * count of those who registered it arrive later through SetMyFriendCode and SetFriendCount, and
 * are kept so that a change of tab can show them again. Opening the screen asks for fresh data;
 * closing it tells the server that the news has been seen.
 */
#include "game/friends/friend_screen.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/constant_table.h"
#include "game/friends/add_friend_window.h"
#include "game/friends/code_fields.h"
#include "game/friends/friend_code_helper.h"
#include "game/friends/friend_code_rewards.h"
#include "game/friends/friend_helper.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "platform/input/clipboard.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using Status = FriendStatusType;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t CODE_COPIED_TID = 7120638;
constexpr const char* FRIEND_CODE_TAB = "ID_btn_input_friendcode";

// Puts a hyphen before each group except the first, so none stands at the end. With groups of
// four, ABCDEFGHIJKL would become ABCD-EFGH-IJKL. An empty code stays empty.
std::string withHyphens(const std::string& code) {
  std::string shown;
  for (std::size_t start = 0; start < qd_StringHelper::unitLength(code); start += CodeFields::LENGTH) {
    if (start > 0) shown += '-';
    shown += qd_StringHelper::unitSubstr(code, start, CodeFields::LENGTH);
  }
  return shown;
}

}  // namespace

Friend_UI::Friend_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { closeToRoot(*this); }}));
}

void Friend_UI::dispose() {
  AddFriendWindow::CloseAddWindow();
  Popup_UI::dispose();
}

void Friend_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  // Must come before redraw at the end of this method, which already fills the list.
  bind("ID_list_friend", m_list);
  m_list->setItemRendererClass<kv_TileFriend>();
  onClick("btn_close", [this] { closeToRoot(*this); });
  onClick("btn_copy", [this] { copyCode(); });
  // The handlers carry no ids; their order alone tells them apart: friends, requests, the window
  // for adding, the own code.
  DataFormContainer().setEventFormSource({{this, [this] { switchMode(MODE_LIST); }},
                                          {this, [this] { switchMode(MODE_WISH); }},
                                          {this, [this] { AddFriendWindow::OpenAddWindow(m_shownCode); }},
                                          {this, [this] {
                                             switchMode(MODE_INPUTFRIEND_CODE);
                                             // The tab opens with the count known so far. When the
                                             // answer brings another, SetFriendCount draws the
                                             // rewards again.
                                             FriendCodeHelper::SendFriendCodeRegisterInfo();
                                           }}});
  // Neutral values for the time until the server has told the code and the count.
  Set_UILabelText("label_user_code", "");
  Set_UILabelText("label_progress_percent", "0/0");
  Panel(this).halves("img_progress_left", "img_progress_right", 0);
  redraw();
}

void Friend_UI::ActivatingCall() {
  Popup_UI::ActivatingCall();
  FriendCodeHelper::SendFriendCodeRegisterInfo();
}

void Friend_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // Without a request no answer will follow, so what the model holds is drawn here.
  if (!FriendHelper::TryRefreshFriendList(true)) redraw();
}

void Friend_UI::DeActivatingCall() {
  Popup_UI::DeActivatingCall();
  m_list->scrollToPosition(0, 0);
  // Goes by the counts of the last redraw. The marks in the model stay until the server's answer
  // removes them, so they are not lost if the request fails.
  if (m_friends.news + m_requests.news > 0) kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_NOTICE_REQ{});
  AddFriendWindow::CloseAddWindow();
}

void Friend_UI::Update(double elapsed) {
  Popup_UI::Update(elapsed);
  const double position = m_list->verticalScrollPosition();
  // Both comparisons are strict, so an arrow goes out exactly at its end. In a range from 0 to
  // 300, position 0 shows only the down arrow, 120 shows both, and 300 only the up arrow.
  Panel(this).show("ID_list_down_arrow", position < m_list->maxVerticalScrollPosition());
  Panel(this).show("ID_list_up_arrow", position > m_list->minVerticalScrollPosition());
}

// --- Friends and requests ---

Friend_UI::List Friend_UI::listOf(int mode) const {
  // Each tab covers two statuses, new and seen. A user with any other status appears in neither
  // list.
  const bool isFriends = mode == MODE_LIST;
  const int newStatus = isFriends ? Status::Accept_Request_New : Status::Receive_Request_New;
  const int seenStatus = isFriends ? Status::Accept_Request : Status::Receive_Request;
  List list{kv_Make<kv_ListOf<db_Friend>>()};
  auto& rows = list.rows->items;
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& user) {
    const int status = int(user.m_usFriendStatus);
    if (status == newStatus || status == seenStatus) rows.push_back(kv_Make<db_Friend>(mode, user));
    if (status == newStatus) ++list.news;
    // Goes on to the next user; the whole model is looked through.
    return true;
  });
  // Higher status values come first. The sort is stable, so users of equal status keep the model's
  // order.
  std::ranges::stable_sort(rows, std::greater{}, [](const auto& row) { return row->m_friend.m_usFriendStatus; });
  return list;
}

void Friend_UI::redraw() {
  // Both lists are rebuilt whichever tab is open, because the badges of both tabs are on view
  // together.
  m_friends = listOf(MODE_LIST);
  m_requests = listOf(MODE_WISH);
  Set_UILabelText("ID_list_alarm0", std::to_string(m_friends.news));
  Set_UILabelText("ID_wish_alarm0", std::to_string(m_requests.news));
  Set_UIControlVisible("ID_group_list_alarm0", m_friends.news > 0);
  Set_UIControlVisible("ID_group_wish_alarm0", m_requests.news > 0);
  // Stays on the current tab and fills it from the lists just built.
  switchMode(m_mode);
}

void Friend_UI::switchMode(int mode) {
  m_mode = mode;
  // Counts the modes along with the ids, so the ids must stand in the order of the enum and the
  // modes must be consecutive. The tab of the current mode is disabled, as there is nothing to
  // switch to; the others are enabled.
  for (int tab = MODE_LIST; const char* id : {"ID_tab_list", "ID_tab_wish", FRIEND_CODE_TAB})
    Set_UIEnable(id, tab++ != mode);
  // The loop has just set the code tab by mode alone, so the setting of useFriendCodeTab is
  // applied after it.
  showFriendCodeTab();
  const Panel panel(this);
  const bool isCode = mode == MODE_INPUTFRIEND_CODE;
  panel.enable("group_friend", !isCode);
  panel.enable("group_invite", isCode);
  if (!isCode) return showList();
  // showList would set this notice but is skipped for the code tab, so one left by an empty list
  // has to be hidden here.
  panel.enable("ID_group_empty", false);
  FriendCodeRewards::show(*this, m_friendCount);
}

void Friend_UI::showList() {
  const bool isFriends = m_mode == MODE_LIST;
  const List& list = isFriends ? m_friends : m_requests;
  const int count = list.rows->length();
  const kv_ConstantTable& table = kv_ConstantTable::INST();

  // The counts of the requests have labels of their own, told apart by the _01.
  const Panel counts(this, "", isFriends ? "" : "_01");
  counts.text("ID_cnt_label", localText(isFriends ? TID::FRIEND_MODELIST_COUNT : TID::FRIEND_MODEWISH_COUNT));
  counts.text("ID_friend_cnt", std::to_string(count));
  counts.text("ID_friend_max",
              "/" + std::to_string(isFriends ? table.m_nFriend_Count_Max : table.m_nFriend_Contact_Max));
  const Panel panel(this);
  panel.enable("goup_label_count_01", isFriends);
  panel.enable("goup_label_count_02", !isFriends);
  panel.enable("ID_btn_add", isFriends);

  Set_UILabelText("ID_tab_desc", localText(isFriends ? TID::FRIEND_MODELIST_DESC : TID::FRIEND_MODEWISH_DESC));
  panel.show("ID_tab_desc_panel_01", isFriends);
  panel.show("ID_tab_desc_panel_02", !isFriends);
  // Read before the rows are replaced, since the index only means something in the old list. The
  // name is copied for the same reason.
  const auto* const chosen = m_list->DataProvider().getItemAt<db_Friend>(m_list->selectedIndex());
  const std::string name = chosen ? chosen->m_friend.m_wstrUserName : "";
  m_list->setSelectedIndices({});
  m_list->DataProvider().SetReference(list.rows);
  const auto& rows = list.rows->items;
  const auto found = std::ranges::find_if(rows, [&](const auto& row) { return row->m_friend.m_wstrUserName == name; });
  // The choice follows the player and not the position: one selected at index 2 is selected at 3
  // if a new row has come in above. Whoever is not in the new list, as after a change of tab,
  // leaves nothing selected.
  if (!name.empty() && found != rows.end()) m_list->setSelectedIndex(int(found - rows.begin()));
  panel.enable("ID_group_empty", count == 0);
  Set_UILabelText("ID_label_empty",
                  localText(isFriends ? TID::FRIEND_MODELIST_NOFRIEND : TID::FRIEND_MODEWISH_NOFRIEND));
}

// --- The own code ---

void Friend_UI::SetMyFriendCode(const std::string& code) {
  m_code = code;
  // Kept besides the plain code because the window for adding friends is opened with the
  // hyphenated form.
  m_shownCode = withHyphens(code);
  Set_UILabelText("label_user_code", m_shownCode);
}

void Friend_UI::SetFriendCount(int count) {
  m_friendCount = count;
  // Drawn whatever tab is open; switchMode draws it again from the stored count when the code tab
  // is chosen.
  FriendCodeRewards::show(*this, count);
}

// Changes only whether the tab is offered, not the mode that is open.
void Friend_UI::useFriendCodeTab(bool isUsed) {
  m_usesFriendCodeTab = isUsed;
  showFriendCodeTab();
}

void Friend_UI::showFriendCodeTab() { Panel(this).enable(FRIEND_CODE_TAB, m_usesFriendCodeTab); }

void Friend_UI::copyCode() {
  // Copies the code as the server told it, without the hyphens of the label.
  platform::setClipboardText(m_code);
  PopupHelper::OpenPopupStype1InputTextTID(0, CODE_COPIED_TID);
}
