#pragma once

#include "ui/lists/item_renderer.h"

struct CFellowData;

// One of the player's fellows in a picker. It holds the uid, since a record may go while its row is shown.
class db_FellowData final : public kv_IListCollectionData {
 public:
  explicit db_FellowData(const CFellowData& shown);

  const CFellowData* fellow() const;  // null once the player has it no more
  const std::string& name() const;

  const std::uint32_t uid;
  bool selected = false;
  bool formation = false, partner = false;
  bool is_can = false;     // it meets what the picker asks for
  bool sacrifice = false;  // it is of the same kind as the one that grows
  int consume = -1;        // the slot that it fills as material, from 0 on
};

// Shows one. Of the marks of material, formation and partner only the first that applies.
class Party_Fellow_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void showStatus(const db_FellowData& row);

  kv_Ref<kv_CoreControl> m_frame, m_frameEffect;
  kv_Ref<kv_CoreControl> m_formation, m_partner, m_both, m_consumed, m_header;
};
