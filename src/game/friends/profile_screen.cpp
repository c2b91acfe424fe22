/*
 * Fills one popup with either another player's profile or the player's own, and sends the friend
 * and comment requests that come of it. m_user and m_ownComment tell which of the two is shown:
 * showEmpty clears both, and at most one is set afterwards. Both kinds are drawn by show(), since
 * the player's own data is first turned into the same record as another player's. The text field
 * holds the own comment while it is edited, and saveComment compares it with m_ownComment to
 * decide whether to send it.
 */
#include "game/friends/profile_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/buffs/coupon_tiles.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/integer_row.h"
#include "game/fillers/player_lookups.h"
#include "game/friends/friend_helper.h"
#include "game/scenes/forbidden_words.h"
#include "platform/display/edit_field.h"
#include "player/buff_models.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "rules/stats/elements.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_markup.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::shortLevelText;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t REMOVE_FRIEND_TID = 7120131;

void send(kv_MessageRef request) { kv_NetworkUtil::PhysicalSocket().Send(request); }

}  // namespace

UserInfo_UI::UserInfo_UI() {
  modeless = false;
  // The back key takes the same way out as the close buttons, so an edited comment is treated
  // alike.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void UserInfo_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("ID_my_comment", m_comment);
  m_comment->maxcharacterlength = kv_ConstVars::USERINFO_NUM_MAXCHARACTER;
  m_comment->maxLineNum = 2;
  m_comment->Field().setMultiline(true);
  on("ID_my_comment", kv_EventType_UIEvent::FOCUS_IN, [] {
    const std::string& text = kv_CaretManager::Field().text();
    if (text == localText(TID::FRIEND_HELLO)) kv_CaretManager::Field().select(0, text.size());  // it is no comment yet
  });
  bind("list_history_coupon", m_coupons);
  m_coupons->setItemRendererClass<kv_TileCouponHistory>();
  m_tabs.add(*this, "btn_profile", "group_friend_info");
  m_tabs.add(*this, "btn_cash_history", "group_history_coupon");
  m_tabs.onTap = {this, [this](int tab) { tab == TAP_COUPON ? SwitchTapCoupon() : SwitchTapProfile(); }};
  const kv_UIHandler onClose{this, [this] { close(); }};
  DataFormContainer().setEventFormSource({{this, [this] { actOnFriendship(); }}, onClose, onClose});
  // Until one of the two Set calls comes, the popup is blank: the invite button is off and
  // actOnFriendship has nobody to act on.
  switchMode(MODE_VIEW);
  showEmpty();
  SwitchTapProfile();
}

// --- Whom it shows ---

// It may come late, while the player writes the own comment.
void UserInfo_UI::SetOtherUserData(const COtherUserData& user, bool isFriend) {
  // Editing ends and the comment is saved before anything else changes, since saveComment needs
  // m_ownComment and the field as the player left them. It also empties m_ownComment, so that
  // redraw no longer draws the player over the newcomer.
  if (kv_CaretManager::Target() == m_comment.get()) kv_CaretManager::EndEdit();
  saveComment();
  m_user = user;
  switchMode(MODE_VIEW);
  SwitchTapProfile();
  // show() uses the class row without a check, so a class without one must not reach it. The popup
  // goes blank instead, and showEmpty forgets m_user again.
  if (!kv_DataFactory::Class().Get(user.m_nClass)) return showEmpty();
  show(user);
  // showEmpty turns this button off, and InitializedCall has already called it, so a successful
  // fill has to turn it on.
  Set_UIEnable("ID_btn_invite", true);
  const Panel panel(this);
  panel.show("ID_pyx_mark", user.m_bIsPYX_User);
  Set_UIControlAlpha("ID_pyx_group", user.m_bIsPYX_User ? 1 : 0.5);
  panel.show("ID_group_online", user.m_bIsOnline);
  panel.show("ID_group_offline", !user.m_bIsOnline);
  const std::string& comment = user.m_wstrComment;
  // The greeting is the game's own text, while a comment was written by somebody else and
  // therefore goes through foreignText, as the name does in show().
  if (comment.empty()) panel.text("ID_user_comment", localText(TID::FRIEND_HELLO));
  else panel.foreignText("ID_user_comment", comment);
  showFriendship(isFriend);
}

// Keeps the state together with the button's text, so that actOnFriendship does what the button
// says: removal for a friend, a request for anybody else.
void UserInfo_UI::showFriendship(bool isFriend) {
  m_isFriend = isFriend;
  Set_UIButtonText("ID_btn_invite", 0, localText(isFriend ? TID::USERINFO_CANCEL_REQ_FR : TID::USERINFO_REQ_FR));
}

void UserInfo_UI::SetMyUserData() {
  const CUserData own = kv_UserDB::UserStatusModel().CloneUserData();
  // Has to come before m_ownComment is set, because showEmpty resets it. If the class is unknown,
  // m_ownComment stays unset and nothing will be saved later.
  showEmpty();
  switchMode(MODE_EDIT);
  if (!kv_DataFactory::Class().Get(own.m_nClass)) return;
  m_ownComment = own.m_wstrComment;
  showOwn();
  // An empty comment is shown as the greeting, which saveComment recognises and does not send.
  m_comment->setText(m_ownComment->empty() ? localText(TID::FRIEND_HELLO) : *m_ownComment);
}

// redraw calls this too, so it leaves the text field alone: a comment that is being typed survives
// a change of the player's levels.
void UserInfo_UI::showOwn() {
  const CUserData own = kv_UserDB::UserStatusModel().CloneUserData();
  if (kv_DataFactory::Class().Get(own.m_nClass))
    show(FriendHelper::profileOf(own, qd_UIDataSettingHelper::playerWeaponCid()));
}

// The two sets of controls are always in opposite states. ID_group_my_buttons goes with view mode
// and ID_group_friend_buttons with edit mode, whatever the names suggest. The coupon tab's button
// goes with edit mode, since its rows come from the player's own buffs.
void UserInfo_UI::switchMode(int mode) {
  const bool isView = mode == MODE_VIEW;
  for (const char* id : {"ID_group_user_comment", "ID_group_my_buttons"}) Panel(this).enable(id, isView);
  for (const char* id : {"ID_group_my_comment", "ID_group_friend_buttons", "btn_cash_history"})
    Panel(this).enable(id, !isView);
}

// Clears the state as well as the controls, so a caller that wants to keep a user or a comment
// must set it after this call.
void UserInfo_UI::showEmpty() {
  m_ownComment.reset();
  m_user.reset();
  const Panel panel(this);
  Set_UIEnable("ID_btn_invite", false);
  panel.show("ID_pyx_mark", false);
  Set_UIControlAlpha("ID_pyx_group", 0.5);
  for (const char* id : {"ID_group_online", "ID_group_offline"}) panel.show(id, false);
  for (const char* id : {"ID_pc_level", "ID_class_lv", "ID_class_label", "ID_dragon_lv"}) panel.text(id, "00");
  for (const char* id : {"ID_pc_name", "ID_user_comment", "ID_dragon_label", "ID_friend_skill_label"})
    panel.text(id, "");
  panel.icon("ID_class_icon", IconType::CLASS, 0);
  panel.icon("ID_dragon_elemental_icon", IconType::ELEMENTAL_DRAGON, 0);
  panel.icon("ID_friend_skill_icon", IconType::SKILL, 0);
}

// The class must have a row in the class table; both callers look it up first.
void UserInfo_UI::show(const COtherUserData& user) {
  const int weapon = user.m_nEquipWeaponItemCID;
  const auto looks = qd_UIDataSettingHelper::looksOf(user.m_nClass, user.m_sGender, weapon);
  const Panel panel(this);
  panel.text("ID_pc_level", shortLevelText(user.m_sLevel));
  panel.foreignText("ID_pc_name", user.m_wstrOtherUserName);
  panel.icon("ID_class_icon", IconType::CLASS, looks.classIcon);
  panel.text("ID_class_lv", shortLevelText(user.m_sClassLevel));
  panel.text("ID_class_label", localText(kv_DataFactory::Class().Get(user.m_nClass)->m_Text_Info.m_nName_TID));
  panel.icon("ID_dragon_elemental_icon", IconType::ELEMENTAL_DRAGON, looks.dragonIcon);
  panel.text("ID_dragon_lv", shortLevelText(user.m_sDragonLv));
  panel.text("ID_dragon_label",
             localText(qd_CharStatsHelper::GetDragonNameTID(user.m_nClass, weapon, user.m_sDragonTier)));
  panel.icon("ID_friend_skill_icon", IconType::SKILL, looks.skillIcon);
  panel.text("ID_friend_skill_label", looks.skillName);
}

// --- Tabs ---

void UserInfo_UI::SwitchTapProfile() { m_tabs.show(TAP_PROFILE); }

// A row holds only a place in the coupon model's list: three coupons give the rows 0, 1 and 2, and
// none at all turns label_not_buff on. Places go stale when that list changes, so redraw builds
// the rows anew.
void UserInfo_UI::SwitchTapCoupon() {
  m_tabs.show(TAP_COUPON);
  std::vector<kv_Ref<db_Integer>> rows;
  for (std::size_t i = 0; i < kv_UserDB::CouponBuffModel().GetBuffListData().size(); ++i)
    rows.push_back(kv_Make<db_Integer>(int(i)));
  m_coupons->DataProvider().Set(rows);
  Panel(this).enable("label_not_buff", rows.empty());
}

void UserInfo_UI::redraw() {
  if (m_tabs.shown() == TAP_COUPON) SwitchTapCoupon();
  if (m_ownComment) showOwn();
  // Friendship is asked of the model again by name, so the button follows a change that came while
  // the popup was open.
  if (m_user) showFriendship(kv_UserDB::FriendModel().IsAcceptExist(m_user->m_wstrOtherUserName));
}

// --- What the player does ---

void UserInfo_UI::actOnFriendship() {
  if (!m_user) return;
  // A copy, because the dialog may be answered after the popup has moved on to somebody else. The
  // removal still goes to the one whom the question named.
  const std::string name = m_user->m_wstrOtherUserName;
  if (!m_isFriend) return send(CPacket_FRIEND_CONTACT_REQ{name});
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      localText(TID::FRIEND_TID), kv_TextL10N::INST().GetFormat(REMOVE_FRIEND_TID, kv_TextMarkup::plain(name)),
      localText(TID::BTN_OK), closer.closing([name] { send(CPacket_FRIEND_REMOVE_REQ{name}); }),
      localText(TID::BTN_CANCEL), closer.closing(), {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
}

void UserInfo_UI::close() {
  // Keeps the popup alive to the end of this function, because its members are still used after
  // the base class has closed it.
  const kv_Ref held(this);
  kv_CaretManager::EndEdit();
  kv_CoreLayerUI::close();
  if (m_tabs.shown() == TAP_COUPON) SwitchTapProfile();
  else saveComment();
  m_ownComment.reset();
}

// Takes the stored comment out first, so that each edit is handled once and a second call returns
// at once. A forbidden word empties the field and brings up a warning, and nothing is sent.
// Otherwise only a real change goes out: with "Hi" stored, "Hi" sends nothing and "Hi all" is
// sent, while an empty field or the greeting is not.
void UserInfo_UI::saveComment() {
  const std::optional<std::string> before = std::exchange(m_ownComment, {});
  if (!before) return;  // it shows somebody else, or has saved it already
  const std::string comment = m_comment->text();
  if (const std::string* const word = EtcHelper::FilterChat(comment)) {
    m_comment->setText("");
    kv_DialogCloser::tell(localText(TID::USERINFO_NGWORD_WARNING_TITLE), refusalOf(*word),
                          localText(TID::USERINFO_NGWORD_OK));
  } else if (!comment.empty() && comment != *before && comment != localText(TID::FRIEND_HELLO)) {
    send(CPacket_USER_COMMENT_UPDATE_REQ{comment});
  }
}
