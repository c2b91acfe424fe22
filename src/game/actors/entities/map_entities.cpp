/*
 * Turns one layer of a map's records into entities. The records are filtered by type, create()
 * sends each to the function for its type, and that function checks the data rows before it makes
 * and places anything. The list then goes back to the caller, or into a registry through
 * CreateAndRegistLocalActorsOnLayer(). A caller that only wants to warm the caches sets the
 * caching flag, which keeps portals out of PortalManager.
 */
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/zone_tables.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/entities/ambience_entities.h"
#include "game/actors/entities/entity_making.h"
#include "game/actors/entities/local_npc.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/net_monster.h"
#include "world/entities/actor_bit_mask.h"
#include "world/entities/entity_factory.h"
#include "world/entities/map_deco.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

// The share of ActorCreateHelper that fills a place from its map.
namespace ActorCreateHelper {

namespace {

kv_Vector3D placeOf(const kv_MapEntityInfo& record) { return {double(record.m_PosX), double(record.m_PosY), 0}; }

// Applies what the record says of looks. Null passes through, so the result of a creation that may
// fail can be wrapped directly.
Entity shownAs(const kv_MapEntityInfo& record, Entity entity) {
  if (!entity) return nullptr;
  // A negative horizontal scale mirrors the entity: m_Scale 1.5 with m_hFlip 1 gives {-1.5, 1.5}.
  entity->setLocalScale({record.m_hFlip == 1 ? -record.m_Scale : record.m_Scale, record.m_Scale});
  entity->setLocalColor(record.m_Color);
  entity->setDepthPriority(record.m_DepthPriority);
  return entity;
}

// Only to be cached: a server says when and where a monster comes.
Entity createSpawned(const kv_MapEntityInfo& record) {
  // The record names a spawn and the spawn names the monster, so either row may be absent, and
  // both are tested at once below.
  const kv_MonsterSpawnInfoType* const spawn = kv_DataFactory::MonsterSpawn().Get(record.m_CId);
  const auto* const row = spawn ? kv_DataFactory::Monster().Get(spawn->m_cidSpawn_Generate_MonsterType) : nullptr;
  if (!row) return nullptr;
  // No record is passed, so the monster gets no stats or position from a server.
  Entity monster = CreateMonster(orFresh(0, EntityType::MONSTER), row->m_cidKey, 1, AllianceType::None, 0);
  // The monster's active skills are registered along with it, if there is a cache to take them.
  if (ActorCashManager* const cache = ActorCashManager::INST)
    for (const kv_MonsterSkillType& skill : row->m_vecSkill_Info) cache->RegistCaching_Skill(skill.m_cidActive_SkillID);
  return monster;
}

// Null means that nothing was made, be it for want of a row, for a refused load or for a type
// without a case. The caching flag matters to portals alone, and portalIndex belongs to the caller
// because it runs on from record to record.
Entity create(const kv_MapEntityInfo& record, int& portalIndex, bool caching) {
  switch (record.m_eEntityType) {
    case EntityType::SPAWN:
      return createSpawned(record);
    case EntityType::NPC:
      return CreateLocalNpc(record);
    case EntityType::PROP:
      return CreateDecoProp(record);
    case EntityType::PORTAL:  // one that fails keeps its number, which the sector's links count
      return CreatePortal(0, record.m_CId, placeOf(record), portalIndex++, caching);
    case EntityType::EFFECT:
      return CreateMapEffect(record);
    case EntityType::BUILDINGLEVEL_PROP:
      return CreateLocalBuilding(record);
    case EntityType::SOUND:
      return CreateSound(0, record.m_CId, placeOf(record));
    default:
      return nullptr;
  }
}

}  // namespace

std::vector<Entity> CreateLocalActorsOnLayer(const kv_World* map, std::uint32_t layer, std::uint32_t bitMask,
                                             bool caching) {
  std::vector<Entity> made;
  const kv_MapEntityLayer* const records = map ? map->EntityLayer().Get(layer) : nullptr;
  if (!records) return made;
  // Counts within one layer and only at portals: for the records NPC, portal, sound, portal, the
  // two portals get 0 and 1.
  int portalIndex = 0;
  for (const auto& record : records->m_list) {
    if (!kv_ActorBitMask::CHK_EType(bitMask, record->m_eEntityType)) continue;
    // Null results are dropped, so positions in the list do not match those of the records.
    if (Entity entity = create(*record, portalIndex, caching)) made.push_back(std::move(entity));
  }
  return made;
}

void CreateAndRegistLocalActorsOnLayer(const kv_World* map, kv_EntityFactory& registry, std::uint32_t layer,
                                       std::uint32_t bitMask) {
  for (const Entity& entity : CreateLocalActorsOnLayer(map, layer, bitMask, false)) {
    // A sound is invisible, yet its retry timer runs in its update, so it must not be passed over.
    const bool isAlwaysUpdated = entity->EType() == EntityType::SOUND || entity->EType() == EntityType::PORTAL;
    // The list is about to drop its reference, so an entity that the registry refuses is disposed
    // of here.
    if (!registry.Register(entity, isAlwaysUpdated)) entity->dispose();
  }
}

Entity CreateLocalNpc(const kv_MapEntityInfo& record) {
  const kv_NPCInfoType* const row = kv_DataFactory::NPC().Get(record.m_CId);
  if (!row) return nullptr;
  const auto npc =
      withModel<Local_Npc>(row->m_NPC_Resource, placeOf(record), orFresh(0, EntityType::NPC), record.m_CId);
  if (!npc) return nullptr;
  dress(*npc, row->m_EquipResource);
  // The speech is collected for a running scene only; without one the NPC is made all the same.
  if (kv_IRunningScene* const scene = kv_RunningScene())
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*scene, npc.get());
  return shownAs(record, npc);
}

Entity CreateDecoProp(const kv_MapEntityInfo& record) {
  const kv_PropInfoType* const row = kv_DataFactory::Prop().Get(record.m_CId);
  if (!row) return nullptr;
  const auto prop =
      withModel<kv_MapDeco>(row->m_Prop_Resource, placeOf(record), orFresh(0, EntityType::PROP), record.m_CId);
  if (!prop) return nullptr;
  prop->DecoInfo().copyFrom(record);
  prop->DecoInfo().UpdateFrom(*prop);
  return shownAs(record, prop);
}

Entity CreateMapEffect(const kv_MapEntityInfo& record) {
  // Asked here because the entity itself accepts an unknown key and falls back to the file name
  // "None".
  if (!kv_VcommonEffectTable::INST().Find(record.m_CId)) return nullptr;
  // Made without withModel(), as the effect begins to load its own file in its constructor.
  const Entity effect = kv_Make<kv_MapEnvironmentEffect>(orFresh(0, EntityType::EFFECT), record.m_CId);
  effect->ResetPos(placeOf(record));
  return shownAs(record, effect);
}

Entity CreateLocalBuilding(const kv_MapEntityInfo& record) {
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(record.m_CId);
  if (!level) return nullptr;
  const kv_BuildingInfoType* const building = kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID);
  // A building has no model of its own: it borrows that of a prop which its level row names.
  // Level, building and prop must all be found before a uid is drawn.
  const kv_PropInfoType* const top = kv_DataFactory::Prop().Get(level->m_cidResourceProp_Top);
  if (!building || !top) return nullptr;
  const std::uint32_t uid = orFresh(0, EntityType::BUILDINGLEVEL_PROP);
  // Only a matching building gets the class that can carry a banner. Model, place and uid are the
  // same either way.
  if (building->m_eBuildingFunction == BuildingFunctionType::Matching)
    return shownAs(record, withModel<Local_MultiMatching>(top->m_Prop_Resource, placeOf(record), uid, record.m_CId));
  return shownAs(record, withModel<Local_Building>(top->m_Prop_Resource, placeOf(record), uid, record.m_CId));
}

Entity CreatePortal(std::uint32_t uid, int portalCid, const kv_Vector3D& position, int index, bool caching) {
  const kv_PortalInfoType* const row = kv_DataFactory::Portal().Get(portalCid);
  if (!row) return nullptr;
  const auto portal =
      withModel<kv_Portal>(row->m_Portal_Resource, position, orFresh(uid, EntityType::PORTAL), portalCid, index);
  // A portal made for caching stays out of the manager, so opening, closing and searching do not
  // reach it.
  if (portal && !caching) PortalManager::Regist(*portal);
  return portal;
}

// Only a missing row makes this return null, as there is no model to load. The sound stays silent
// until it enters a registry.
Entity CreateSound(std::uint32_t uid, int soundId, const kv_Vector3D& position) {
  if (!kv_DataFactory::SoundList().Get(std::uint32_t(soundId))) return nullptr;
  const Entity sound = kv_Make<kv_SoundEntity>(orFresh(uid, EntityType::SOUND), soundId);
  sound->ResetPosFromPoint({position.x, position.y});
  return sound;
}

}  // namespace ActorCreateHelper
