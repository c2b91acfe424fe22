/*
 * Lets the player choose an owned item that has an upgrade recipe, shows what the upgrade takes
 * and gives, and sends the request. refreshRows() builds the list from the warehouse and the worn
 * items, and a tap on a row leads to select(). m_inputItemUID is what the list, the detail view
 * and the request share. The button leads through confirm() and openProgress() to the progress
 * popup, whose done event calls send(); the result comes back through OnItemUpgrade().
 */
#include "game/items/crafting/upgrade_screen.h"

#include <algorithm>

#include "base/lists/lookup.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/items/crafting/recipe_view.h"
#include "game/items/crafting/upgrade_progress.h"
#include "game/items/sort_chain.h"
#include "game/items/worn_items.h"
#include "game/menu/back_home.h"
#include "game/menu/hud_item.h"
#include "game/scenes/panel.h"
#include "player/items/equip_helper.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/controls/bitmap_button.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/owned_screen.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using T = kv_ConstTIDs;

// --- Recipes ---

namespace {

const kv_CraftInfoType* recipeFor(const kv_ItemBaseInfoType* item) {
  return item && item->m_cidItem_UpgradeRecipe != 0 ? kv_DataFactory::CraftInfo().Get(item->m_cidItem_UpgradeRecipe)
                                                    : nullptr;
}

void tint(kv_CoreControl& label, bool isCovered) {
  // The former colour is cleared first, since the new one is combined with what is there.
  label.LocalColor().Identity();
  label.LocalColor().concatToColor(isCovered ? kv_ConstVars::ITEMUPGRADE_COL_ENOUGH
                                             : kv_ConstVars::ITEMUPGRADE_COL_LACK);
}

}  // namespace

bool ItemUpgrade_UI::IsUpgradeItem(const kv_ItemBaseInfoType* itemInfo) {
  const kv_CraftInfoType* const recipe = recipeFor(itemInfo);
  // The recipe must also use up the item itself. With materials 100 and 200 it is an upgrade for
  // item 100, but not for item 300, even if that names the same recipe.
  return recipe && kv_FirstWith(recipe->m_vecCraft_Material, &kv_CraftMaterialType::m_cidItemCID, itemInfo->m_cidKey);
}

bool ItemUpgrade_UI::IsCanUpgradeItem(const kv_ItemBaseInfoType* itemInfo) {
  // The order matters: the first test makes sure that there is a recipe to dereference. The item's
  // own id is passed on so that it isn't counted among the materials.
  return IsUpgradeItem(itemInfo) && IsCanCraft(*recipeFor(itemInfo), itemInfo->m_cidKey);
}

// --- Opening and closing ---

ItemUpgrade_UI::ItemUpgrade_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void ItemUpgrade_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  bind("select_item", m_input);
  bind("need_brem", m_price);
  bind("btn_ok", m_ok);
  bind("item_list", m_list);
  bindPlaces();
  m_list->setItemRendererClass<kv_TileItemUpgrade>();
  // The handlers go by place, the first for sorting and the second for confirming, so the layout's
  // event forms must keep that order.
  DataFormContainer().setEventFormSource({{this, [this] { sortByNext(); }}, {this, [this] { confirm(); }}});
  if (const auto& forms = DataFormContainer().eventForms; !forms.empty())
    FindCustomId_Safety(forms.front().customid).countsEachTap = true;
  onClick("select_item", [this] { ItemDetailViewHelper::Show(ownedItem(m_inputItemUID)); });
  // This screen owns the progress popup and destroys it in dispose(). If it couldn't be made,
  // openProgress() does nothing and no request is sent.
  m_progress = kv_UIMgr::INST->CreateUI_Immediately<ItemUpgrade_Progress>(kv_ConstVars::ITEMUPGRADE_RES_PROGRESS,
                                                                          UILayerGroup::TOP);
  if (m_progress)
    m_progress->addEventListener<&ItemUpgrade_UI::send>(kv_EventType_HUD::ITEMUPGRADEPROGRESS_PROGRESS_DONE, this);
  refreshRows();
  selectNone();
}

void ItemUpgrade_UI::bindPlaces() {
  const auto bindIcon = [this](const std::string& id, Place& place) {
    bind(id, place.icon);
    // The place is captured by reference, which holds because the places are members of this
    // screen. Its item is read at the tap, so the handler needn't be bound again for another
    // recipe.
    onClick(id, [&place] {
      if (place.item) ItemDetailViewHelper::Show(place.icon.get(), place.item->m_cidKey);
      else ItemDetailViewHelper::Hide();
    });
  };
  for (std::size_t i = 0; i < PLACES; ++i) {
    // The layout counts from 1: place 0 is "material_icon_1", "material_label_1a" and
    // "upgrade_item_1". Products get no label, which is why show() checks for one.
    const std::string number = std::to_string(i + 1);
    bindIcon("material_icon_" + number, m_materials[i]);
    bind("material_label_" + number + "a", m_materials[i].label);
    bindIcon("upgrade_item_" + number, m_products[i]);
  }
}

void ItemUpgrade_UI::dispose() {
  kv_DestroyOwned(m_progress);
  m_rows.clear();
  kv_CoreLayerUI::dispose();
}

void ItemUpgrade_UI::ActivedCall() {
  // The choice is cleared first, since refreshRows() marks the row whose uid is in m_inputItemUID.
  selectNone();
  refreshRows();
}

void ItemUpgrade_UI::DeActivatingCall() { ItemDetailViewHelper::Hide(); }

void ItemUpgrade_UI::redraw() {
  // select() rebuilds the rows only if the item is still owned and has a recipe, so they are
  // rebuilt here for when it has gone.
  refreshRows();
  select(m_inputItemUID);
}

// --- The list ---

namespace {

using Row = kv_ListValue<kv_TileItemUpgrade::Row>;
using Key = SortKey<Row>;

// Rows are made only for items that passed IsUpgradeItem(), so the item and its info are not null.
const kv_ItemBaseInfoType& infoOf(const Row& row) { return *row.value.item->itemInfo(); }

template <int Slot>
SortValues bySlot(const Row& row) {
  const int slot = infoOf(row).m_eLink_EquipSlot;
  // The wanted slot is told apart by the first value and the others by their number: if slot 3 is
  // wanted, slot 3 gives {0, -3}, slot 5 gives {1, -5} and slot 2 gives {1, -2}.
  return {slot == Slot ? 0.0 : 1.0, -double(slot)};
}

constexpr std::uint32_t GRADE = 7010037, WEAPON = 7010114, ACCESSORY = 5000012, LEVEL = 7110014;
// The leading numbers equal the places in the array, and m_sortType runs over them.
constexpr Key KEYS[] = {
    {0, &GRADE, [](const Row& row) { return SortValues{-double(infoOf(row).m_eItem_Grade)}; }},
    {1, &WEAPON, bySlot<ItemEquipSlotType::Weapon>},
    {2, &ACCESSORY, bySlot<ItemEquipSlotType::Accessory>},
    {3, &LEVEL, [](const Row& row) { return SortValues{-double(infoOf(row).m_nRequire_BaseLevel)}; }},
};

}  // namespace

void ItemUpgrade_UI::refreshRows() {
  m_rows.clear();
  const auto add = [this](kv_ItemBase* item, bool isWorn) {
    if (!IsUpgradeItem(item->itemInfo())) return;
    // Whether the row is selected is settled when it is made, so a new choice needs new rows.
    m_rows.push_back(
        kv_Make<Row>(kv_TileItemUpgrade::Row{item,
                                             isWorn,
                                             {this, [this](kv_TileItemUpgrade& tile) { select(tile.itemUID()); }},
                                             item->itemUID() == m_inputItemUID}));
  };
  for (const auto& item : kv_UserDB::ItemModel().GetWarehouse()) add(item.get(), false);
  for (const auto& item : wornItems()) add(item.get(), true);
  showRows();
}

void ItemUpgrade_UI::showRows() {
  const std::span<const Key> keys(KEYS);
  sortByChain(m_rows, keys, m_sortType);
  m_list->DataProvider().Set(m_rows);
  for (int i = 0; i < int(std::size(KEYS)); ++i)
    Set_UILabelText("label_sort_" + std::to_string(i), localText(sortLabel(keys, m_sortType)));
}

void ItemUpgrade_UI::sortByNext() {
  // After the last key it starts over: 0, 1, 2, 3, then 0.
  m_sortType = (m_sortType + 1) % int(std::size(KEYS));
  showRows();
}

// --- The item that is to be upgraded ---

void ItemUpgrade_UI::selectNone() {
  m_inputItemUID = 0;
  m_input->Set_ItemBase(nullptr);
  m_price->setText("");
  for (Place& place : m_materials) show(place, nullptr);
  for (Place& place : m_products) show(place, nullptr);
  m_ok->SetEnable(false);
  ItemDetailViewHelper::Hide();
}

void ItemUpgrade_UI::select(std::uint32_t uid) {
  // Everything is emptied first, so a recipe with fewer materials than the last one leaves none of
  // the old ones behind.
  selectNone();
  // The uid is kept even when no such item is owned. The button then stays disabled, and confirm()
  // and send() look the item up again.
  m_inputItemUID = uid;
  const kv_ItemBase* const item = ownedItem(uid);
  const kv_CraftInfoType* const recipe = item ? recipeFor(item->itemInfo()) : nullptr;
  if (!recipe) return;
  m_input->Set_ItemBase(item);
  showRecipe(*recipe, item->itemCID());
  m_ok->SetEnable(IsCanUpgradeItem(item->itemInfo()));
  // Moves the selected mark to the new row.
  refreshRows();
}

void ItemUpgrade_UI::showRecipe(const kv_CraftInfoType& recipe, ItemCID own) {
  m_price->setText(std::to_string(recipe.m_nCraft_Brem));
  tint(*m_price, recipe.m_nCraft_Brem <= kv_UserDB::UserStatusModel().Brem());

  // Moves on only when a material is shown, so the places fill without gaps. For item 100 with
  // materials 100, 200 and 300, the first place gets 200 and the second 300. Materials beyond the
  // last place are left out.
  auto free = m_materials.begin();
  for (const kv_CraftMaterialType& material : recipe.m_vecCraft_Material) {
    const auto* const item = kv_DataFactory::ItemBaseInfo().Get(material.m_cidItemCID);
    if (item && material.m_cidItemCID != own && free != m_materials.end())
      showMaterial(*free++, *item, material.m_nItemCount);
  }
  for (std::size_t i = 0; i < std::min(m_products.size(), recipe.m_vecCraft_Reward.size()); ++i)
    show(m_products[i], kv_DataFactory::ItemBaseInfo().Get(recipe.m_vecCraft_Reward[i].m_cidItemCID));
}

void ItemUpgrade_UI::show(Place& place, const kv_ItemBaseInfoType* item) {
  place.item = item;
  place.icon->Set_ItemType(item, 0);
  // With an item the label is left alone, since showMaterial() writes it right after this.
  if (!place.label || item) return;
  place.label->setText("");
  place.label->LocalColor().Identity();
}

void ItemUpgrade_UI::showMaterial(Place& place, const kv_ItemBaseInfoType& item, int needed) {
  constexpr int MOST = 999;
  const int owned = kv_UserDB::ItemModel().GetItemStackCount(item.m_cidKey);
  show(place, &item);
  // Only the text is capped: 3 of 5 reads "3/5" and 1200 of 5 reads "+999/5". The colour goes by
  // the true count.
  place.label->setText((owned > MOST ? "+" + std::to_string(MOST) : std::to_string(owned)) + "/" +
                       std::to_string(needed));
  tint(*place.label, owned >= needed);
}

// --- The upgrade ---

void ItemUpgrade_UI::confirm() {
  // The item may have gone since it was chosen, and then there is nothing to ask.
  if (!ownedItem(m_inputItemUID)) return;
  kv_DialogCloser::ask(localText(T::ITEMUPGRADE_POPUP_CONFIRM_01), localText(T::BTN_OK),
                       {this, [this] { openProgress(); }}, localText(T::BTN_CANCEL));
}

void ItemUpgrade_UI::openProgress() {
  if (m_progress) kv_UIMgr::INST->Active(m_progress->GetID());
}

void ItemUpgrade_UI::send() {
  // Looked up once more, as the item may have gone while the question and the progress popup were
  // open.
  if (ownedItem(m_inputItemUID)) kv_NetworkUtil::PhysicalSocket().Send(CPacket_UPGRADE_ITEM_REQ{m_inputItemUID});
}

void ItemUpgrade_UI::OnItemUpgrade(std::uint32_t itemUID) {
  const kv_ItemBase* const item = ownedItem(itemUID);
  // Speaks up only when the new item is owned but can't be worn by the player's character.
  if (item && !qd_EquipHelper::IsEquipableOnPC(item->itemInfo()))
    kv_DialogCloser::tell("", localText(T::ITEMUPGRADE_POPUP_01), localText(T::BTN_OK_02));
}
