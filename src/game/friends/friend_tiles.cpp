/*
 * Draws the rows of two lists, the one on the friend screen and the one of players who can be
 * invited, and passes on their buttons. Tiles take one row after another, so setData sets each
 * part for the row at hand, and the actions read the name only when tapped. On the friend screen
 * they go through act, which calls one of the small functions below with that name. The invitation
 * tile keeps no choice of its own but reads it from its screen on every update.
 */
#include "game/friends/friend_tiles.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/row_item.h"
#include "game/friends/friend_card.h"
#include "game/friends/friend_helper.h"
#include "game/mail/letter_screen.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

void whisper(const std::string& name) { Chatting_Mgr::INST().SetPrivateChattingMode(name); }

// The answer is a template argument so that both versions have the plain signature that act
// expects. The list does not change here but when the server confirms.
template <bool isAccepted>
void answerRequest(const std::string& name) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CONTACT_CONFIRM_REQ{isAccepted, name});
}

// The answer goes to the hooks of SOCKET_FRIEND, which open the profile or hand it to a page that
// awaits it.
void askForProfile(const std::string& name) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{name, false});
}

}  // namespace

// --- On the friend screen ---

void kv_TileFriend::InitializedCall() {
  MarkedTile::InitializedCall();
  // Binds the function but no name, as the tile may show another row by the time of the tap.
  const auto acting = [this](void (*action)(const std::string&)) {
    return kv_UIHandler{this, [this, action] { act(action); }};
  };
  const kv_UIHandler tap{this, [this] { onTap(); }};
  // Order alone ties these to their controls: mail, whisper, reject, accept, and two areas that
  // share the tap.
  DataFormContainer().setEventFormSource({acting(Postbox_Write_UI::write), acting(whisper),
                                          acting(answerRequest<false>), acting(answerRequest<true>), tap, tap});
}

void kv_TileFriend::setData(kv_ListItem item) {
  // Without a row there is nothing to show, and the parts are left alone.
  if (const auto* const row = takeItem<db_Friend>(*this, std::move(item))) show(*row);
}

void kv_TileFriend::show(const db_Friend& row) {
  const CFriendData& user = row.m_friend;
  // The row carries its mode, so the tile need not ask the screen which tab is open.
  const bool isFriend = row.m_mode == db_Friend::MODE_LIST;
  const auto enable = [this](const char* id, bool isEnabled) { SetEnableUI(&FindCustomId_Safety(id), isEnabled); };
  // Both groups are set on each call, since the tile may have shown a row of the other kind
  // before.
  for (const char* id : {"ID_group_list", "ID_btn_mail", "ID_btn_chat"}) enable(id, isFriend);
  for (const char* id : {"ID_group_wish", "ID_btn_reject", "ID_btn_accept"}) enable(id, !isFriend);
  // The same statuses that the screen counts as new, so the marks agree with the number on the
  // tab.
  const int newStatus = isFriend ? FriendStatusType::Accept_Request_New : FriendStatusType::Receive_Request_New;
  Set_UIControlVisible("ID_mark_new", int(user.m_usFriendStatus) == newStatus);
  FriendCard::show(*this, FriendHelper::profileOf(user), "ID_pc_icon", "ID_dragon_icon");
  for (const char* id : {"label_class_lv01", "label_dragon_lv01"}) Set_UILabelText(id, "Lv");
  Set_UILabelText("label_class_lv02", std::to_string(user.m_sClassLevel));
  Set_UILabelText("label_dragon_lv02", std::to_string(user.m_sDragonLv));
  if (!user.m_bIsOnline)
    Set_UILabelText("ID_lastlogintime", FriendHelper::GetLastLoginTimeString(user.m_nLastLoginTime));
}

void kv_TileFriend::act(void (*action)(const std::string& name)) {
  const kv_ListItem held = data();  // the screen may rebuild its list
  // The action gets a reference to the name inside the row, which is why the row has to outlive
  // the call.
  if (const auto* const row = dataAs<db_Friend>()) action(row->m_friend.m_wstrUserName);
}

void kv_TileFriend::onTap() {
  // The first tap only selects the row; a tap on one already selected asks for the profile.
  if (wasSelected()) act(askForProfile);
}

// --- Among those who can be invited ---

void kv_TileFriendList::setData(kv_ListItem item) {
  const auto* const row = takeItem<Row>(*this, std::move(item));
  if (!row) return;
  const CFriendData& user = row->friendData;
  const Looks looks = looksOf(user.m_nClass, user.m_sGender, user.m_nEquipWeaponItemCID);
  Set_UIIcon_Category_Index("icon_char", "CLASS", looks.classIcon);
  Set_UIIcon_Category_Index("ID_PlayerIconElement_1", "ELEMENTAL", looks.elementIcon);
  // These labels read markup, which is why the name below goes through plain: its characters must
  // not be taken for tags.
  Set_UILabelText("label_class_level", "{#1Lv#} " + std::to_string(user.m_sClassLevel));
  Set_UILabelText("ID_PlayerLv1_1", "{#1Lv#} " + std::to_string(user.m_sLevel));
  Set_UILabelText("char_name", kv_TextMarkup::plain(user.m_wstrUserName));
  Set_UILabelText("label_comment", greetingOf(user.m_wstrComment));
}

void kv_TileFriendList::Update(double elapsed) {
  const Row* const row = dataAs<Row>();
  const auto* const screen = row ? kv_WakeScreen<FriendChoice>(UIFileCID::MultiFriend) : nullptr;
  // Compared anew on every update, so the tick follows the screen's choice even when the tile has
  // moved to another row. While the screen is not there, the tick stays as it was.
  if (screen) tick(std::ranges::find(screen->m_arrSelectFriend, row->friendIndex) != screen->m_arrSelectFriend.end());
  kv_TileControl::Update(elapsed);
}

std::string kv_TileFriendList::GetFriendName() const {
  const Row* const row = dataAs<Row>();
  // Empty for a tile without a row, so callers must allow for that.
  return row ? row->friendData.m_wstrUserName : "";
}

// A tap goes to the list and not to the tick.
void kv_TileFriendList::tick(bool isChosen) {
  // Exactly one of the two pictures shows. Both give up their input, the hidden one too, as it may
  // be the next to show.
  for (const auto& [id, isShown] : {std::pair{"btn_check", isChosen}, {"btn_non_check", !isChosen}}) {
    Set_UIControlVisible(id, isShown);
    Set_UIInputEnable(id, false);
  }
}
