#pragma once

#include "game/friends/friend_receivers.h"
#include "game/friends/friend_tiles.h"
#include "ui/lists/list_collection.h"
#include "ui/screens/popup_ui.h"

class kv_ListControl;

// The player's friends, the requests of others, and the own friend code, which others need to ask. What is new counts
// as seen once the screen closes.
class Friend_UI final : public Popup_UI, public FriendCodeReceiver {
 public:
  enum : int { MODE_LIST = db_Friend::MODE_LIST, MODE_WISH = db_Friend::MODE_WISH, MODE_INPUTFRIEND_CODE };

  Friend_UI();
  void dispose() override;
  void Update(double elapsed) override;

  void SetMyFriendCode(const std::string& code) override;
  void SetFriendCount(int count) override;
  void useFriendCodeTab(bool isUsed);  // what the friends bring who have registered the code; off at first

 private:
  struct List {
    kv_Ref<kv_ListOf<db_Friend>> rows;
    int news = 0;
  };

  void InitializedCall() override;
  void ActivatingCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;

  List listOf(int mode) const;
  void switchMode(int mode);
  void showList();
  void showFriendCodeTab();
  void copyCode();

  int m_mode = MODE_LIST;
  List m_friends, m_requests;
  std::string m_code, m_shownCode;  // as the server has told it, and with hyphens
  int m_friendCount = 0;
  bool m_usesFriendCodeTab = false;
  kv_Ref<kv_ListControl> m_list;
};
