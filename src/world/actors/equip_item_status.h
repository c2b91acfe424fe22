#pragma once

#include <cstdint>
#include <span>
#include <vector>

class kv_ActorEntity;
struct kv_ItemBaseInfoType;

// What an actor knows of an item that it wears. The item itself belongs to the player's data.
struct kv_WornItem {
  // A position is the item's ItemEquipSlotType, but accessories have six of their own.
  static constexpr int NO_POSITION = -1, FIRST_ACCESSORY = 13, POSITIONS = 19,
                       ACCESSORIES = POSITIONS - FIRST_ACCESSORY;

  static kv_WornItem of(int itemCid, std::uint32_t uid);

  std::uint32_t uid = 0;
  const kv_ItemBaseInfoType* row = nullptr;  // without one it cannot be put on
  int position = NO_POSITION;                // without one it takes its slot's, an accessory the first that is free
};

// The items that an actor wears. It changes no stat.
class kv_EquipItemStatus {
 public:
  explicit kv_EquipItemStatus(std::uint32_t ownerId) : m_ownerId(ownerId) {}
  virtual ~kv_EquipItemStatus() = default;

  std::uint32_t ownerId() const { return m_ownerId; }

  bool EquipItem(kv_WornItem item);  // takes off what held its position; false without a row
  bool UnEquipItem(std::uint32_t itemUid);
  void InitFromEquipItem(std::span<const kv_WornItem> items) {
    for (const kv_WornItem& item : items) EquipItem(item);
  }
  void InitFromEquipItemData(const auto& records) {  // a list of CEquipItemData
    for (const auto& record : records) EquipItem(kv_WornItem::of(record.m_cid, record.m_uid));
  }
  virtual void InvalidateItemRes() {}  // after changes: shows what is worn now

  std::span<const kv_WornItem> items() const { return m_items; }  // in the order of putting on
  // Null for none; good until the next change. Only accessories have an index above 0.
  const kv_WornItem* GetEquipItem(std::uint32_t itemUid) const;
  const kv_WornItem* GetEquipSlotItem(int slot, int index = 0) const;

 private:
  const kv_WornItem* itemAt(int position) const;
  int positionFor(const kv_ItemBaseInfoType& row) const;

  const std::uint32_t m_ownerId;
  std::vector<kv_WornItem> m_items;
};

// The same for an actor that shows what it wears. That actor owns it.
class kv_EquipItemStatusRes final : public kv_EquipItemStatus {
 public:
  kv_EquipItemStatusRes(std::uint32_t ownerId, kv_ActorEntity& actor) : kv_EquipItemStatus(ownerId), m_actor(actor) {}
  void InvalidateItemRes() override;

 private:
  kv_ActorEntity& m_actor;
};
