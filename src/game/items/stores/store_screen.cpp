/*
 * Runs the visit that the NPCs' stores share: which store is shown, which tab is current and
 * whether the keeper has greeted. SetInfo starts a visit, perhaps before the lists are bound;
 * ActivedCall then resets the tab and the selection and fills both lists. The setters refill a
 * list when their part of the visit changes. Derived stores override the two Update methods and
 * pair beginRequest with endRequest.
 */
#include "game/items/stores/store_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/items/stores/store_category_tile.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "sound/effect_players.h"
#include "ui/lists/marked_tile.h"

using qd_UIDataSettingHelper::localText;

void Store_UI::InitializedCall() {
  NPC_UI::InitializedCall();
  bindOptional("list_category", m_ListCategory);
  bindOptional("list_item", m_ListItem);
  if (m_ListCategory) m_ListCategory->setItemRendererClass<Store_Category_Tile>();
}

void Store_UI::ActivedCall() {
  NPC_UI::ActivedCall();
  IsOut = false;
  m_CurCategory = CATEGORY_ALL;
  // The old choice goes before redraw(), since a store that fills its list with showRows() would
  // carry it over.
  if (m_ListItem) m_ListItem->setSelectedIndices({});
  redraw();
  greet();
}

void Store_UI::redraw() {
  UpdateCategoryList();
  UpdateItemList();
}

void Store_UI::greet() {
  // The exchange notes this kind and greets if none was noted before. After SetInfo the buying
  // store turns 0 into 1 and greets; a switch to selling turns 1 into 2 in silence. A store
  // without a kind returns first and leaves the note alone.
  if (m_kind == SHOP_FIRST || std::exchange(ms_ShopCategory, m_kind) != SHOP_FIRST) return;
  UpdateCartoonBox(GREETING);
  kv_PlayerSe::Play(kv_ConstVars::ITEMSTORE_SND_ENTER);
}

void Store_UI::DeActivatingCall() {
  NPC_UI::DeActivatingCall();
  endTalk(IsOut);
  if (IsOut) kv_PlayerSe::Play(kv_ConstVars::ITEMSTORE_SND_LEAVE);
}

// --- The visit. It may begin before the document is there. ---

const kv_StoreInfoType* Store_UI::StoreOf(int buildingCid) {
  const auto stores = kv_DataFactory::StoreData().With<&kv_StoreInfoType::m_cidBuilding_CID>(buildingCid);
  return stores.empty() ? nullptr : stores.front();
}

void Store_UI::SetInfo(const kv_BuildingLevelInfoType* level) {
  ms_StoreInfo = level ? StoreOf(level->m_cidBuildingCID) : nullptr;  // the lists below show it, not the last visit's
  NPC_UI::SetInfo(level);
  setStoreInfo(ms_StoreInfo);
  ms_ShopCategory = SHOP_FIRST;
}

void Store_UI::setBuildingLevelInfo(const kv_BuildingLevelInfoType* value) {
  NPC_UI::setBuildingLevelInfo(value);
  if (m_ListItem) UpdateItemList();
}

void Store_UI::setBuildingInfo(const kv_BuildingInfoType* value) {
  NPC_UI::setBuildingInfo(value);
  if (m_ListItem) UpdateCategoryList();
}

void Store_UI::setStoreInfo(const kv_StoreInfoType* value) {
  ms_StoreInfo = value;
  if (m_ListItem) UpdateItemList();
}

// --- Tabs ---

void Store_UI::setCurrentCategory(int category) {
  m_CurCategory = category;
  UpdateCategoryList();
  UpdateItemList();
  m_ListItem->setHorizontalScrollPosition(0);
  m_ListItem->setVerticalScrollPosition(0);
  m_ListItem->ValidateList();
}

void Store_UI::UpdateCategoryList() {
  if (!ms_BuildingInfo) return;
  std::vector<CategoryData> tabs{{CATEGORY_ALL, localText(kv_ConstTIDs::STORE_CATEGORY_ALL)}};
  // Type 0 is CATEGORY_ALL, which has its tab already: icons of the types 0, 2 and 5 give the tabs
  // 0, 2 and 5.
  for (const kv_BuildingIconType& icon : ms_BuildingInfo->m_vecBuildingIcon)
    if (icon.m_eCategoryType != 0) tabs.push_back({icon.m_eCategoryType, localText(icon.m_nCategory_NameTID)});
  showTabs(std::move(tabs));
}

void Store_UI::showTabs(std::vector<CategoryData> tabs) {
  if (!m_ListCategory) return;
  for (CategoryData& tab : tabs) tab.active = tab.type == m_CurCategory;
  m_ListCategory->DataProvider().Set(tabs);
}

void Store_UI::UpdateItemList() { m_ListItem->DataProvider().removeAll(); }

// The tile is marked here, since the keeper speaks of a choice that the list marks.
void Store_UI::chooseAgain(int row) {
  m_ListItem->setSelectedIndex(row);
  // The row may have no tile at the moment, and then just the index is set. The qualified call
  // runs MarkedTile's own onSelect, even if the tile's class overrides it.
  if (auto* const tile = m_ListItem->GetItemRenderer<MarkedTile>(row)) tile->MarkedTile::onSelect();
}

// --- Requests ---

bool Store_UI::endRequest(int errorCode) {
  m_lock->end();
  if (errorCode == 0) return true;
  if (!PopupHelper::OpenErrorMsgPopup(errorCode) && m_showOwnError) m_showOwnError(errorCode);
  return false;
}
