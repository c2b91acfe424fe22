/*
 * Runs the guild menu: it switches between the tabs, passes changes of the guild on to the open
 * one and takes the answers about the message, leaving and kicking. m_current picks the open tab's
 * content, and SetCurrentMenu() changes it, letting the old content leave before the new one
 * enters. Opening the screen enters the main tab, and closing it goes to NO_MENU, so that the last
 * tab is left as well. The lock is held from a request to its answer.
 */
#include "game/guild/guild_menu_screen.h"

#include "data/enums/screen_ids.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_member_row.h"
#include "game/guild/guild_menu_tabs.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

namespace {

constexpr std::uint32_t HAS_LEFT_TID = 7120843, IS_SENT_AWAY_TID = 7120845;

// Unless the player has gone on to another page.
void goHome() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::GuildMenu)) NaviHandler::INSTANCE().OnUI_Root();
}

}  // namespace

GuildMenu_UI::GuildMenu_UI() = default;
GuildMenu_UI::~GuildMenu_UI() = default;

void GuildMenu_UI::dispose() {
  // The contents refer to this screen, so they go before the base is disposed of.
  for (const auto& content : m_contents) content->dispose();
  m_contents.clear();
  kv_CoreLayerUI::dispose();
}

void GuildMenu_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  isPatternBG = true;
  // The order here has to match the enum and m_contents: "list" is tab 1, E_MENU_TYPE_LIST and
  // m_contents[1].
  for (const std::string tab : {"main", "list", "manage"}) m_tabs.add(*this, "btn_" + tab, "group_" + tab);
  m_tabs.onTap = {this, [this](int tab) { SetCurrentMenu(tab); }};
  m_contents = {kv_Make<GuildMenu_Main>(*this), kv_Make<GuildMenu_MemberList>(*this),
                kv_Make<GuildMenu_MemberManage>(*this)};
  bind("btn_manage", m_manageButton);
  bind("group_noti", m_notice);
  bind("label_noti", m_noticeCount);
}

void GuildMenu_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  showManageButton();
  SetCurrentMenu(E_MENU_TYPE_MAIN, true);
  OnUpdateNewMemberNoti();
  // The main tab asks for the guild's information alone, so the request for the members has to
  // come from here.
  qd_GuildManager::SendGuildMemberList();
}

void GuildMenu_UI::DeActivedCall() {
  // NO_MENU has no content, so this only leaves the open tab. For the member list that is the
  // moment when its new members count as seen.
  SetCurrentMenu(NO_MENU);
  m_notice->setVisible(false);
  kv_CoreLayerUI::DeActivedCall();
}

// --- Tabs ---

GuildMenu_Base* GuildMenu_UI::content() const {
  return m_current >= 0 && m_current < std::ssize(m_contents) ? m_contents[std::size_t(m_current)].get() : nullptr;
}

void GuildMenu_UI::SetCurrentMenu(int menu, bool bForce) {
  if (menu == m_current && !bForce) return;
  if (GuildMenu_Base* const left = content()) left->OnExit();
  // Set between leaving and entering, because the tiles read CurrentMenu() while the entered tab
  // fills its list. A forced call for the same tab leaves it and enters it again.
  m_current = menu;
  if (GuildMenu_Base* const entered = content()) entered->OnEnter();
  m_tabs.show(menu);
}

// Whoever has left the guild sees it until they have read so.
void GuildMenu_UI::redraw() {
  if (!qd_GuildManager::IsJoinedGuild()) return;
  // Comes before content() is read, since it may move a player who has lost their rank from the
  // managing tab to the main one.
  ValidationMenu();
  if (GuildMenu_Base* const shown = content()) shown->OnUpdateInfo(), shown->OnUpdateMemberList();
}

void GuildMenu_UI::ValidationMenu() {
  showManageButton();
  if (!qd_GuildManager::isLeader() && m_current == E_MENU_TYPE_MANAGE) SetCurrentMenu(E_MENU_TYPE_MAIN, true);
}

void GuildMenu_UI::showManageButton() { SetEnableUI(m_manageButton.get(), qd_GuildManager::isLeader()); }

void GuildMenu_UI::OnUpdateNewMemberNoti() {
  const std::uint32_t count = qd_GuildManager::NewCount();
  m_notice->setVisible(count > 0);
  m_noticeCount->setText(std::to_string(count));
}

// --- Answers ---

void GuildMenu_UI::OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES& answer) {
  m_lock->end();
  PopupHelper::refused(answer.m_sErrorCode);
}

void GuildMenu_UI::OnRecvDropOut(const CPacket_GUILD_LEAVE_RES& answer) {
  m_lock->end();
  // Both ways lead home: after a refusal at once, otherwise by way of the dialog that tells of the
  // leaving.
  if (PopupHelper::refused(answer.m_sErrorCode)) goHome();
  else qd_GuildManager::tell(HAS_LEFT_TID, goHome);
}

void GuildMenu_UI::OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer) {
  m_lock->end();
  if (!PopupHelper::refused(answer.m_sErrorCode)) qd_GuildManager::tell(IS_SENT_AWAY_TID);
}
