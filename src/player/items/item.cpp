/*
 * Builds items from the server's records and joins them to their table rows. Each ConvFrom() goes
 * through makeItem(), which constructs the object and then lets InitItem() look up its rows. The
 * rows are cached in the item, dropped by dispose() and fetched again on demand by the getters, so
 * an item that has left can still be described. What a wearable item adds comes from two sources:
 * constants in its effect row, and bonuses of its own that the server sends.
 */
#include "player/items/item.h"

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "platform/trace.h"
#include "player/items/item_model.h"
#include "player/user_db.h"

namespace {

template <class Item, class... Args>
kv_Ref<Item> makeItem(Args... args) {
  auto item = kv_Make<Item>(args...);
  // Has to follow construction: InitItem() is virtual, and a call from the base constructor would
  // not reach the override of the derived class.
  item->InitItem();
  return item;
}

}  // namespace

// --- Any item ---

kv_Ref<kv_ItemBase> kv_ItemBase::ConvFrom(const CItemData& record) {
  return makeItem<kv_ItemBase>(record.m_cid, record.m_uid, record.m_nstack);
}

kv_Ref<kv_ItemBase> kv_ItemBase::ConvFrom(const CItemSData& record) {
  return makeItem<kv_ItemBase>(record.m_cid, record.m_uid, record.m_nstack);
}

void kv_ItemBase::InitItem() { m_info = kv_DataFactory::ItemBaseInfo().Get(m_cid); }

void kv_ItemBase::CopyFrom(const kv_ItemBase& src) {
  m_cid = src.m_cid;
  m_uid = src.m_uid;
  m_stack = src.m_stack;
  m_info = src.m_info;
}

void kv_ItemBase::dispose() {
  // Only the cached row goes. The cid stays, and from it itemInfo() can find the row again.
  m_info = nullptr;
  kv_IBase::dispose();
}

// A list's row or a late event may still hold an item that has left.
const kv_ItemBaseInfoType* kv_ItemBase::itemInfo() const {
  if (m_info) return m_info;
  m_info = kv_DataFactory::ItemBaseInfo().Get(m_cid);
  // Reached only when the cache was empty and the lookup succeeded, as after dispose(). A cid
  // without a row leaves no trace and is looked up again at each call.
  if (m_info) platform::trace("아이템 정보가 없음. 새로 만듦 :  {}", m_cid);
  return m_info;
}

// --- One that can be worn ---

kv_Ref<kv_EquipableItemBase> kv_EquipableItemBase::ConvFrom(const CItemWData& record) {
  auto item = makeItem<kv_EquipableItemBase>(record.m_cid, record.m_uid, record.m_nstack);
  item->setSharpness(record.m_nsharpness);
  return item;
}

void kv_EquipableItemBase::InitItem() {
  kv_ItemBase::InitItem();
  m_slotType = itemInfo() ? itemInfo()->m_eLink_EquipSlot : ItemEquipSlotType(ItemEquipSlotType::NIL);
  // The getters look a row up only while its pointer is null, so both are cleared first; otherwise
  // a second InitItem() would keep the old rows.
  m_effect = nullptr, m_appearance = nullptr;
  // Called only to fill the caches. constant() reads m_effect directly and would give 0 for an
  // item whose effect row had not been fetched.
  itemEqupmentEffect(), itemAppearance();
  // Items can be made before the user's data exists; their bonuses then stay as they are.
  if (kv_UserDB::exists()) setEffectData(kv_UserDB::ItemModel().GetEquipableItemEffect(itemUID()));
}

void kv_EquipableItemBase::CopyFrom(const kv_ItemBase& src) {
  kv_ItemBase::CopyFrom(src);
  const auto* equipable = dynamic_cast<const kv_EquipableItemBase*>(&src);
  // A plain item has none of the fields below, so these keep their former values.
  if (!equipable) return;
  m_slotType = equipable->m_slotType;
  m_effect = equipable->m_effect;
  m_appearance = equipable->m_appearance;
  m_bonuses = equipable->m_bonuses;
  m_sharpness = equipable->m_sharpness;
}

void kv_EquipableItemBase::dispose() {
  m_effect = nullptr, m_appearance = nullptr;
  kv_ItemBase::dispose();
}

const kv_ItemEquipmentEffectInfoType* kv_EquipableItemBase::itemEqupmentEffect() const {
  if (!m_effect && itemInfo()) m_effect = kv_DataFactory::ItemEquipmentEffectInfo().Get(itemCID());
  return m_effect;
}

const kv_ItemAppearanceInfoType* kv_EquipableItemBase::itemAppearance() const {
  // The look hangs on a link in the base row and not on the item's own cid, so without a base row
  // there is none.
  if (!m_appearance && itemInfo())
    m_appearance = kv_DataFactory::ItemAppearanceInfo().Get(itemInfo()->m_cidLink_AppearanceCID);
  return m_appearance;
}

void kv_EquipableItemBase::setEffectData(const CItemWEffectData* bonuses) {
  if (bonuses) m_bonuses = *bonuses;
}

int kv_EquipableItemBase::GetFunctionValue(int functionType) const {
  switch (functionType) {
    case Function::ATK_UP:
      return m_bonuses.m_natkUp;
    case Function::DEF_UP:
      return m_bonuses.m_ndefUp;
    case Function::HP_UP:
      return m_bonuses.m_nhpUp;
    case Function::Critical_Rate_UP:
      return m_bonuses.m_ncriticalRateUp;
    case Function::Critical_Damage_UP:
      return m_bonuses.m_ncriticalDmgUp;
    default:
      // Kinds without a bonus field, such as those for fishing, come only from the table's
      // constants.
      return 0;
  }
}

double kv_EquipableItemBase::constant(int functionType) const {
  if (!m_effect) return 0;
  double sum = 0;
  // A row may list the same kind more than once, and the values add up: entries of 10 and 5 for
  // ATK_UP give 15.
  for (const auto& effect : m_effect->m_vecConst_Effect)
    if (effect.m_eConstEffect_Type == functionType) sum += effect.m_nConstEffect_Value;
  return sum;
}

// --- One that is worn ---

kv_Ref<kv_EquipItemBase> kv_EquipItemBase::ConvFrom(const CEquipItemData& record) {
  // The record has neither stack nor sharpness. A worn item counts as one, and its sharpness is 0
  // until someone sets it.
  return makeItem<kv_EquipItemBase>(record.m_cid, record.m_uid, 1, record.m_uidEquipOwner);
}

void kv_EquipItemBase::CopyFrom(const kv_ItemBase& src) {
  kv_EquipableItemBase::CopyFrom(src);
  // The owner is taken only from another worn item; from any other source this one keeps its
  // wearer.
  if (const auto* worn = dynamic_cast<const kv_EquipItemBase*>(&src)) m_ownerUid = worn->m_ownerUid;
}
