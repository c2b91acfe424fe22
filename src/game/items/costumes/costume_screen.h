#pragma once

#include "game/items/costumes/costume_comparison.h"
#include "game/items/costumes/costume_item_list.h"
#include "game/items/costumes/costume_slots.h"

// Where the player dresses the own character: what it wears, in two tabs, or the items for one slot beside what is in
// it. While a request is out the waiting indicator locks all input; the change of the equipment leads back to the
// slots.
class Costume_UI final : public kv_CoreLayerUI {
 public:
  static constexpr int TAP_COSTUME = 0, TAP_EQUIPMENT = 1;
  static constexpr int VIEW_ADDITEM = 0, VIEW_CHANGEITEM = 1;  // for an empty slot, and for one that holds an item
  static constexpr int EQUIP_ADD = 0, EQUIP_CHANGE = 1;        // the request: a take-off counts as the first

  Costume_UI();

  void ChangeEquipTap(int tab);
  void OpenItemList(int viewType, int slotKind, int place = -1);  // of an accessory also its place
  void CloseItemList();
  void UpdateSelectItem(kv_EquipableItemBase& item);

  void OnEquipItem();
  void OnChangeItem();
  void OnUnEquipItem();

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;  // the slots: an open list stays as it was opened
  void OnRecvEquipItem(const kv_Ref<kv_EquipItemBase>& item);
  void OnRecvUnEquipItem();
  CostumePart& currentTab();

  UseCostume_CharacterInfo m_characterInfo{*this};
  UseCostume_EquipmentSlot m_equipmentSlot{*this};
  UseCostume_CostumeSlot m_costumeSlot{*this};
  UseCostume_ItemList m_itemList{*this};
  UseCostume_ItemCompare m_itemCompare{*this};
  int m_tab = TAP_COSTUME, m_viewType = VIEW_ADDITEM, m_equipMode = EQUIP_ADD;
  int m_accessoryPlace = -1;
};
