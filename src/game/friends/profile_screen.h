#pragma once

#include <optional>

#include "protocol/records/profile_records.h"
#include "ui/screens/page_tabs.h"
#include "ui/text/text_input.h"

class kv_ListControl;

// Who somebody is: another player, whom the player can ask to be a friend or no longer be one; or the player, whose
// comment is saved when the popup closes, and who also sees the coupons that are in force.
//   kv_UIMgr::INST->ckey_active<UserInfo_UI>(UIFileCID::UserInfo, this,
//                                            [](auto& profile) { profile.SetMyUserData(); });
class UserInfo_UI final : public kv_CoreLayerUI {
 public:
  enum : int { MODE_VIEW, MODE_EDIT };
  enum : int { TAP_PROFILE, TAP_COUPON };

  UserInfo_UI();

  void SetOtherUserData(const COtherUserData& user, bool isFriend);
  void SetMyUserData();
  std::string shownUser() const { return m_user ? m_user->m_wstrOtherUserName : ""; }  // empty for the player

  void SwitchTapProfile();
  void SwitchTapCoupon();

  void close() override;  // saves the comment

 private:
  void InitializedCall() override;
  void redraw() override;  // the coupons, the player's own levels, and whether the other one is a friend
  void switchMode(int mode);
  void showEmpty();
  void show(const COtherUserData& user);
  void showOwn();
  void showFriendship(bool isFriend);

  void actOnFriendship();
  void saveComment();

  std::optional<COtherUserData> m_user;  // the shown other one
  bool m_isFriend = false;
  std::optional<std::string> m_ownComment;  // as it is stored, while the player is shown

  kv_PageTabs m_tabs;
  kv_Ref<kv_TextInput> m_comment;
  kv_Ref<kv_ListControl> m_coupons;
};
