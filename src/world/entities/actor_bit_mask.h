#pragma once

#include <cstdint>

#include "data/enums/character_types.h"

// Sets of the kinds of entity that a map places: which entries of a layer are made.
struct kv_ActorBitMask {
  enum : std::uint32_t {
    None = 0,
    Bit_PROP = 0x1000,
    Bit_NPC = 0x2000,
    Bit_BUILDINGLEVEL_PROP = 0x4000,
    Bit_SOUND = 0x8000,
    Bit_PORTAL = 0x10000,
    Bit_SPAWN = 0x20000,
    Bit_EFFECT = 0x40000,
    All_Except_SPAWN_PORTAL = Bit_PROP | Bit_NPC | Bit_BUILDINGLEVEL_PROP | Bit_SOUND | Bit_EFFECT,
    All_Except_SPAWN = All_Except_SPAWN_PORTAL | Bit_PORTAL,
    All = 0xFFFFFFFF,
  };

  // A type without a bit is in no set.
  static constexpr bool CHK_EType(std::uint32_t mask, int entityType) {
    switch (entityType) {
      case EntityType::PROP:
        return mask & Bit_PROP;
      case EntityType::NPC:
        return mask & Bit_NPC;
      case EntityType::BUILDINGLEVEL_PROP:
        return mask & Bit_BUILDINGLEVEL_PROP;
      case EntityType::SOUND:
        return mask & Bit_SOUND;
      case EntityType::PORTAL:
        return mask & Bit_PORTAL;
      case EntityType::SPAWN:
        return mask & Bit_SPAWN;
      case EntityType::EFFECT:
        return mask & Bit_EFFECT;
      default:
        return false;
    }
  }
};
