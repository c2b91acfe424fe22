#pragma once

#include <cstdint>

#include "game/multiplayer/member_card.h"

class kv_BitmapButton;
class kv_CoreControl;
class kv_CoreLayerUI;
class MultiUser;

// A panel of the wait room: the leader's, or one of the visitors', which can also show what the room waits for.
class ReadyItem {
 public:
  void bindLeader(kv_CoreLayerUI& room);
  void bindVisitor(kv_CoreLayerUI& room, int slot);

  std::uint32_t m_Uid = 0;  // whom it shows; 0 for nobody
  void InitPlayerState();   // forgets the user
  void showPlayer();        // the local one
  void show(const MultiUser& user);
  void UpdatePartnerIcon();
  void SetSelectingPartnerNotice(bool bShow);

  // --- What a visitor's panel shows ---

  void InitGroupState();       // nobody; the text about that stays as it was
  void DoMatch(int waitMode);  // that the room looks for somebody, in the way of its wait mode
  void DoInvite();             // the button that invites
  bool invites() const;
  void stopInviting();  // which then does nothing
  void DoPlayerView();
  void showReadyCheck();

 private:
  void bind(kv_CoreLayerUI& room, const MemberCard::Ids& ids, const std::string& mark, const std::string& notice,
            const std::string& click);
  void showGroups(const kv_CoreControl* shown);
  void showPartnerDetails() const;

  MemberCard m_card;
  kv_Ref<kv_Icon> m_icn_PartnerIconSub;
  kv_Ref<kv_CoreControl> m_grp_PartnerSelecting;

  // Only visitors' panels have them.
  kv_Ref<kv_CoreControl> m_grp_PlayerStatus, m_grp_Match, m_grp_Invite, m_grp_StateReady, m_img_ReadyCheck;
  kv_Ref<kv_BitmapButton> m_btn_InviteFriend;
  kv_Ref<kv_TextLabel> m_lb_MatchText;
};
