/*
 * Hands out local entity ids: the type picks a block, whose own counter is added to the block's
 * base.
 */
#include "world/entities/uid_range.h"

#include "data/enums/character_types.h"

namespace kv_UID_RANGE {
namespace {

// Counters run from 1 to 65534 and then 0, so the base itself comes last: monsters get 0x2200001
// first and 0x2200000 as their 65535th id.
constexpr std::uint32_t CYCLE = 65535;

struct Block {
  int type;
  std::uint32_t base, counter = 0;
};

Block blocks[] = {
    {EntityType::USER, LOCAL_PLAYER},
    {EntityType::NPC, LOCAL_NPC_START},
    {EntityType::MONSTER, LOCAL_MOB},
    {EntityType::FELLOW, LOCAL_FELLOW},
    {EntityType::PROP, LOCAL_PROP_START},
    {EntityType::SPAWN, LOCAL_SPAWN_START},
    {EntityType::DESTINATION, LOCAL_DESTINATION_START},
    {EntityType::PORTAL, LOCAL_PORTAL_START},
    {EntityType::EFFECT, LOCAL_EFFECT_START},
    {EntityType::BUILDINGLEVEL_PROP, LOCAL_BUILDINGLEVEL_START},
    {EntityType::DECO_PROP, LOCAL_DECO_START},
    {EntityType::SOUND, LOCAL_SOUND_START},
};

Block& blockOf(int type) {
  for (Block& block : blocks)
    if (block.type == type) return block;
  // This ends after one more call only because the table has a row for MONSTER.
  return blockOf(EntityType::MONSTER);
}

}  // namespace

std::uint32_t NewNextEmptyUID(int entityType) {
  Block& block = blockOf(entityType);
  block.counter = (block.counter + 1) % CYCLE;
  return block.base + block.counter;
}

}  // namespace kv_UID_RANGE
