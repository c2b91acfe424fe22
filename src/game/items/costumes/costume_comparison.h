#pragma once

#include <array>

#include "game/items/costumes/costume_part.h"
#include "player/items/item.h"

class kv_CoreControl;

// The part of the equipment screen that sets the item in the slot beside the one that is selected in the list. For an
// empty slot there is only the latter, with all that it would bring, also by its skill.
class UseCostume_ItemCompare final : public CostumePart {
 public:
  explicit UseCostume_ItemCompare(Costume_UI& screen) : CostumePart(screen, "group_equip_costume") {}

  void SwitchVisible(int viewType);
  void UpdateEquipInfo(int slotKind, int place = -1);
  // Null: none is selected.
  void UpdateChangeItemInfo(kv_EquipableItemBase* item);
  void UpdateAddItemInfo(kv_EquipableItemBase* item);
  const kv_EquipItemBase* EquipItem() const { return m_equipped.get(); }

 private:
  using Values = std::array<double, 5>;  // by the stat rows

  void bindControls() override;
  void fill() override;
  void forget() override { m_selected = nullptr; }

  void select(std::string_view group, std::string_view button, kv_EquipableItemBase* item);
  void showItem(std::string_view group, const kv_ItemBase* item);
  void showChanges(const Values& changes);
  const kv_CoreControl* statRow(std::size_t stat) const;

  kv_Ref<kv_EquipItemBase> m_equipped;
  kv_Ref<kv_EquipableItemBase> m_selected;
  Values m_equippedValues{};
};
