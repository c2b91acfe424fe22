#pragma once

#include <array>
#include <vector>

#include "game/mail/accept_all_run.h"
#include "objects/client_state.h"
#include "ui/screens/page_tabs.h"
#include "ui/screens/popup_ui.h"

class kv_BitmapButton;
class kv_ListControl;

// The letters and the presents. What the HUD's mailbox shows, and which letters the player has ticked, is there before
// the screen and outlives it.
class Postbox_UI final : public Popup_UI {
 public:
  enum Tab : int { MAIL, GIFTS };

  static void setNotiCount(Tab tab, int count);  // unread letters, presents
  static void setAlarm(Tab tab, bool on);
  static std::vector<std::uint32_t>& checkMailList() { return m_listCheckMail; }  // in the order of ticking

  Postbox_UI();
  void SetMailList();           // anew, from the letters that are held
  void SetDeleteButtonState();  // by what is ticked
  void SetGiftBoxListData();    // anew, from the presents that are held

  bool isAcceptingAll() const { return m_run.isGoing(); }
  void noteRefusal(std::uint32_t uid, int code) { m_run.noteRefusal(uid, code); }  // told when all have been asked for

  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void show(int tab);
  static void showNotices();
  void showBadges();

  void deleteTicked();
  void acceptAll();
  void stopRun();
  void refreshButtons();

  struct Notice {
    int count;
    bool hasAlarm;
  };
  static inline auto& m_notices = kv_ClientState<std::array<Notice, 2>>();
  static inline auto& m_listCheckMail = kv_ClientState<std::vector<std::uint32_t>>();

  kv_PageTabs m_tabs;
  kv_Ref<kv_ListControl> m_letters, m_gifts;
  AcceptAllRun m_run;
  double m_sinceStep = 0;
};
