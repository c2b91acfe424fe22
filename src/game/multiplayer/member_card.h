#pragma once

#include <cstdint>
#include <string>

#include "objects/ref.h"

class kv_CustomIdProvider;
class kv_Icon;
class kv_TextLabel;
struct CPartnerData;
struct CUserData;

// The partner that screens show beside a member, or null. The player's own is known before the others hear of it.
const CPartnerData* shownPartnerOf(std::uint32_t userUid);
int partnerIconOf(std::uint32_t userUid);  // of FELLOW; 0 without a partner

// The controls that tell who a member of a multi mission is, in the wait room and in the vote on another run.
class MemberCard {
 public:
  struct Ids {
    std::string classIcon, dragonIcon, elementIcon, partnerIcon, noPartner, classLevel, dragonLevel, level, name,
        comment;
  };
  void bind(kv_CustomIdProvider& screen, const Ids& ids);

  void clear();
  void showPlayer();
  void show(const CUserData& user, int weaponCid, std::uint32_t nameColour = 0xF5F5F5);  // 0 without a weapon
  void showPartner(int fellowCid);                                                       // both of them do it, too

 private:
  kv_Ref<kv_Icon> m_class, m_dragon, m_element, m_partner;
  kv_Ref<kv_TextLabel> m_noPartner, m_classLevel, m_dragonLevel, m_level, m_name, m_comment;
};
