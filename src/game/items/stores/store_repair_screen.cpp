/*
 * Lets the player pick blunt gear, pays for its repair and shows the outcome. SharpnessView draws
 * weapon, rod and accessories for both the store and the result popup, while StoreRepair_UI keeps
 * the selection as item uids. After the question, Repair sends one request per uid; the answers
 * gather in m_repairs, and the last one brings up the result. Closing that calls EndRepair, which
 * empties both sets and redraws. Whatever changes m_selected must call UpdateItemList, which also
 * renews cost and buttons.
 */
#include "game/items/stores/store_repair_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/row_item.h"
#include "game/items/stores/store_repair_popups.h"
#include "game/items/worn_items.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "protocol/network_util.h"
#include "rules/growth_cost.h"
#include "rules/repair_price.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::takeItem;
using T = kv_ConstTIDs;

namespace {

bool canRepair(const kv_EquipItemBase& item) { return kv_CanRepair(*item.itemInfo(), item.Sharpness()); }

// Built from what is worn at the moment, so it serves both to select everything and to weed out
// stale uids.
std::set<std::uint32_t> bluntItems() {
  std::set<std::uint32_t> uids;
  for (const auto& item : wornItems())
    if (canRepair(*item)) uids.insert(item->itemUID());
  return uids;
}

}  // namespace

// --- What the player wears ---

void SharpnessView::bind(kv_CoreLayerUI& layout, std::uint32_t slash, const Tap& onTap) {
  // The handlers keep pointers to m_weapon and m_rod, so the view must stay where it is once it is
  // bound.
  for (const auto& [place, name] : {std::pair{&m_weapon, "weapon"}, {&m_rod, "rod"}}) {
    place->slot.bind(layout, slash, name);
    layout.onClick(std::string("icon_") + name, [onTap, place] {
      // Reads the item at the time of the tap and holds its own reference, because onTap may lead
      // back to show, which replaces place->item.
      if (const kv_Ref item = place->item) onTap(*item);
    });
  }
  m_accessories = &layout.FindCustomId_Safety<kv_ListControl>("list_accessory");
  m_accessories->setItemRendererClass<StoreRepair_Item_Tile>();
}

void SharpnessView::show(const std::set<std::uint32_t>& selected, const Repairs* repairs) {
  // The list always gets this many rows. Were it 3, one worn accessory would be followed by two
  // empty rows, and a fourth accessory would be left out.
  const auto places = std::size_t(kv_ConstVars::STOREREPAIR_EQUIP_ACCESSORY_SLOT_MAX);
  SharpnessData weapon, rod;
  std::vector<kv_Ref<db_StoreRepair>> accessories;
  for (const auto& item : wornItems()) {
    // The item's present state decides whether it can be repaired; the selection only adds the
    // tick.
    SharpnessData data{
        .item = item, .m_can_repair = canRepair(*item), .m_selected = selected.contains(item->itemUID())};
    if (repairs)
      if (const auto done = repairs->find(item->itemUID()); done != repairs->end()) data.repaired = done->second;
    const int slot = item->itemInfo()->m_eLink_EquipSlot;
    // Beside the result of a weapon or rod no earlier bonus shines.
    data.isOverfull =
        item->Sharpness() > item->itemInfo()->m_nSharpness_Value && (!repairs || slot == ItemEquipSlotType::Accessory);
    if (slot == ItemEquipSlotType::Weapon) weapon = data;
    if (slot == ItemEquipSlotType::FishingRod) rod = data;
    // Weapon and rod were copied above and keep their flag; this changes the accessories' copy
    // alone.
    if (repairs) data.m_can_repair = false;  // its row then shows details
    if (slot == ItemEquipSlotType::Accessory && accessories.size() < places)
      accessories.push_back(kv_Make<db_StoreRepair>(data));
  }
  while (accessories.size() < places) accessories.push_back(kv_Make<db_StoreRepair>(SharpnessData{}));
  // An empty place gets a null item, so a tap on it does nothing.
  m_weapon.item = weapon.item, m_rod.item = rod.item;
  m_weapon.slot.show(weapon);
  m_rod.slot.show(rod);
  m_accessories->DataProvider().Set(accessories);
}

void SharpnessView::stopEffects() {
  m_weapon.slot.stopEffect(), m_rod.slot.stopEffect();
  // Drops the accessory rows as well; show has to run again before they reappear.
  m_accessories->DataProvider().removeAll();
}

// --- The store ---

void StoreRepair_UI::InitializedCall() {
  Store_UI::InitializedCall();
  m_view.bind(*this, T::STOREREPAIR_SLASH, {this, [this](const kv_EquipItemBase& item) { tap(item); }});
  onClick("btn_select_all", [this] { m_selected = bluntItems(), UpdateItemList(); });
  onClick("btn_unselect_all", [this] { m_selected.clear(), UpdateItemList(); });
  onClick("btn_confirm", [this] {
    // The cost is worked out at the press and passed by value, so the question shows the sum for
    // the selection as it stood then.
    kv_UIMgr::INST->ckey_active<StoreRepair_Confirm_UI>(
        UIFileCID::StoreRepair_Confirm, this,
        [cost = GetRepairCost()](StoreRepair_Confirm_UI& question) { question.setCostInfo(cost); });
  });
}

void StoreRepair_UI::ActivedCall() {
  // Cleared before the base call, so that anything it draws starts without a selection from the
  // last visit.
  m_selected.clear();
  m_repairs.clear();
  Store_UI::ActivedCall();
}

void StoreRepair_UI::DeActivatingCall() {
  m_view.stopEffects();
  Store_UI::DeActivatingCall();
}

void StoreRepair_UI::UpdateItemList() {
  const std::set<std::uint32_t> blunt = bluntItems();
  // Items that were taken off or have become sharp leave the selection here. From this line on
  // m_selected is a subset of blunt, which the comparisons below rely on.
  std::erase_if(m_selected, [&](std::uint32_t uid) { return !blunt.contains(uid); });
  m_view.show(m_selected);
  const int cost = GetRepairCost();
  Set_UILabelText("label_cost", std::to_string(cost));
  const qd_UIDataSettingHelper::Panel panel = this;
  // With 7 and 9 blunt and only 7 selected, "select all" is enabled and "unselect all" is not;
  // with both selected it is the reverse. If nothing is blunt, both are disabled.
  panel.enable("btn_select_all", m_selected != blunt);
  panel.enable("btn_unselect_all", !blunt.empty() && m_selected == blunt);
  // Having exactly the cost is enough. An empty selection costs 0 and so needs its own test.
  FindCustomId_Safety("btn_confirm").SetEnable(!m_selected.empty() && kv_UserDB::UserStatusModel().Brem() >= cost);
}

int StoreRepair_UI::GetRepairCost() const {
  // Summed in 64 bits, so that several high prices can't overflow before limitedInt narrows the
  // total to int.
  std::int64_t cost = 0;
  for (const auto& item : wornItems())
    if (m_selected.contains(item->itemUID())) cost += kv_RepairPrice(*item->itemInfo(), item->Sharpness());
  return limitedInt(cost);
}

void StoreRepair_UI::tap(const kv_EquipItemBase& item) {
  kv_SecondTap::noteDeed();  // a tick
  // What needs no repair is never selected; a tap on it opens its details instead.
  if (!canRepair(item)) ItemDetailViewHelper::Show(&item);
  else if (m_selected.contains(item.itemUID())) UnSelectItem(item);
  else SelectItem(item);
}

void StoreRepair_UI::SelectItem(const kv_EquipItemBase& item) {
  m_selected.insert(item.itemUID());
  UpdateItemList();
}

void StoreRepair_UI::UnSelectItem(const kv_EquipItemBase& item) {
  m_selected.erase(item.itemUID());
  UpdateItemList();
}

// --- The repairs ---

void StoreRepair_UI::Repair() {
  m_repairs.clear();
  // Loops over a copy, since sending calls OnSendRepair and a change to m_selected meanwhile would
  // upset the iteration.
  for (const std::uint32_t uid : std::set(m_selected))
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_RECOVER_ITEM_REQ{uid});
}

void StoreRepair_UI::OnSendRepair(const CPacket_RECOVER_ITEM_REQ&) { beginRequest(); }

void StoreRepair_UI::OnRecvRepair(const CPacket_RECOVER_ITEM_RES& answer) {
  // Taken before endRequest, which may end the waiting. Only the answer that turns waiting into
  // not waiting goes on: of three requests, the first two answers just record their repair.
  // Refused items are missing from m_repairs, but the result is shown all the same.
  const bool wasWaiting = isWaiting();
  if (endRequest(answer.m_sErrorCode)) m_repairs[answer.m_ItemUID] = answer.m_bBonus;
  if (!wasWaiting || isWaiting()) return;
  const auto isReasonRead = [] { return !kv_UIMgr::INST->IsExistActivedPopupWindow(); };
  // A refusal may have opened an error popup; the result waits until no popup is active.
  kv_UIMgr::INST->when(isReasonRead, {this, [this] { showResult(); }});  // no guide holds it up: it may wait for this
}

void StoreRepair_UI::showResult() {
  // The wait may outlast the screen, and a store already left shows no result.
  if (!IsActivated()) return;
  // setResultInfo takes its own copy, so EndRepair can clear m_repairs without touching the
  // popup's.
  kv_UIMgr::INST->ckey_active<StoreRepair_Result_UI>(
      UIFileCID::StoreRepair_Result, this, [this](StoreRepair_Result_UI& result) { result.setResultInfo(m_repairs); });
}

void StoreRepair_UI::EndRepair() {
  UpdateCartoonBox(DEAL);
  m_selected.clear();
  m_repairs.clear();
  UpdateItemList();
}

void StoreRepair_UI::OpenErrorPopup(int errorCode) {
  constexpr int TOO_LITTLE_BREM = -29970, NO_SUCH_ITEM = -29989;
  // Codes other than these two get the general text about a failed repair.
  const std::uint32_t text = errorCode == TOO_LITTLE_BREM ? T::ITEM_LACK_OF_BREM
                             : errorCode == NO_SUCH_ITEM  ? T::ITEM_NOT_EXIST
                                                          : T::ITEM_RECOVER_SHARPNESS_FAILED;
  kv_DialogCloser::tell("", localText(text), localText(T::CONFIRM_OK));
}

// --- The accessories' tile ---

void StoreRepair_Item_Tile::InitializedCall() {
  m_slot.bind(*this, T::STOREREPAIRITEMTILE_SLASH);
  onClick("icon_item", [this] { onTap(); });
}

void StoreRepair_Item_Tile::dispose() {
  // The effect is ended before the base class disposes of the tile.
  m_slot.stopEffect();
  kv_TileControl::dispose();
}

void StoreRepair_Item_Tile::setData(kv_ListItem item) {
  const auto* const row = takeItem<db_StoreRepair>(*this, std::move(item));
  if (row) m_slot.show(row->data);
  else m_slot.stopEffect();
}

void StoreRepair_Item_Tile::onTap() {
  const auto* const row = dataAs<db_StoreRepair>();
  if (!row || !row->data.item) return;
  // tap can reach UpdateItemList, which replaces the rows. The copy has its own reference to the
  // item, so it stays valid after its row is gone.
  const SharpnessData data = row->data;  // the list is filled anew
  if (!data.m_can_repair) ItemDetailViewHelper::Show(data.item.get());
  else if (auto* const store = kv_OpenScreen<StoreRepair_UI>(UIFileCID::StoreRepair)) store->tap(*data.item);
}
