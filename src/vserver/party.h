#pragma once

#include <optional>
#include <vector>

#include "data/actor_records.h"
#include "player/items/equip_model.h"
#include "protocol/records/player_records.h"

// All that one player brings into a mission. The fight reads this and never the player's database, so that a game
// server can run it for its accounts.
struct vs_Party {
  static vs_Party ofPlayer();  // from kv_UserDB, with which it shares nothing; of nobody when there is none

  std::uint32_t uid() const { return login.m_UserBasicInfo.m_ActorBasicInfo.m_uid; }
  int weaponCid() const;       // 0 without one
  vs_Party ofPartner() const;  // with the class and the strength of the fellow, and no items

  CLoginUserData login;
  kv_EquipItemList items;  // that the player wears, and may
  std::vector<CBuffData> buffs;
  std::optional<std::vector<CFellowData>> formation;  // in any order; none is not the same as an empty one
  SkillCID friendSkill;                               // 0: no friend was chosen
  std::optional<CPartnerData> partner;                // takes turns with the player, and is one more user
  std::optional<CFellowData> fellow;                  // this is the party of such a partner
};
