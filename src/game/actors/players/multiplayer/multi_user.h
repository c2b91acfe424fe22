#pragma once

#include <optional>

#include "data/actor_records.h"
#include "game/actors/players/net_user.h"
#include "protocol/records/item_records.h"

// A member of a multiplayer wait room, which fills its fields. The mission scene reads them when the mission starts.
class MultiUser final : public Net_User {
 public:
  MultiUser(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName,
            std::optional<CEquipItemData> weapon = std::nullopt);
  bool Create() override;
  void dispose() override;
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override { return false; }

  std::uint32_t m_level, m_classLv;
  int m_gender = 0;
  int m_iconIndex = 0;  // of its class
  std::uint32_t m_uid;
  int m_userNumber = 0;
  std::optional<CUserData> m_cUser;
  std::optional<CEquipItemData> m_cEquipItem;
};
