#pragma once

#include <map>
#include <set>

#include "game/items/item_receivers.h"
#include "game/items/stores/sharpness_slot.h"
#include "game/items/stores/store_screen.h"
#include "ui/lists/item_renderer.h"

// The repairs of a batch that have succeeded, by the item's uid; true: with a bonus.
using Repairs = std::map<std::uint32_t, bool>;

// A row of the accessories.
class db_StoreRepair final : public kv_IListCollectionData {
 public:
  explicit db_StoreRepair(SharpnessData of) : data(std::move(of)) {}
  const SharpnessData data;
};

// What the player wears, for the store and its result: weapon, rod and accessories.
class SharpnessView {
 public:
  using Tap = kv_Call<const kv_EquipItemBase&>;  // on a weapon or rod

  void bind(kv_CoreLayerUI& layout, std::uint32_t slash, const Tap& onTap);
  void show(const std::set<std::uint32_t>& selected, const Repairs* repairs = nullptr);  // of a result: only that
  void stopEffects();

 private:
  struct Place {
    SharpnessSlot slot;
    kv_Ref<kv_EquipItemBase> item;
  };
  Place m_weapon, m_rod;
  kv_Ref<kv_ListControl> m_accessories;
};

// The store that sharpens what the player wears. It sends one request for each item, and shows the result when the last
// answer has come.
class StoreRepair_UI final : public Store_UI, public RepairReceiver {
 public:
  StoreRepair_UI() : Store_UI(SHOP_REPAIR, OpenErrorPopup) {}

  static void OpenErrorPopup(int errorCode);  // for a code that the error table lacks

  void Repair();                           // the player has confirmed
  void EndRepair();                        // and has seen the result
  void tap(const kv_EquipItemBase& item);  // picks what is blunt or drops it again, and tells about anything else
  void SelectItem(const kv_EquipItemBase& item);
  void UnSelectItem(const kv_EquipItemBase& item);

  void OnSendRepair(const CPacket_RECOVER_ITEM_REQ& request) override;
  void OnRecvRepair(const CPacket_RECOVER_ITEM_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void UpdateItemList() override;

  int GetRepairCost() const;
  void showResult();

  SharpnessView m_view;
  std::set<std::uint32_t> m_selected;
  Repairs m_repairs;
};

class StoreRepair_Item_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void dispose() override;

 private:
  void InitializedCall() override;
  void onTap();

  SharpnessSlot m_slot;
};
