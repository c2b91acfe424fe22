#pragma once

#include "data/record.h"

// The player's items. Counts are totals: 0 or less in a notice says that the item is gone.

// An item that the player was given.
struct CItemData {
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  int m_nstack = 0;
};

// A stack in the warehouse.
struct CItemSData {
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  int m_nstack = 0;
};

// An item in the warehouse that can be worn.
struct CItemWData {
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  int m_nstack = 0;
  int m_nsharpness = 0;
};

// The bonuses that were rolled on an item. They may come before the item does.
struct CItemWEffectData {
  // Without their small letters three names would be the same.
  static constexpr const char* FILE_NAMES[] = {"cid",          "uid", "AtkUp", "DefUp", "HpUp", "CriticalRateUp",
                                               "CriticalDmgUp"};
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  int m_natkUp = 0;
  int m_ndefUp = 0;
  int m_nhpUp = 0;
  int m_ncriticalRateUp = 0;
  int m_ncriticalDmgUp = 0;
};

// An item that is worn.
struct CEquipItemData {
  ItemCID m_cid;
  std::uint32_t m_uid = 0;
  std::uint32_t m_uidEquipOwner = 0;  // 0 stands for the player's own character
};
