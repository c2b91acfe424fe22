/*
 * Resolves a row of goods into the item or fellow behind it and gives tiles and popups one way to
 * name, draw and explain either.
 */
#include "game/items/stores/store_goods.h"

#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/scenes/panel.h"

SoldThing::SoldThing(const kv_StoreGoodsInfoType& goods) : count(goods.m_Item_Type.m_nItem_Stack) {
  const int cid = goods.m_Item_Type.target();
  // Only one table is searched, so the other pointer stays null; if the id is unknown both do, and
  // exists() is false.
  if (goods.m_Item_Type.m_eType == StoreGoodsType::Fellow) fellow = kv_DataFactory::Fellow().Get(cid);
  else item = kv_DataFactory::ItemBaseInfo().Get(cid);
}

const std::string& SoldThing::name() const {
  // Text id 0 is looked up when nothing was found.
  const int tid = item ? item->m_nName_TID : fellow ? int(fellow->m_Text_Info.m_nName_TID) : 0;
  return qd_UIDataSettingHelper::localText(tid);
}

void SoldThing::show(kv_ItemIcon& icon) const {
  if (fellow) icon.Set_FellowInfo(fellow);
  else icon.Set_ItemType(item, count);
}

void SoldThing::openDetails(kv_CoreControl* tapped) const {
  if (item) ItemDetailViewHelper::Show(tapped, item->m_cidKey);
  if (fellow) ItemDetailViewHelper::ShowFellowInfo(fellow->m_cidKey);
}
