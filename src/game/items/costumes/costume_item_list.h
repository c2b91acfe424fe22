#pragma once

#include <map>

#include "game/items/costumes/costume_part.h"
#include "game/items/costumes/costume_tile.h"
#include "ui/lists/list_collection.h"

class kv_ListControl;

// The part of the equipment screen that lists what the player could put into a slot: all that is for its kind, gender
// and class, whatever the level. The order that the player has chosen outlasts its closing.
class UseCostume_ItemList final : public CostumePart {
 public:
  explicit UseCostume_ItemList(Costume_UI& screen);
  ~UseCostume_ItemList();

  void UpdateEquipList(int slotKind);
  kv_EquipableItemBase* GetSelectedItem() const;  // null for none

 private:
  using Rows = kv_ListOf<db_CostumeEquip>;

  void bindControls() override;
  void fill() override { m_slotKind = 0; }
  void forget() override;
  void sortByNext();

  kv_Ref<kv_ListControl> m_list;
  std::map<int, kv_Ref<Rows>> m_rows;  // by the slot's kind, while the part is active
  int m_slotKind = 0, m_sortType = 0;
};
