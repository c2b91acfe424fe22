#pragma once

#include "player/items/item.h"
#include "ui/lists/list_collection.h"
#include "ui/screens/popup_ui.h"

class db_CostumeEquip;
class kv_ListControl;

// Changes the rod or the lure: a list of those that the player could take, and the present one beside the selected one.
// The fishing page makes it, and owns it. It closes when the player's equipment or lure has changed.
class FishingEquip_UI final : public Popup_UI {
 public:
  void OpenFishingRod() { open(EQUIPMODE_ROD); }
  void OpenFishingLure() { open(EQUIPMODE_LURE); }
  void Close();

  void UpdateSelectItem(kv_EquipableItemBase& item);  // a row of the list has been selected
  void UpdateItemList();                              // in the present order

 private:
  enum Mode { EQUIPMODE_ROD, EQUIPMODE_LURE };
  using Rows = kv_ListOf<db_CostumeEquip>;

  ~FishingEquip_UI() override;
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivedCall() override;
  void redraw() override;

  void open(Mode mode);
  void fill();
  void sortByNext();
  void requestChange();

  void showPresent();
  void showItem(std::string_view group, const kv_ItemBaseInfoType* item, std::uint32_t uid);  // null: none
  void showStats();
  void showRodStats();
  void showLureStats();

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<Rows> m_rows;  // while it is open
  kv_Ref<kv_EquipableItemBase> m_selected;
  Mode m_mode = EQUIPMODE_ROD;
  int m_sortType = 0;
  std::pair<std::uint32_t, int> m_present;  // the rod's uid, the lure's id
};
