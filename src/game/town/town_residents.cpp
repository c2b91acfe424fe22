/*
 * Brings the standing entities into line with the records of the town model. followModel watches
 * the model's change count and, once the town is placed, runs the two passes: each dismisses what
 * has lost its record, then keeps what stands and creates what is missing. PlaceAllNPC has to come
 * first, because the building pass collects the doors of the NPCs and seatPeople can move only
 * people who are already registered.
 */
#include <map>
#include <set>

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/quests/interaction_manager.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "game/town/entities/home_worker.h"
#include "game/town/entities/town_entities.h"
#include "game/town/step_hometown.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

// The town's people, buildings and decorations, as the model has them: on entering, and after each change of it.

namespace {

using Uid = std::uint32_t;

kv_HometownModel& model() { return kv_UserDB::HometownModel(); }

bool isFromRecord(const kv_CoreEntity& entity) {
  return entity.ID() >= kv_UID_RANGE::LOCAL_NET_PROPUID_START && entity.ID() < kv_UID_RANGE::LOCAL_NPC_START;
}

// Its uid may be that of something else by now.
bool isWithoutRecord(kv_CoreEntity& entity) {
  const auto* const owned = isFromRecord(entity) ? dynamic_cast<Home_CoreEntity*>(&entity) : nullptr;
  if (!owned) return false;
  const auto* const record = model().GetBuildingDataByUID(owned->GetNetPropUID());
  const auto* const level = record ? kv_DataFactory::BuildingLevelInfoData().Get(record->m_BuildingLevelCID) : nullptr;
  // A uid can pass from one building to another: an entity of building 3 goes when its record now
  // names a level of building 4. A new level of the same building does not count; placeBuilding
  // updates that in place.
  if (dynamic_cast<const Home_Building*>(owned)) return !level || level->m_cidBuildingCID != owned->CID();
  return !model().GetAdornmentDataByUID(owned->GetNetPropUID());
}

// Event NPCs are left out, so PlaceAllNPC neither dismisses them for want of a record nor takes
// them for residents already present.
bool isResident(const kv_CoreEntity& entity) {
  return dynamic_cast<const Home_Npc*>(&entity) && !dynamic_cast<const GameEvent_Home_Npc*>(&entity);
}

void enter(kv_EntityFactory& registry, const kv_Ref<kv_CoreEntity>& entity, bool forceUpdating = false) {
  if (entity && !registry.Register(entity, forceUpdating)) entity->dispose();  // its uid is taken
}

void moveTo(kv_CoreEntity& entity, kv_Point position) {
  if (entity.OrgPos().x != position.x || entity.OrgPos().y != position.y) entity.ResetPosFromPoint(position);
}

void dismiss(kv_EntityFactory& registry, const kv_EntityFactory::Test& isGone) {
  for (const auto& entity : registry.Find_All(isGone)) {
    if (auto* const building = dynamic_cast<Home_Building*>(entity.get())) building->RemoveWorker();
    kv_SafeDispose(registry.Remove(entity->ID()).get());
  }
}

// Buildings that were given to the player while no town stood.
void addAwaitedBuildings(std::vector<int> levels) {
  // Each building asks for the next uid after the one before it has been added, so sorting settles
  // the order in which uids are given: 31, 12, 20 are added as 12, 20, 31.
  std::ranges::sort(levels);
  for (const int level : levels) model().AddBuildingData({model().nextBuildingUid(), level});
}

using Doors = std::map<int, const kv_BuildingLevelInfoType*>;  // by who stands there

void seatPeople(kv_EntityFactory& registry, Doors doors) {
  for (const auto& person : registry.Find_All([](auto& entity) { return dynamic_cast<Home_Npc*>(&entity); })) {
    // Taking the door out of the map gives it to the first person with that id; people without a
    // door stay where they are.
    const auto door = doors.extract(person->CID());
    if (!door) continue;
    const kv_BuildingLevelInfoType& level = *door.mapped();
    person->setDepthPriority(-1);
    // The offset is subtracted: with the building at (500, 300) and an offset of (60, 20) the NPC
    // stands at (440, 280).
    moveTo(*person, {double(level.m_nBuilding_Position_X - level.m_nNPC_Position_X),
                     double(level.m_nBuilding_Position_Y - level.m_nNPC_Position_Y)});
  }
}

// What the workers' figure can do. Nobody works where nothing is made or kept.
enum Work : int { NONE = -1, HAMMERS, SAWS, SWEEPS };

Work workAt(const kv_BuildingInfoType& building) {
  switch (building.m_eBuildingFunction) {
    case BuildingFunctionType::Craft:
      return building.m_Sharpness_On ? HAMMERS : SAWS;
    case BuildingFunctionType::Upgrade:
      return HAMMERS;
    case BuildingFunctionType::Store:
      return SWEEPS;
    default:
      return NONE;
  }
}

// Before the building, on the side where its NPC does not stand.
void employWorker(const Home_Building& building) {
  constexpr int ASIDE = 70, BEFORE = 40, CATEGORY = 1;
  const Work work = workAt(*building.buildInfo());
  if (work == NONE || !HomeTown_WorkerManager::INST) return;
  const kv_Vector3D& door = building.OrgPos();
  // A positive offset puts the NPC at a smaller x, so the worker goes to the other side: with the
  // door at (500, 300) to (570, 260), and to (430, 260) when the offset is zero or negative.
  const bool isNpcLeft = building.buildingLevelInfo()->m_nNPC_Position_X > 0;
  const kv_Point place{door.x + (isNpcLeft ? ASIDE : -ASIDE), door.y - BEFORE};
  const auto present = HomeTown_WorkerManager::INST->GetWorkerByBuildingUId(building.ID());
  if (present.empty()) HomeTown_WorkerManager::INST->CreateWorker(building.ID(), CATEGORY, work, {place.x, place.y, 0});
  else moveTo(*present.front(), place);
}

void placeBuilding(kv_EntityFactory& registry, const CHometownBuildingData& record, Doors& doors) {
  const auto* const level = kv_DataFactory::BuildingLevelInfoData().Get(record.m_BuildingLevelCID);
  // A record that the tables do not know gets no entity, no door and no worker.
  if (!level || !kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID)) return;
  const Uid id = Home_CoreEntity::GetUIDByPropUID(record.m_PropUID);
  const kv_Point position(level->m_nBuilding_Position_X, level->m_nBuilding_Position_Y);
  if (auto* const standing = dynamic_cast<Home_Building*>(registry.Find(id))) {
    if (standing->BuildLevelCID() != int(level->m_cidKey)) {  // with its effects
      standing->SetInfo(level->m_cidKey);
      standing->SetLevelUp(level->m_nBuildingLevel);
    }
    moveTo(*standing, position);
  } else {
    enter(registry,
          ActorCreateHelper::CreateBuildingProp(id, level->m_cidBuildingCID, {position.x, position.y, 0},
                                                level->m_cidKey, level->m_nBuildingLevel, Home_Building::NORMAL, false),
          true);
  }
  // Done for standing and new buildings alike; if two levels name the same NPC, the later record
  // wins.
  if (level->m_cidNPC_CID != 0) doors[level->m_cidNPC_CID] = level;
  // Looked up again, since the new building may have been refused by the registry.
  if (const auto* const building = dynamic_cast<Home_Building*>(registry.Find(id))) employWorker(*building);
}

void placeDecoration(kv_EntityFactory& registry, const CHometownAdornmentData& record) {
  const Uid id = Home_CoreEntity::GetUIDByPropUID(record.m_PropUID);
  if (auto* const standing = dynamic_cast<Home_DecoProp*>(registry.Find(id))) return moveTo(*standing, record.m_vPos);
  enter(registry, ActorCreateHelper::CreateHomeDecoProp(id, record.m_PropCID, {record.m_vPos.x, record.m_vPos.y, 0},
                                                        ActorCreateHelper::ePROPCID));
}

}  // namespace

Home_Npc* Step_Hometown::Find_HomeNpcFromCID(int targetCID) {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  Home_Npc* found = nullptr;
  if (entities)
    entities->ForEach_All([&](auto& entity) {
      auto* const npc = dynamic_cast<Home_Npc*>(&entity);
      if (npc && npc->CID() == targetCID) found = npc;
      return !found;
    });
  return found;
}

void Step_Hometown::PlaceAllNPC() {
  dismiss(*EntityFactory(),
          [](kv_CoreEntity& entity) { return isResident(entity) && !model().GetNpcData(entity.CID()); });
  std::set<int> present;
  for (const auto& resident : EntityFactory()->Find_All(isResident)) present.insert(resident->CID());
  std::vector<const CHometownNPCData*> records;
  model().GetNpcDataRefList(records);
  for (const CHometownNPCData* const record : records) {
    // insert fails for residents who already stand and for a repeated record, so a record never
    // adds a second NPC with the same id.
    if (!present.insert(record->m_NPCCID).second) continue;
    const kv_Ref<Home_Npc> npc = ActorCreateHelper::CreateHomeNpc(0, record->m_NPCCID);
    if (!npc) continue;
    EntityFactory()->Register(npc);
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*this, npc.get());
  }
}

void Step_Hometown::PlaceAllProp() {
  // Awaited buildings become records before the records are read, so they are placed in this same
  // pass; the emptied list keeps them from being added twice.
  addAwaitedBuildings(std::exchange(ArrHomebuildingLevelCIDList(), {}));
  // Before placing, so that a uid held by a vanished building is free for its successor.
  dismiss(*EntityFactory(), isWithoutRecord);
  std::vector<const CHometownBuildingData*> buildings;
  model().GetBuildingDataRefList(buildings);
  Doors doors;
  for (const CHometownBuildingData* const building : buildings) placeBuilding(*EntityFactory(), *building, doors);
  seatPeople(*EntityFactory(), std::move(doors));
  std::vector<const CHometownAdornmentData*> decorations;
  model().GetAdormentDataRefList(decorations);
  for (const CHometownAdornmentData* const decoration : decorations) placeDecoration(*EntityFactory(), *decoration);
}

void Step_Hometown::followModel() {
  const unsigned records = kv_UserDB::changes(kv_UserDB::HometownModel);
  // The count is stored only when the town is placed, so changes that come earlier are still
  // followed afterwards. With 4 stored, a count of 5 starts one refresh, and a next call that
  // still reads 5 returns.
  if (!m_isPlaced || records == 0 || std::exchange(m_records, records) == records) return;
  PlaceAllNPC();
  PlaceAllProp();
  InteractionMgr::INST().BindInteraction();  // who has come may have something to say
}
