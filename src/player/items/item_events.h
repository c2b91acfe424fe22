#pragma once

#include <cstdint>

#include "objects/listeners.h"

class kv_EquipItemBase;

// All come by a late call, when their whole notice has been applied.
struct kv_EventType_Item {
  static inline const kv_EventType<> INIT_WAREHOUSE{"initwarehouse"};
  static inline const kv_EventType<> INIT_EQUIP_STORAGE{"initequipstorage"};
  static inline const kv_EventType<> UPDATE_WAREHOUSE{"updatewarehouse"};  // read the model again

  // The item may be null, or disposed by the time it is delivered.
  static inline const kv_EventType<kv_Ref<kv_EquipItemBase>> EQUIP_ITEM{"equipitem"};
  static inline const kv_EventType<kv_Ref<kv_EquipItemBase>> SWAPEQUIP_ITEM{"swapequipitem"};
  static inline const kv_EventType<std::uint32_t, std::uint32_t> UNEQUIP_ITEM{"unequipitem"};  // item, owner
  // Owner, item, its sharpness.
  static inline const kv_EventType<std::uint32_t, std::uint32_t, int> UPDATE_EQUIPITEM{"updateequip"};
  static inline const kv_EventType<> UPDATE_TEMP_STORAGE{"updatetempstorage"};

  // Nobody raises these.
  static inline const kv_EventType<> INIT_TEMP_STORAGE{"inittempstorage"};
  static inline const kv_EventType<> INIT_STORAGE_ALL{"initstorageall"};
  static inline const kv_EventType<> REMOVE_EQUIP_ITEM{"remove_equipitem"};
};
