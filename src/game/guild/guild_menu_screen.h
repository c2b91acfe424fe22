#pragma once

#include "game/guild/guild_receivers.h"
#include "ui/screens/page_tabs.h"
#include "ui/screens/screen_part.h"

class GuildMenu_Base;
class kv_TextLabel;

// The guild as its members see it: about it, its members, and for those who lead it how to manage them. What a tab does
// is in guild_menu_tabs.h.
class GuildMenu_UI final : public kv_CoreLayerUI, public GuildMenuReceiver {
 public:
  enum : int { E_MENU_TYPE_MAIN, E_MENU_TYPE_LIST, E_MENU_TYPE_MANAGE };

  GuildMenu_UI();
  ~GuildMenu_UI() override;
  void dispose() override;

  void SetCurrentMenu(int menu, bool bForce = false);
  int CurrentMenu() const { return m_current; }  // NO_MENU while it is closed
  void ValidationMenu();                         // the player's rank may have changed

  void OnUpdateNewMemberNoti() override;
  void OnSendGuildMessage(const CPacket_GUILD_SET_MESSAGE_REQ&) override { m_lock->begin(); }
  void OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES& answer) override;
  void OnSendDropOut(const CPacket_GUILD_LEAVE_REQ&) override { m_lock->begin(); }
  void OnRecvDropOut(const CPacket_GUILD_LEAVE_RES& answer) override;
  void OnSendKick(const CPacket_GUILD_KICK_GUILD_MEMBER_REQ&) override { m_lock->begin(); }
  void OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer) override;

 private:
  static constexpr int NO_MENU = -1;

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void redraw() override;
  GuildMenu_Base* content() const;  // of the open tab; null while it is closed
  void showManageButton();

  int m_current = NO_MENU;
  kv_PageTabs m_tabs;
  std::vector<kv_Ref<GuildMenu_Base>> m_contents;  // of the tabs, in their order
  kv_Ref<kv_CoreControl> m_manageButton, m_notice;
  kv_Ref<kv_TextLabel> m_noticeCount;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};
