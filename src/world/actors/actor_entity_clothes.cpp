/*
 * Decides what an actor wears from its class, gender, stats and items. dress() runs onDress()
 * within wearOnly(): the class's clothes first, then its weapon, then the actor's own items.
 * ReLoadBaseModel() works outside wearOnly() and adds face, hair and voice to the class's clothes.
 * The class row is looked up from the stats on each call, so a changed CLASS_TYPE or GENDER takes
 * effect with the next one.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "resource/resource_helper.h"
#include "world/actors/actor_entity.h"
#include "world/actors/equip_item_status.h"
#include "world/entities/entity_helper.h"

namespace {

// For whoever has chosen none that the tables know.
struct Looks {
  int face, hair, act;
};

Looks usualLooks(int gender) {
  using Vars = kv_ConstVars;
  // Any gender other than Male gets the second set.
  if (gender == GenderType::Male)
    return {Vars::USER_ITEMAPPEARANCE_FACE01, Vars::USER_ITEMAPPEARANCE_HAIR01, Vars::USER_CHARACT_CID01};
  return {Vars::USER_ITEMAPPEARANCE_FACE02, Vars::USER_ITEMAPPEARANCE_HAIR02, Vars::USER_CHARACT_CID02};
}

}  // namespace

const kv_ClassInfoType* kv_ActorEntity::classRow() const {
  return kv_DataFactory::Class().Get(m_stats.GetInt(kv_EStatsBasic::CLASS_TYPE));
}

const kv_ClassResourceInfoType* kv_ActorEntity::classResource() const {
  return qd_EntityHelper::FindClassResourceInfo(classRow(), m_stats.GetInt(kv_EStatsBasic::GENDER));
}

void kv_ActorEntity::dress() {
  // A kind that dresses differently overrides onDress() and still passes through wearOnly().
  wearOnly([this] { onDress(); });
}

void kv_ActorEntity::onDress() {
  onLoadClassRes();
  onLoadEquipItemRes();
}

void kv_ActorEntity::onLoadClassRes() {
  const kv_ClassResourceInfoType* resource = classResource();
  if (!resource) return;
  const kv_ClassEquipResourceType& clothes = resource->m_EquipResource;
  TryToEquipItemAppearance(clothes.m_cidItemAppearance_Option1);
  TryToEquipItemAppearance(clothes.m_cidItemAppearance_Option2);
  if (qd_ResourceHelper::IsValidResource(clothes.m_Resource_BodyEquip)) TryToEquipFile(clothes.m_Resource_BodyEquip);
}

void kv_ActorEntity::onLoadEquipItemRes() {
  const kv_ClassResourceInfoType* resource = classResource();
  // Without a class resource the actor's own items are left out too, since wearItems() comes after
  // this return.
  if (!resource) return;
  TryToEquipItemAppearance(resource->m_EquipResource.m_cidItemAppearance_Weapon);
  wearItems();
}

void kv_ActorEntity::wearItems() {
  if (!m_equipStatus) return;
  // The row is never null here, because EquipItem() refuses an item without one.
  for (const kv_WornItem& item : m_equipStatus->items()) TryToEquipItemAppearance(item.row->m_cidLink_AppearanceCID);
}

void kv_ActorEntity::ReLoadBaseModel() {
  onLoadClassRes();
  // Only a missing class ends it here. A class that merely lacks a resource for this gender still
  // goes on to face, hair and voice.
  if (!classRow()) return;

  // Basic stats have 109 slots while FACE_STYLE is number 122, so an unchecked read would go past
  // their end.
  const auto chosen = [this](int slot) { return slot < m_stats.count() ? m_stats.GetInt(slot) : 0; };  // NPCs have none
  const Looks usual = usualLooks(m_stats.GetInt(kv_EStatsBasic::GENDER));
  if (!TryToEquipItemAppearance(chosen(kv_EStatsUser::FACE_STYLE))) TryToEquipItemAppearance(usual.face);
  if (!TryToEquipItemAppearance(chosen(kv_EStatsUser::HAIR_STYLE))) TryToEquipItemAppearance(usual.hair);

  const auto* voice = kv_DataFactory::ItemAppearanceInfo().Get(chosen(kv_EStatsUser::VOICE_STYLE));
  const int act = voice ? int(voice->m_vecVoiceAct[0].m_cidActCID) : 0;  // 0 also from an empty list
  setCharActCid(act > 0 ? act : usual.act);
}
