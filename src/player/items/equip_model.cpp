/*
 * Keeps worn items in two views that share the same objects: m_items finds each by uid, and
 * m_wearers lays them out by position for each wearer. Notices and answers both end in EquipItem()
 * and UnEquipItem(), which keep the two views in step. The skills of the wearers concerned are
 * then worked out again from the positions into m_skills. Sharpness may arrive before its item, so
 * it waits in m_sharpness until EquipItem() collects it.
 */
#include "player/items/equip_model.h"

#include <algorithm>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/items/equip_helper.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"

namespace {

using Event = kv_EventType_Item;

std::uint32_t playerUid() { return kv_UserDB::UserStatusModel().UID(); }
// An owner of 0 in a record stands for the player. Maps by wearer are keyed with this result, not
// with the raw field.
std::uint32_t wearerOf(const CEquipItemData& record) {
  return record.m_uidEquipOwner ? record.m_uidEquipOwner : playerUid();
}

// Where an item of that slot type goes or comes from: for an accessory the first of their places that holds `occupant`.
kv_Ref<kv_EquipItemBase>* placeFor(kv_EquipItemList& list, std::uint32_t slotType, const kv_EquipItemBase* occupant) {
  // This test comes before the one for accessories, so the accessory slot type itself has to lie
  // below FIRST_ACCESSORY. Slot types beyond the single slots get no place.
  if (slotType >= kv_WornItem::FIRST_ACCESSORY) return nullptr;
  // A single slot is returned whatever it holds; `occupant` counts for accessories only. A caller
  // that wants to empty it must compare the content first.
  if (slotType != ItemEquipSlotType::Accessory) return &list[slotType];
  // With null as occupant this finds the first free place, with an item the place where that item
  // sits. The result is null when all places are taken or the item is in none of them.
  const auto place = std::find_if(list.begin() + kv_WornItem::FIRST_ACCESSORY, list.end(),
                                  [=](const auto& held) { return held.get() == occupant; });
  return place == list.end() ? nullptr : &*place;
}

bool meetsRequirements(const CUserData& player, const kv_EquipItemBase& item) {
  // The race is not in the user's data but in the row of the character. Without that row it is 0,
  // which fails any item that asks for a race.
  const auto* const character = kv_DataFactory::PC().Get(player.m_ActorBasicInfo.m_cid);
  return qd_EquipHelper::IsEquipableStat(player.m_sLevel, player.m_nClass, player.m_sClassLevel, player.m_sGender,
                                         character ? int(character->m_eRace) : 0, item) == 0;
}

}  // namespace

std::vector<int> kv_ItemSkills(const kv_EquipItemList& items, const CUserData* player) {
  std::vector<int> skills;
  for (const auto& item : items) {
    if (!item || (player && !meetsRequirements(*player, *item))) continue;
    const auto* const effect = item->itemEqupmentEffect();
    // An item without an effect row adds nothing, whereas a row that names no skill still adds its
    // 0.
    if (!effect) continue;
    const int skill = effect->m_cidSkillEffect_SkillCID;
    if (std::ranges::count(skills, skill) == 0) skills.push_back(skill);
  }
  return skills;
}

void kv_EquipModel::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_EquipModel::ClearAll() {
  changed();
  // The map is emptied before the first item is disposed, so a lookup made meanwhile finds no item
  // that is half gone. The exchanged map keeps the items alive until the loop ends.
  for (const auto& [uid, item] : std::exchange(m_items, {})) item->dispose();
  m_sharpness.clear();
  m_accessoryPlaces.clear();
  m_wearers.clear();
  m_skills.clear();
}

// --- Notices and answers ---

bool kv_EquipModel::UpdateItem(const CPacket_UPDATE_ITEM_W_NOTIFY& notice) {
  changed();
  InitFlagOn();
  for (const CItemWData& record : notice.m_ItemDataVec) {
    // Invalid ones are included, as sharpness must also reach a fellow's item and one that the
    // player cannot use at present.
    if (kv_EquipItemBase* const worn = GetEquipItem(record.m_uid, true)) {
      worn->setSharpness(record.m_nsharpness);
      DispatchEventWith(Event::UPDATE_EQUIPITEM, worn->equipOwnerUID(), record.m_uid, record.m_nsharpness);
    }
    // Kept for a worn item as well: if it is taken off and put on again, EquipItem() makes a new
    // object whose sharpness starts at 0, and this record fills it.
    m_sharpness[record.m_uid] = record;
  }
  return false;
}

void kv_EquipModel::UpdateEffect(const CItemWEffectData& bonuses) {
  kv_EquipItemBase* const worn = GetEquipItem(bonuses.m_uid, true);
  if (!worn) return;
  changed();
  worn->setEffectData(&bonuses);
}

void kv_EquipModel::UpdateEquipItem(const CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY& notice) {
  for (const CEquipItemData& record : notice.m_ItemDataVec) {
    // Only notices about this player change the model, while the event below goes out for other
    // users too. Its item is then null unless the model happens to hold that uid, so listeners
    // have to expect null.
    if (notice.m_UserUID == playerUid()) EquipItem(record);
    if (isInitModelData()) DispatchEventWith(Event::EQUIP_ITEM, GetEquipItem(record.m_uid, true));
  }
  // Runs once after the whole batch, so during the events above m_skills still holds the old
  // lists. The Recv methods do it the other way round and refresh before they dispatch.
  refreshSkillsOf(notice.m_ItemDataVec);
}

void kv_EquipModel::UpdateUnEquipItem(const CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY& notice) {
  for (const CEquipItemData& record : notice.m_ItemDataVec) {
    if (notice.m_UserUID == playerUid()) UnEquipItem(record);
    // Carries the uid and the wearer instead of the item, which has been disposed and dropped by
    // now.
    if (isInitModelData()) DispatchEventWith(Event::UNEQUIP_ITEM, record.m_uid, wearerOf(record));
  }
  refreshSkillsOf(notice.m_ItemDataVec);
}

void kv_EquipModel::RecvEquipItem(const CPacket_EQUIP_ITEM_RES& answer) {
  EquipItem(answer.m_EquipItem);
  RefreshEquipItemSkill(wearerOf(answer.m_EquipItem));
  DispatchEventWith(Event::EQUIP_ITEM, GetEquipItem(answer.m_EquipItem.m_uid, true));
}

void kv_EquipModel::RecvUnEquipItem(const CPacket_UNEQUIP_ITEM_RES& answer) {
  UnEquipItem(answer.m_EquipItem);
  RefreshEquipItemSkill(wearerOf(answer.m_EquipItem));
  DispatchEventWith(Event::UNEQUIP_ITEM, answer.m_EquipItem.m_uid, wearerOf(answer.m_EquipItem));
}

void kv_EquipModel::RecvSwapEquipItem(const CPacket_SWAP_ITEM_RES& answer) {
  // The old item goes first so that its place is free for the new one; with all accessory places
  // taken, the new one would otherwise find none at first.
  UnEquipItem(answer.m_UnEquipItem);
  EquipItem(answer.m_EquipItem);
  RefreshEquipItemSkill(wearerOf(answer.m_EquipItem));
  DispatchEventWith(Event::SWAPEQUIP_ITEM, GetEquipItem(answer.m_EquipItem.m_uid, true));
}

bool kv_EquipModel::EquipItem(const CEquipItemData& record) {
  changed();
  // The same change can arrive as a notice and as an answer. The second must not replace the
  // object that lists and screens already hold.
  if (m_items.contains(record.m_uid)) return false;
  const std::uint32_t wearer = wearerOf(record);
  const auto item = m_items[record.m_uid] = kv_EquipItemBase::ConvFrom({record.m_cid, record.m_uid, wearer});
  kv_UserDB::ItemModel().reportIfUnknown(*item);
  // In a single slot the new item takes over at once, and the old one stays in m_items until its
  // own record removes it. An accessory that finds no free place is held in m_items only. The
  // wearer gets a list either way, which the skill refresh relies on.
  if (auto* place = placeFor(m_wearers[wearer], item->slotType(), nullptr)) *place = item;
  if (const auto kept = m_sharpness.extract(record.m_uid)) item->setSharpness(kept.mapped().m_nsharpness);
  return true;
}

bool kv_EquipModel::UnEquipItem(const CEquipItemData& record) {
  changed();
  // This reference keeps the item alive after it is erased from the map below, so that it can
  // still be disposed.
  const kv_Ref item = GetEquipItem(record.m_uid, true);
  const auto wearer = m_wearers.find(wearerOf(record));
  if (!item || wearer == m_wearers.end()) return false;
  // In an exchange the new item may have come first: it has the place by now, or waits for it as a seventh accessory.
  const auto waits = [&](const auto& other) {
    // An accessory waits when it belongs to the same wearer but sits in none of the places. The
    // item being removed still sits in its own, so it cannot be chosen as its own successor.
    return item->slotType() == ItemEquipSlotType::Accessory && other->slotType() == item->slotType() &&
           other->equipOwnerUID() == wearer->first && std::ranges::count(wearer->second, other) == 0;
  };
  // Say all six places are full, A sits in the third, and G arrives before A leaves. G gets no
  // place; when A goes, G moves into the third. In a single slot G has already replaced A, so the
  // comparison fails and G stays. If several wait, the lowest uid comes first, by the order of the
  // map.
  if (auto* place = placeFor(wearer->second, item->slotType(), item.get()); place && *place == item) {
    const auto next = std::ranges::find_if(m_items, waits, &decltype(m_items)::value_type::second);
    *place = next == m_items.end() ? nullptr : next->second;
  }
  m_items.erase(record.m_uid);
  item->dispose();
  return true;
}

// --- Questions ---

kv_EquipItemList kv_EquipModel::GetEquipItemList(std::uint32_t ownerUid, bool includeInvalid) const {
  const auto wearer = m_wearers.find(ownerUid);
  if (wearer == m_wearers.end()) return {};
  // A copy, so blanking items below leaves the stored list, from which the skills are computed, as
  // it was.
  kv_EquipItemList list = wearer->second;
  if (includeInvalid || ownerUid != playerUid()) return list;
  // Refused items become null and are not removed, so the others keep their positions. Lists of
  // fellows have already been returned unfiltered.
  for (auto& item : list)
    if (item && !qd_EquipHelper::IsEquipableOnPC(item->itemInfo())) item = nullptr;
  return list;
}

kv_EquipItemBase* kv_EquipModel::GetEquipItemFromSlotType(std::uint32_t ownerUid, int position,
                                                          bool includeInvalid) const {
  if (position < 0 || position >= kv_WornItem::POSITIONS) return nullptr;
  // The list is a temporary, but the pointer outlives it because m_items holds the item until it
  // is taken off.
  return GetEquipItemList(ownerUid, includeInvalid)[std::size_t(position)].get();
}

kv_EquipItemBase* kv_EquipModel::GetEquipItemFishingRod(std::uint32_t ownerUid) const {
  return GetEquipItemFromSlotType(ownerUid, ItemEquipSlotType::FishingRod);
}

std::vector<kv_WornItem> kv_EquipModel::wornItems(std::uint32_t ownerUid) const {
  std::vector<kv_WornItem> worn;
  // Empty places are counted too: with items in the first and third places only, the positions
  // given are 0 and 2.
  for (int position = 0; const auto& item : GetEquipItemList(ownerUid)) {
    if (item) worn.push_back({item->itemUID(), item->itemInfo(), position});
    ++position;
  }
  return worn;
}

kv_EquipItemBase* kv_EquipModel::GetEquipItem(std::uint32_t itemUid, bool includeInvalid) const {
  const auto found = m_items.find(itemUid);
  if (found == m_items.end()) return nullptr;
  // The test knows nothing of the wearer and measures every item against the player, which is why
  // the calls within this model pass true.
  return includeInvalid || qd_EquipHelper::IsEquipableOnPC(found->second->itemInfo()) ? found->second.get() : nullptr;
}

const CItemWData* kv_EquipModel::GetItemSharpness(std::uint32_t itemUid) const {
  return kv_ValueAt(m_sharpness, itemUid);
}

int kv_EquipModel::GetAccessorySlotPos(std::uint32_t itemUid) const {
  const auto found = m_accessoryPlaces.find(itemUid);
  return found == m_accessoryPlaces.end() ? -1 : found->second;
}

// --- Item skills ---

void kv_EquipModel::refreshSkillsOf(const kv_List<CEquipItemData>& records) {
  std::set<std::uint32_t> owners;
  // The set lets each wearer through once, so a batch of five items for one fellow computes the
  // skills one time.
  for (const CEquipItemData& record : records)
    if (const std::uint32_t owner = wearerOf(record); owners.insert(owner).second) RefreshEquipItemSkill(owner);
}

// A new level may bring into use what is worn already.
void kv_EquipModel::RefreshEquipItemSkill(std::uint32_t ownerUid) {
  changed();
  const auto wearer = m_wearers.find(ownerUid);
  if (wearer == m_wearers.end()) return;
  const CUserData& player = kv_UserDB::UserStatusModel().userData().m_UserBasicInfo;
  // Works on the unfiltered list, since kv_ItemSkills() makes its own check, which also asks for
  // class level, weapon, race and element. A wearer's list remains after the last item has gone,
  // so the old skills are then replaced by an empty vector.
  m_skills[ownerUid] = kv_ItemSkills(wearer->second, ownerUid == playerUid() ? &player : nullptr);
}

void kv_EquipModel::ForEachEquipItemSkill(std::uint32_t ownerUid, const std::function<bool(int)>& visit) const {
  const auto found = m_skills.find(ownerUid);
  if (found == m_skills.end()) return;
  const std::vector<int> skills = found->second;  // the visitor may change them
  for (const int skill : skills)
    if (!visit(skill)) return;
}
