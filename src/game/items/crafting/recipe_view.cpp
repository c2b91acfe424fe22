/*
 * Shows a craft recipe: its product, its materials, and whether the player can make it now. The
 * functions write into controls that the caller provides, and the list of materials gets
 * MaterialData rows, which StoreCraft_Material_Tile draws. What the player holds is read from the
 * item model whenever it is needed and not stored.
 */
#include "game/items/crafting/recipe_view.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using qd_UIDataSettingHelper::takeItem;

namespace {

// Both category and index must be set. The answer decides between the recipe's icon and name and
// those of the product, and also whether a tap opens details.
bool hasOwnIcon(const kv_CraftInfoType& recipe) {
  return recipe.m_eCraft_Reward_Icon_Category != IconType::None && recipe.m_nCraft_Reward_Icon_Index > 0;
}

int held(ItemCID item) { return kv_UserDB::ItemModel().GetItemStackCount(item); }

}  // namespace

void colorText(kv_TextLabel& label, std::uint32_t color) { label.DefaultFormat().color = color; }

// The first reward stands for the whole recipe. The result is null if there is none or if its item
// has no row, so callers have to check.
const kv_ItemBaseInfoType* productOf(const kv_CraftInfoType& recipe) {
  const auto& products = recipe.m_vecCraft_Reward;
  return products.empty() ? nullptr : kv_DataFactory::ItemBaseInfo().Get(products.front().m_cidItemCID);
}

// Entries with item 0 are unused and pass. So does the item being upgraded, whatever number is
// held. For the others the full count is needed: of 3 required, 3 held will do and 2 will not.
// Without materials, Brem alone decides.
bool IsCanCraft(const kv_CraftInfoType& recipe, int upgradedCid) {
  return recipe.m_nCraft_Brem <= kv_UserDB::UserStatusModel().Brem() &&
         std::ranges::all_of(recipe.m_vecCraft_Material, [=](const kv_CraftMaterialType& material) {
           const int cid = material.m_cidItemCID;
           return cid == 0 || cid == upgradedCid || material.m_nItemCount <= held(cid);
         });
}

// --- The product ---

void showProduct(kv_CoreLayerUI& layout, kv_ItemIcon& icon, const kv_CraftInfoType& recipe) {
  const kv_ItemBaseInfoType* const product = productOf(recipe);
  if (hasOwnIcon(recipe)) {
    // Clears the item first, so that the icon does not keep the product of a recipe shown before.
    icon.Set_ItemType(nullptr, 0);
    icon.setCategory(kv_IconCategoryName(recipe.m_eCraft_Reward_Icon_Category));
    icon.setIndex(recipe.m_nCraft_Reward_Icon_Index);
    layout.Set_UILabelText("label_name", localText(recipe.m_Text_Info.m_nName_TID));
  } else if (product) {
    icon.Set_ItemType(product, recipe.m_vecCraft_Reward.front().m_nItemCount);
    layout.Set_UILabelText("label_name", localText(product->m_nName_TID));
  }
}

// A recipe with an icon of its own opens nothing, even if it has a product.
void openProductDetails(kv_CoreControl& icon, const kv_CraftInfoType& recipe) {
  const kv_ItemBaseInfoType* const product = productOf(recipe);
  if (product && !hasOwnIcon(recipe)) ItemDetailViewHelper::Show(&icon, product->m_cidKey);
}

// --- The materials ---

void showMaterials(kv_ListControl& list, const kv_CraftInfoType& recipe) {
  // The list has a fixed number of rows. Those beyond the recipe's materials stay without an item
  // and are drawn covered; materials beyond the last row are not shown.
  std::vector<MaterialData> rows(kv_ConstVars::STORECRAFT_MATERIAL_ITEM_MAX);
  for (std::size_t i = 0; i < std::min(rows.size(), recipe.m_vecCraft_Material.size()); ++i) {
    const kv_CraftMaterialType& material = recipe.m_vecCraft_Material[i];
    rows[i] = {kv_DataFactory::ItemBaseInfo().Get(material.m_cidItemCID), material.m_nItemCount};
  }
  list.DataProvider().Set(rows);
}

void StoreCraft_Material_Tile::InitializedCall() {
  onClick("icon_item", [this] {
    // The row is read at the tap, so the details belong to the material that the tile has by then.
    const auto* const material = dataAs<MaterialData>();
    if (material && material->item) ItemDetailViewHelper::Show(this, material->item->m_cidKey);
  });
}

void StoreCraft_Material_Tile::setData(kv_ListItem item) {
  const auto* const material = takeItem<MaterialData>(*this, std::move(item));
  if (!material) return;
  for (const char* const part : {"icon_item", "label_has_count", "label_slash", "label_need_count"})
    SetEnableUI(&FindCustomId_Safety(part), material->item != nullptr);
  Set_UIControlVisible("img_cover", !material->item);
  // showCounts() reads the item without a check, so it may be called only when there is one.
  if (material->item) showCounts(*material);
}

void StoreCraft_Material_Tile::showCounts(const MaterialData& material) {
  constexpr int MOST = 999;
  constexpr std::uint32_t ENOUGH = 0xFFFFFF, TOO_FEW = 0x7F2201;
  const int owned = held(material.item->m_cidKey);
  Set_UIItemIcon_ItemType("icon_item", material.item, 0);
  auto& label = FindCustomId_Safety<kv_TextLabel>("label_has_count");
  // The colour compares the real number, not the capped text. With 1100 held and 1200 needed, the
  // text stops at 999 with the plus text before it, and the colour still tells that it is too few.
  // Exactly 999 is shown as it is.
  colorText(label, owned >= material.stack ? ENOUGH : TOO_FEW);
  label.setText(owned > MOST ? localText(kv_ConstTIDs::STORECRAFTMATERIALTILE_PLUS) + std::to_string(MOST)
                             : std::to_string(owned));
  Set_UILabelText("label_need_count", std::to_string(material.stack));
}
