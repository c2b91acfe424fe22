#pragma once

#include "game/fillers/requirement_rows.h"
#include "ui/lists/item_renderer.h"

class kv_ItemIcon;
class kv_ListControl;
class kv_TextLabel;
struct kv_CraftInfoType;

// A recipe as the stores show it: what comes out of it, and what it takes of what the player has.

const kv_ItemBaseInfoType* productOf(const kv_CraftInfoType& recipe);  // null when it has no row
// There is money and material enough. An upgrade also takes the item itself, which may be worn and is not counted.
bool IsCanCraft(const kv_CraftInfoType& recipe, int upgradedCid = 0);

// Into "label_name" and the icon: the product, or the recipe's own name and icon if it has one. Then a tap on the icon
// tells nothing.
void showProduct(kv_CoreLayerUI& layout, kv_ItemIcon& icon, const kv_CraftInfoType& recipe);
void openProductDetails(kv_CoreControl& icon, const kv_CraftInfoType& recipe);

struct MaterialData {
  const kv_ItemBaseInfoType* item = nullptr;  // null for an empty place, which shows covered
  int stack = 0;
};
void showMaterials(kv_ListControl& list, const kv_CraftInfoType& recipe);  // in rows of the next class

class StoreCraft_Material_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void showCounts(const MaterialData& material);
};

void colorText(kv_TextLabel& label, std::uint32_t color);
