#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/item_records.h"

// The warehouse, equipment and the stores of NPCs. Items change by the notices; an answer says how its request ended.

struct CPacket_UPDATE_ITEM_S_NOTIFY {
  static constexpr kv_MessageId ID = toClient(64);
  std::uint32_t m_usReason = 0;  // 12: crafted
  kv_List<CItemSData> m_ItemDataVec;
};

struct CPacket_UPDATE_ITEM_W_NOTIFY {
  static constexpr kv_MessageId ID = toClient(65);
  std::uint32_t m_usReason = 0;  // 12: crafted
  kv_List<CItemWData> m_ItemDataVec;
};

struct CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY {
  static constexpr kv_MessageId ID = toClient(66);
  kv_List<CItemWEffectData> m_ItemDataVec;
};

// What the player or another user has put on.
struct CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY {
  static constexpr kv_MessageId ID = toClient(67);
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_usReason = 0;
  kv_List<CEquipItemData> m_ItemDataVec;
};

struct CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY {
  static constexpr kv_MessageId ID = toClient(68);
  std::uint32_t m_UserUID = 0;
  kv_List<CEquipItemData> m_ItemDataVec;
};

struct CPacket_EQUIP_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(29);
  std::uint32_t m_EquipOwnerUID = 0;
  std::uint32_t m_ItemUID = 0;
};

struct CPacket_EQUIP_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(58);
  int m_sErrorCode = 0;
  CEquipItemData m_EquipItem;
};

struct CPacket_UNEQUIP_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(31);
  std::uint32_t m_EquipOwnerUID = 0;
  std::uint32_t m_ItemUID = 0;
};

struct CPacket_UNEQUIP_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(60);
  int m_sErrorCode = 0;
  CEquipItemData m_EquipItem;
};

struct CPacket_SWAP_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(30);
  std::uint32_t m_EquipOwnerUID = 0;
  std::uint32_t m_ItemEquipUID = 0;
  std::uint32_t m_ItemUnEquipUID = 0;
};

struct CPacket_SWAP_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(59);
  int m_sErrorCode = 0;
  CEquipItemData m_EquipItem;
  CEquipItemData m_UnEquipItem;
};

struct CPacket_BUY_GOODS_REQ {
  static constexpr kv_MessageId ID = toServer(32);
  StoreCID m_StoreCID;
  StoreGoodsCID m_StoreGoodsCID;
};

struct CPacket_BUY_GOODS_RES {
  static constexpr kv_MessageId ID = toClient(61);
  int m_sErrorCode = 0;
  StoreCID m_StoreCID;
  StoreGoodsCID m_StoreGoodsCID;
};

struct CPacket_RESELL_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(33);
  StoreCID m_StoreCID;
  std::uint32_t m_ItemUID = 0;
  int m_nItemStack = 0;
};

struct CPacket_RESELL_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(62);
  int m_sErrorCode = 0;
  StoreCID m_StoreCID;
  std::uint32_t m_ItemUID = 0;
};

struct CPacket_CRAFT_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(26);
  CraftOpenCID m_CraftOpenCID;
  CraftCID m_CraftCID;
};

struct CPacket_CRAFT_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(55);
  int m_sErrorCode = 0;
  ItemCID m_RewardItemCID;
  std::uint32_t m_RewardItemUID = 0;
  int m_nRewardItemCount = 0;
};

struct CPacket_UPGRADE_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(25);
  std::uint32_t m_ItemUID = 0;
};

struct CPacket_UPGRADE_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(54);
  int m_sErrorCode = 0;
  std::uint32_t m_NewItemUID = 0;
};

// Repair.
struct CPacket_RECOVER_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(27);
  std::uint32_t m_ItemUID = 0;
};

struct CPacket_RECOVER_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(56);
  int m_sErrorCode = 0;
  std::uint32_t m_ItemUID = 0;
  bool m_bBonus = false;
};

struct CPacket_REMOVE_ITEM_REQ {
  static constexpr kv_MessageId ID = toServer(28);
  std::uint32_t m_ItemUID = 0;
  int m_nItemStack = 0;
};

struct CPacket_REMOVE_ITEM_RES {
  static constexpr kv_MessageId ID = toClient(57);
  int m_sErrorCode = 0;
};

struct CPacket_UPGRADE_ITEM_SLOT_REQ {
  static constexpr kv_MessageId ID = toServer(34);
};

struct CPacket_UPGRADE_ITEM_SLOT_RES {
  static constexpr kv_MessageId ID = toClient(63);
  int m_sErrorCode = 0;
  int m_sSlotLevel = 0;
  int m_sSlotMaxCount = 0;
};
