#pragma once

#include <optional>
#include <vector>

#include "data/actor_records.h"
#include "protocol/records/item_records.h"
#include "protocol/records/player_records.h"

struct vs_PartyItem {
  CEquipItemData item;
  CItemWEffectData bonuses;  // all 0 when none were rolled
  int sharpness = 0;
};

// All that one player brings into a mission. The fight reads this and never the player's database, so that a game
// server can run it for its accounts.
struct vs_Party {
  static vs_Party ofPlayer();  // from kv_UserDB

  std::uint32_t uid() const { return login.m_UserBasicInfo.m_ActorBasicInfo.m_uid; }

  CLoginUserData login;
  std::vector<vs_PartyItem> items;  // that the player wears
  std::vector<CBuffData> buffs;
  std::optional<std::vector<CFellowData>> formation;  // in any order; none is not the same as an empty one
  SkillCID friendSkill;                               // 0: no friend was chosen
};
