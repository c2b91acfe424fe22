#pragma once

#include "game/guild/guild_receivers.h"
#include "game/guild/name_field.h"
#include "game/menu/npc_screen.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/screen_part.h"

// What the keeper of the guild hall does for the player. Each of its screens asks for the guild when it opens, and with
// every news of that it begins anew.
class GuildHall_UI : public NPC_UI {
 public:
  void OnUpdateInfo() { InitUI(); }
  void OnUpdateMemberList() { InitUI(); }

 protected:
  void ActivedCall() override;
  void DeActivedCall() override;
  virtual void InitUI() = 0;

  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

// Founds a guild, once the server finds its name free.
class GuildCreate_UI final : public GuildHall_UI, public GuildCreateReceiver {
 public:
  void dispose() override;
  void CompleteCreate();  // the player has read the news

  void OnSendCheckName(const CPacket_GUILD_CHECK_NAME_REQ& request) override;
  void OnRecvCheckName(const CPacket_GUILD_CHECK_NAME_RES& answer) override;
  void OnSendCreate(const CPacket_GUILD_MAKE_REQ&) override { m_lock->begin(); }
  void OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void InitUI() override;
  void UpdateButton(const std::string& name);
  void checkName();
  void askToFound();

  const kv_Ref<NameField> m_name = kv_Make<NameField>();
  std::string m_checkedName, m_LastPassedName;  // the second is free
};

class GuildCreate_Complete_UI final : public Popup_UI {
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void showAll();  // after the opening effect
  void finish();

  bool m_isShown = false;
};

// Disbands the guild of a master who is alone in it, and has ticked that they want that.
class GuildDestroy_UI final : public GuildHall_UI, public GuildDestroyReceiver {
 public:
  void OnSendDestroy(const CPacket_GUILD_BREAK_REQ&) override { m_lock->begin(); }
  void OnRecvDestroy(const CPacket_GUILD_BREAK_RES& answer) override;

 private:
  void InitializedCall() override;
  void InitUI() override;
  void tick(bool isTicked);
};
