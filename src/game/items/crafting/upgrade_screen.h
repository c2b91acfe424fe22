#pragma once

#include <array>

#include "game/items/crafting/upgrade_tile.h"
#include "game/items/item_receivers.h"

class ItemUpgrade_Progress;
class kv_BitmapButton;
class kv_ItemIcon;
class kv_ListControl;
class kv_TextLabel;
struct kv_CraftInfoType;

// The whetstone yard, where an item of the player's becomes a better one by a recipe that takes the item itself. The
// list has those that are worn, too.
class ItemUpgrade_UI final : public kv_CoreLayerUI, public UpgradeReceiver {
 public:
  ItemUpgrade_UI();
  void dispose() override;

  static bool IsUpgradeItem(const kv_ItemBaseInfoType* itemInfo);
  static bool IsCanUpgradeItem(const kv_ItemBaseInfoType* itemInfo);  // there is money and material enough

  void OnItemUpgrade(std::uint32_t itemUID) override;

 private:
  static constexpr int PLACES = 4;  // for materials, and for what comes out

  struct Place {
    kv_Ref<kv_ItemIcon> icon;
    kv_Ref<kv_TextLabel> label;  // of a material
    const kv_ItemBaseInfoType* item = nullptr;
  };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;
  void bindPlaces();
  void openProgress();

  void refreshRows();
  void showRows();
  void sortByNext();

  void select(std::uint32_t uid);
  void selectNone();
  void showRecipe(const kv_CraftInfoType& recipe, ItemCID own);
  static void show(Place& place, const kv_ItemBaseInfoType* item);
  static void showMaterial(Place& place, const kv_ItemBaseInfoType& item, int needed);

  void confirm();
  void send();

  kv_Ref<kv_ItemIcon> m_input;
  kv_Ref<kv_TextLabel> m_price;
  kv_Ref<kv_BitmapButton> m_ok;
  kv_Ref<kv_ListControl> m_list;
  std::array<Place, PLACES> m_materials, m_products;
  std::vector<kv_Ref<kv_ListValue<kv_TileItemUpgrade::Row>>> m_rows;
  kv_Ref<ItemUpgrade_Progress> m_progress;
  std::uint32_t m_inputItemUID = 0;  // 0: none
  int m_sortType = 0;
};
