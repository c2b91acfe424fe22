/*
 * Asks twice before a craft: the first popup shows price, materials and products, and the last one
 * hands the recipe to the store. setCraftInfo() keeps the recipe and draws it through the virtual
 * show(), and confirm() closes the popup and passes the recipe to confirmed(), which each popup
 * answers in its own way. The recipe is kept as a pointer, so it must outlive both popups.
 */
#include "game/items/crafting/store_craft_confirm_screen.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/items/crafting/recipe_view.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::SetEnableUI;

void CraftQuestion::InitializedCall() {
  StoreQuestion::InitializedCall();
  bind("list_material", m_materials);
  m_materials->setItemRendererClass<StoreCraft_Material_Tile>();
}

void CraftQuestion::ActivedCall() {
  StoreQuestion::ActivedCall();
  setCraftInfo(m_CraftInfo);
}

void CraftQuestion::confirm() {
  close();
  if (m_CraftInfo) confirmed(*m_CraftInfo);
}

void CraftQuestion::setCraftInfo(const kv_CraftInfoType* recipe) {
  // Null is kept too and leaves the former drawing in place. confirm() then closes the popup and
  // goes no further.
  m_CraftInfo = recipe;
  if (recipe) show(*recipe);
}

void CraftQuestion::show(const kv_CraftInfoType& recipe) {
  showMaterials(*m_materials, recipe);
  Set_UILabelText("label_cost", std::to_string(recipe.m_nCraft_Brem));
}

// --- The first ---

namespace {

// The icons for further products count from 0 but skip the first reward. With two rewards, index 0
// gives products[1] and index 1 gives null, as does an item id of 0.
const kv_CraftRewardType* otherProduct(const kv_CraftInfoType& recipe, unsigned index) {
  const auto& products = recipe.m_vecCraft_Reward;
  return index + 1 < products.size() && products[index + 1].m_cidItemCID != 0 ? &products[index + 1] : nullptr;
}

}  // namespace

void StoreCraft_Confirm_UI::InitializedCall() {
  CraftQuestion::InitializedCall();
  onClick("icon_reward", [this] {
    if (m_CraftInfo) openProductDetails(FindCustomId_Safety("icon_reward"), *m_CraftInfo);
  });
  // The handlers are bound once and look the recipe up at the tap, so they follow a later
  // setCraftInfo().
  for (unsigned i = 0; i < kv_ConstVars::STORECRAFT_REWARD_HIDDEN_ITEM_MAX; ++i)
    onClick("icon_reward_hidden_" + std::to_string(i), [this, i] { openDetailsOfOther(i); });
}

void StoreCraft_Confirm_UI::show(const kv_CraftInfoType& recipe) {
  constexpr std::uint32_t COVERED = 0xFDECB4, TOO_LITTLE = 0xFCA597;
  const bool isCovered = recipe.m_nCraft_Brem <= kv_UserDB::UserStatusModel().Brem();
  colorText(FindCustomId_Safety<kv_TextLabel>("label_cost"), isCovered ? COVERED : TOO_LITTLE);
  CraftQuestion::show(recipe);
  showProduct(*this, FindCustomId_Safety<kv_ItemIcon>("icon_reward"), recipe);
  for (unsigned i = 0; i < kv_ConstVars::STORECRAFT_REWARD_HIDDEN_ITEM_MAX; ++i) showOther(recipe, i);
}

void StoreCraft_Confirm_UI::showOther(const kv_CraftInfoType& recipe, unsigned index) {
  const auto& hidden = recipe.m_vecCraft_Reward_Hide;
  const kv_CraftRewardType* const product = otherProduct(recipe, index);
  // The flags are shifted by one like the rewards, and a flag that the list is too short for
  // counts as not hidden. The cover lies over a hidden product and over an empty place alike.
  const bool isHidden = index + 1 < hidden.size() && hidden[index + 1].m_Craft_Reward_Hide;
  const bool isShown = product && !isHidden;
  auto& icon = FindCustomId_Safety<kv_ItemIcon>("icon_reward_hidden_" + std::to_string(index));
  if (isShown) icon.Set_ItemType(kv_DataFactory::ItemBaseInfo().Get(product->m_cidItemCID), product->m_nItemCount);
  SetEnableUI(&icon, isShown);
  Set_UIControlVisible("img_reward_hidden_cover_" + std::to_string(index), !isShown);
}

void StoreCraft_Confirm_UI::openDetailsOfOther(unsigned index) {
  const kv_CraftRewardType* const product = m_CraftInfo ? otherProduct(*m_CraftInfo, index) : nullptr;
  if (product) ItemDetailViewHelper::Show(this, product->m_cidItemCID);
}

void StoreCraft_Confirm_UI::confirmed(const kv_CraftInfoType& recipe) {
  // The reference is to the recipe itself and not to this popup's member, so it doesn't depend on
  // what this popup holds later.
  kv_UIMgr::INST->ckey_active<StoreCraft_Confirm_Last_UI>(
      UIFileCID::StoreCraft_Confirm_Last, this,
      [&recipe](StoreCraft_Confirm_Last_UI& popup) { popup.setCraftInfo(&recipe); });
}

// --- The last ---

void StoreCraft_Confirm_Last_UI::confirmed(const kv_CraftInfoType& recipe) {
  if (auto* const store = kv_OpenScreen<StoreCraft_UI>(UIFileCID::StoreCraft)) store->Craft(recipe);
}
