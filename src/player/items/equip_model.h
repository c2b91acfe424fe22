#pragma once

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "player/items/item.h"
#include "player/items/item_events.h"
#include "player/model_base.h"
#include "world/actors/equip_item_status.h"

struct CPacket_EQUIP_ITEM_RES;
struct CPacket_SWAP_ITEM_RES;
struct CPacket_UNEQUIP_ITEM_RES;
struct CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY;
struct CPacket_UPDATE_ITEM_W_NOTIFY;
struct CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY;
struct CUserData;

// What one wearer has on, by the positions of kv_WornItem; null where there is nothing.
using kv_EquipItemList = std::array<kv_Ref<kv_EquipItemBase>, kv_WornItem::POSITIONS>;

// The skills that worn items give, each once, in the order of the positions; 0 stands for items without one. A player
// has them only of items whose every requirement is met, a fellow (null) of all.
std::vector<int> kv_ItemSkills(const kv_EquipItemList& items, const CUserData* player);

// What the player and the fellows wear, and the skills that it gives them. An item that has no position is still found
// by its uid: one that another has replaced, a seventh accessory, one whose slot is unknown.
class kv_EquipModel final : public kv_DataModelBase {
 public:
  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override;

  // The sharpness of worn items. Of any item the latest record is kept until it is put on. Always false.
  bool UpdateItem(const CPacket_UPDATE_ITEM_W_NOTIFY& notice);
  void UpdateEffect(const CItemWEffectData& bonuses);  // nothing unless it is worn
  // An event for each record, also for one that changes nothing; none before the first item has come.
  void UpdateEquipItem(const CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY& notice);
  void UpdateUnEquipItem(const CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY& notice);
  // For answers without an error. No hook calls them: the notices have done it by then.
  void RecvEquipItem(const CPacket_EQUIP_ITEM_RES& answer);
  void RecvUnEquipItem(const CPacket_UNEQUIP_ITEM_RES& answer);
  void RecvSwapEquipItem(const CPacket_SWAP_ITEM_RES& answer);

  // Unless invalid ones are asked for, the player's list lacks what qd_EquipHelper::IsEquipableOnPC refuses.
  kv_EquipItemList GetEquipItemList(std::uint32_t ownerUid, bool includeInvalid = false) const;
  kv_EquipItemBase* GetEquipItemFromSlotType(std::uint32_t ownerUid, int position, bool includeInvalid = false) const;
  kv_EquipItemBase* GetEquipItemFishingRod(std::uint32_t ownerUid) const;
  std::vector<kv_WornItem> wornItems(std::uint32_t ownerUid) const;  // the same list, as an actor takes it
  kv_EquipItemBase* GetEquipItem(std::uint32_t itemUid, bool includeInvalid = false) const;  // refuses a fellow's too
  const CItemWData* GetItemSharpness(std::uint32_t itemUid) const;

  void RefreshEquipItemSkill(std::uint32_t ownerUid);
  // Each skill once, in the order of the positions, until the visitor gives false. 0 stands for items without one.
  void ForEachEquipItemSkill(std::uint32_t ownerUid, const std::function<bool(int)>& visit) const;

  // Where the equipment screen shows an accessory; -1 until it has said so.
  void SetAccessorySlotPos(std::uint32_t itemUid, int position) { m_accessoryPlaces[itemUid] = position; }
  int GetAccessorySlotPos(std::uint32_t itemUid) const;

 private:
  bool EquipItem(const CEquipItemData& record);
  bool UnEquipItem(const CEquipItemData& record);
  void refreshSkillsOf(const kv_List<CEquipItemData>& records);

  std::map<std::uint32_t, kv_Ref<kv_EquipItemBase>> m_items;  // by the item's uid, like the next two
  std::map<std::uint32_t, CItemWData> m_sharpness;
  std::map<std::uint32_t, int> m_accessoryPlaces;
  std::map<std::uint32_t, kv_EquipItemList> m_wearers;
  std::map<std::uint32_t, std::vector<int>> m_skills;  // by wearer
};
