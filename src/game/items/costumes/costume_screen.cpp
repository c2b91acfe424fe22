/*
 * Leads the player from the slots to a list of items and back once the equipment has changed.
 * OpenItemList() swaps the character and the current tab for the comparison and the list, and
 * CloseItemList() does the reverse. A button sends a request, and the screen waits for the item
 * event that answers it. m_equipMode tells the handlers which request is out, and m_accessoryPlace
 * where a new accessory belongs.
 */
#include "game/items/costumes/costume_screen.h"

#include "data/constants/const_tids.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/items/equip_request.h"
#include "game/menu/back_home.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

using Event = kv_EventType_Item;

Costume_UI::Costume_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void Costume_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  for (CostumePart* const part : std::initializer_list<CostumePart*>{&m_characterInfo, &m_itemCompare, &m_costumeSlot,
                                                                     &m_equipmentSlot, &m_itemList})
    part->Initialize();
}

void Costume_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  kv_UserDB::AddEventListener<&Costume_UI::OnRecvEquipItem>(Event::EQUIP_ITEM, this);
  kv_UserDB::AddEventListener<&Costume_UI::OnRecvEquipItem>(Event::SWAPEQUIP_ITEM, this);
  kv_UserDB::AddEventListener<&Costume_UI::OnRecvUnEquipItem>(Event::UNEQUIP_ITEM, this);
}

void Costume_UI::ActivedCall() {
  // Set to the other tab first, because ChangeEquipTap() returns at once for the tab that is
  // already current and would leave the equipment tab inactive.
  m_tab = TAP_COSTUME;
  m_viewType = VIEW_ADDITEM;
  m_equipMode = EQUIP_ADD;
  m_accessoryPlace = -1;
  m_characterInfo.OnActive();
  ChangeEquipTap(TAP_EQUIPMENT);
}

void Costume_UI::DeActivatingCall() {
  // Mirrors the three listeners added in ActivatingCall(). An event added there must be removed
  // here too.
  kv_UserDB::RemoveEventListener<&Costume_UI::OnRecvEquipItem>(Event::EQUIP_ITEM, this);
  kv_UserDB::RemoveEventListener<&Costume_UI::OnRecvEquipItem>(Event::SWAPEQUIP_ITEM, this);
  kv_UserDB::RemoveEventListener<&Costume_UI::OnRecvUnEquipItem>(Event::UNEQUIP_ITEM, this);
  ItemDetailViewHelper::Hide();
  for (CostumePart* const part : std::initializer_list<CostumePart*>{&m_characterInfo, &m_costumeSlot, &m_equipmentSlot,
                                                                     &m_itemCompare, &m_itemList})
    part->OnDeActive();
}

// refresh() skips a part whose group is hidden. With the list open both of these are, so nothing
// happens.
void Costume_UI::redraw() {
  m_characterInfo.refresh();
  currentTab().refresh();
}

// --- The two views ---

CostumePart& Costume_UI::currentTab() {
  if (m_tab == TAP_COSTUME) return m_costumeSlot;
  return m_equipmentSlot;
}

void Costume_UI::ChangeEquipTap(int tab) {
  if (tab == m_tab) return;
  currentTab().OnDeActive();
  m_tab = tab;
  currentTab().OnActive();
}

void Costume_UI::OpenItemList(int viewType, int slotKind, int place) {
  m_viewType = viewType;
  m_accessoryPlace = place;
  m_characterInfo.OnDeActive();
  currentTab().OnDeActive();
  // The order counts: activation clears the old selection, then the view is chosen, and the worn
  // item's values are stored before the list offers anything to compare.
  m_itemCompare.OnActive();
  m_itemCompare.SwitchVisible(viewType);
  m_itemCompare.UpdateEquipInfo(slotKind, place);
  m_itemList.OnActive();
  m_itemList.UpdateEquipList(slotKind);
}

void Costume_UI::CloseItemList() {
  m_itemCompare.OnDeActive();
  m_itemList.OnDeActive();
  m_characterInfo.OnActive();
  currentTab().OnActive();
}

void Costume_UI::UpdateSelectItem(kv_EquipableItemBase& item) {
  // Follows the view chosen in OpenItemList(): a filled slot shows differences, an empty one the
  // item's full values.
  if (m_viewType == VIEW_CHANGEITEM) m_itemCompare.UpdateChangeItemInfo(&item);
  else m_itemCompare.UpdateAddItemInfo(&item);
}

// --- Requests ---

void Costume_UI::OnEquipItem() {
  m_equipMode = EQUIP_ADD;
  if (const auto* const item = m_itemList.GetSelectedItem()) requestEquip(item->itemUID(), EquipWait::COVERED);
}

void Costume_UI::OnChangeItem() {
  // Set before the request, so that the take-off belonging to the swap does not close the list
  // early.
  m_equipMode = EQUIP_CHANGE;
  const auto* const item = m_itemList.GetSelectedItem();
  const auto* const worn = m_itemCompare.EquipItem();
  if (item && worn) requestSwap(item->itemUID(), worn->itemUID(), EquipWait::COVERED);
}

void Costume_UI::OnUnEquipItem() {
  using T = kv_ConstTIDs;
  const kv_ItemModel& warehouse = kv_UserDB::ItemModel();
  // The item taken off needs a free slot: with 50 of 50 in use the player gets a message and no
  // request goes out.
  if (warehouse.GetWarehouseSlotSize() >= warehouse.GetWarehouseMaxSlotSize())
    return PopupHelper::OpenPopupStype1InputTextTID(0, T::COSTUME_NOT_UNEQUIP_01, false, T::CONFIRM_OK);
  m_equipMode = EQUIP_ADD;
  if (const auto* const worn = m_itemCompare.EquipItem()) requestTakeOff(worn->itemUID(), EquipWait::COVERED);
}

void Costume_UI::OnRecvEquipItem(const kv_Ref<kv_EquipItemBase>& item) {
  // Equipment of another owner is ignored, and the request stays open.
  if (!item || item->equipOwnerUID() != kv_UserDB::UserStatusModel().UID()) return;
  if (item->slotType() == ItemEquipSlotType::Accessory) {
    // The old accessory gives up its place before the new one takes it: for place 2, the old one
    // goes to -1 and the new one to 2. This comes before CloseItemList(), which fills the slots
    // again.
    if (const auto* const replaced = m_itemCompare.EquipItem())
      kv_UserDB::EquipModel().SetAccessorySlotPos(replaced->itemUID(), -1);
    kv_UserDB::EquipModel().SetAccessorySlotPos(item->itemUID(), m_accessoryPlace);
  }
  // Reset after its use above, so that a later event does not inherit the place.
  m_accessoryPlace = -1;
  m_equipMode = EQUIP_ADD;
  qd_LoadingBarHelper::EndSemiLoading();
  CloseItemList();
}

// A change ends with what is put on. What it takes off may leave after that.
void Costume_UI::OnRecvUnEquipItem() {
  if (m_equipMode == EQUIP_CHANGE) return;
  qd_LoadingBarHelper::EndSemiLoading();
  CloseItemList();
}
