#pragma once

#include <map>
#include <vector>

#include "protocol/records/player_records.h"

// The partner that each user brings to a multiplayer mission, by the user's uid and in two tables: the basic one for
// the screens, and that of the entities, from which the mission makes the partner actors. A pointer that it gives is
// good until that record is removed; storing the user again changes what it points to.
class kv_SwitchingFellowStatStorage {
 public:
  static kv_SwitchingFellowStatStorage& INST();

  // Keeps a copy. The player's own is announced to the fellow model.
  void Store(std::uint32_t userUid, const CPartnerData* partner, bool isBasic);
  void Remove(std::uint32_t userUid, bool isBasic);  // a basic one takes the entity's record with it
  void RemoveAllEntityStat() { m_entities.clear(); }
  void RemoveAll() { m_basic.clear(), m_entities.clear(); }
  void onFellowGrown(std::uint32_t fellowUid);  // the player's; the screens' copy follows the fellow model

  // Null or 0 for none.
  CPartnerData* GetPartnerData(std::uint32_t userUid, bool isBasic);
  CPartnerData* GetPartnerDataByPartnerUid(std::uint32_t partnerUid, bool isBasic);
  std::uint32_t GetUserUidByPartnerUid(std::uint32_t partnerUid, bool isBasic);
  std::vector<std::uint32_t> GetUserUidList() const;  // of the basic table

 private:
  using Table = std::map<std::uint32_t, CPartnerData>;
  Table& table(bool isBasic) { return isBasic ? m_basic : m_entities; }

  Table m_basic, m_entities;
};
