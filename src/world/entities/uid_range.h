#pragma once

#include <cstdint>

// The ids of entities. Servers give out those from NET_RANGE_START on; what the client makes itself takes a local one
// from the block of its type, so the two never meet in a registry.
namespace kv_UID_RANGE {

inline constexpr std::uint32_t LOCAL_SYSTEM = 0x100000;
inline constexpr std::uint32_t LOCAL_RANGE_START = 0x1000000;
inline constexpr std::uint32_t LOCAL_ACTOR_START = 0x2000000;
inline constexpr std::uint32_t LOCAL_PLAYER = 0x2100000;
inline constexpr std::uint32_t LOCAL_MOB = 0x2200000;
inline constexpr std::uint32_t LOCAL_FELLOW = 0x2300000;
inline constexpr std::uint32_t LOCAL_ACTOR_END = 0x3000000;
inline constexpr std::uint32_t LOCAL_PROP_START = 0x3000000;
inline constexpr std::uint32_t LOCAL_ITEM_START = 0x3100000;
inline constexpr std::uint32_t LOCAL_EFFECT_START = 0x3200000;
inline constexpr std::uint32_t LOCAL_DESTINATION_START = 0x3300000;
inline constexpr std::uint32_t LOCAL_PORTAL_START = 0x3400000;
inline constexpr std::uint32_t LOCAL_SPAWN_START = 0x3500000;
inline constexpr std::uint32_t LOCAL_BUILDINGLEVEL_START = 0x3600000;
inline constexpr std::uint32_t LOCAL_DECO_START = 0x3700000;
inline constexpr std::uint32_t LOCAL_NET_PROPUID_START = 0x3800000;
inline constexpr std::uint32_t LOCAL_NPC_START = 0x3900000;
inline constexpr std::uint32_t LOCAL_SOUND_START = 0x4000000;
inline constexpr std::uint32_t LOCAL_RANGE_END = 0x10000000;
inline constexpr std::uint32_t NET_RANGE_START = 0x10000000;
inline constexpr std::uint32_t LOCAL_MASK = 0xFFFFFFF, LOCAL_SUB_MASK = 0xFFFF;

// The ids of an EntityType come round again after 65535. Types without a block, such as totems, share that of
// the monsters.
std::uint32_t NewNextEmptyUID(int entityType);
inline void ReleaseEmptyUID(int /*entityType*/, std::uint32_t) {}  // ids are never given back

constexpr bool IS_NET(std::uint32_t id) { return id >= NET_RANGE_START; }
constexpr bool IS_LOCAL(std::uint32_t id) { return id >= LOCAL_RANGE_START && id < LOCAL_RANGE_END; }
constexpr bool IS_LOCAL_ACTOR(std::uint32_t id) { return id >= LOCAL_ACTOR_START && id < LOCAL_ACTOR_END; }
constexpr bool IS_LOCAL_PLAYER(std::uint32_t id) { return id >= LOCAL_PLAYER && id < LOCAL_MOB; }
constexpr bool IS_LOCAL_MOB(std::uint32_t id) { return id >= LOCAL_MOB && id < LOCAL_FELLOW; }
constexpr bool IS_LOCAL_FELLOW(std::uint32_t id) { return id >= LOCAL_FELLOW && id < LOCAL_ACTOR_END; }
// Also every block behind that of the effects.
constexpr bool IS_LOCAL_EFFECT(std::uint32_t id) { return id >= LOCAL_EFFECT_START && id < LOCAL_RANGE_END; }

}  // namespace kv_UID_RANGE
