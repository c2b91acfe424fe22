/*
 * Keeps the town as three plain lists beside a main record with level and experience. The town
 * answer fills them, later calls add, remove or move single entries, and listeners are told by
 * events. Searches run from the front of a list and return pointers into it. A building record
 * names only its level row, so questions about the building itself go through the tables.
 */
#include "player/town/hometown_model.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "player/status_model.h"
#include "protocol/messages/login_messages.h"

using Event = kv_EventType_Hometown;

namespace {

const kv_BuildingLevelInfoType* levelOf(const CHometownBuildingData& building) {
  return kv_DataFactory::BuildingLevelInfoData().Get(building.m_BuildingLevelCID);
}

// The pointers lead into the vector itself, so an erase, or a push_back that reallocates, makes
// them invalid. What the caller's list held before is dropped.
template <class Record>
void pointAtAll(const std::vector<Record>& records, std::vector<const Record*>& list) {
  list.clear();
  for (const Record& record : records) list.push_back(&record);
}

}  // namespace

void kv_HometownModel::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_HometownModel::ClearAll() {
  m_buildings.clear();
  m_adornments.clear();
  m_npcs.clear();
}

bool kv_HometownModel::standsHere(const CHometownBuildingData& building) {
  const auto* level = levelOf(building);
  // The level row gives the building's cid, and the building row its place. A missing row at
  // either step means false.
  const auto* row = level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
  return row && row->m_eBuildingPosition == BuildPositionType::Hometown;
}

void kv_HometownModel::InitHometown(const CPacket_HOMETOWN_INFO_RES& answer) {
  InitFlagOn();
  m_main = answer.m_MainData;
  m_main.m_sLevel = std::max(1, m_main.m_sLevel);
  // Only buildings are filtered. The lists aren't emptied first, so without a ClearAll() before it
  // a second answer puts the same entries in twice.
  std::ranges::copy_if(answer.m_BuildingDataVec, std::back_inserter(m_buildings), standsHere);
  std::ranges::copy(answer.m_AdornmentDataVec, std::back_inserter(m_adornments));
  std::ranges::copy(answer.m_NPCDataVec, std::back_inserter(m_npcs));
  DispatchEventWith(Event::INIT_HOMETOWN);
}

void kv_HometownModel::UpdateHometownExp(int level, int exp) {
  // Worked out before the fields are overwritten. From level 1 with 0 experience, (1, 50) counts
  // as new; then (1, 80) does not, as 50 is held by then, and (2, 0) does.
  const bool isNewLevel = level != m_main.m_sLevel || (level == 1 && m_main.m_nExp == 0);
  m_main.m_nExp = exp;
  m_main.m_sLevel = level;
  // Listeners run inside this call, so both fields must be set by now.
  DispatchEventNow(kv_EventType_UserStatus::HOMETOWN_EXP);
  if (isNewLevel) DispatchEventNow(kv_EventType_UserStatus::HOMETOWN_LEVEL);
}

void kv_HometownModel::AddBuildingData(const CHometownBuildingData& building) {
  m_buildings.push_back(building);
  DispatchEventWith(Event::ADD_BUILDING);
}

void kv_HometownModel::RemoveBuildingDataUID(std::uint32_t uid) {
  kv_EraseFound(m_buildings, GetBuildingDataByUID(uid));
  DispatchEventWith(Event::REMOVE_BUILDING);
}

// The copy matters: a reference into m_buildings would no longer lead to the same entry once the
// removal has run. Listeners get a removal and then an addition, and an unknown uid is simply
// added.
void kv_HometownModel::UpdateBuildingData(CHometownBuildingData building) {
  RemoveBuildingDataUID(building.m_PropUID);
  AddBuildingData(building);
}

void kv_HometownModel::GetBuildingDataRefList(std::vector<const CHometownBuildingData*>& list) const {
  pointAtAll(m_buildings, list);
}

// The argument is the cid of a level row, as levelOf() looks it up, not the number of a level.
const CHometownBuildingData* kv_HometownModel::GetBuildingData(int buildingLevel) const {
  return kv_FirstWith(m_buildings, &CHometownBuildingData::m_BuildingLevelCID, buildingLevel);
}

const CHometownBuildingData* kv_HometownModel::GetBuildingDataByUID(std::uint32_t uid) const {
  return kv_FirstWith(m_buildings, &CHometownBuildingData::m_PropUID, uid);
}

const CHometownBuildingData* kv_HometownModel::GetBuildingDataByBuildCid(int building) const {
  for (const CHometownBuildingData& held : m_buildings)
    if (const auto* level = levelOf(held); level && level->m_cidBuildingCID == building) return &held;
  return nullptr;
}

// Goes by the table's rows and takes the first held building for each, so two held of one building
// give a single entry.
std::vector<const CHometownBuildingData*> kv_HometownModel::GetBuildingDataListByBuildingFunc(int function) const {
  std::vector<const CHometownBuildingData*> list;
  for (const auto* row : kv_DataFactory::BuildingInfoData().With<&kv_BuildingInfoType::m_eBuildingFunction>(function))
    if (const auto* held = GetBuildingDataByBuildCid(row->m_cidKey)) list.push_back(held);
  return list;
}

void kv_HometownModel::AddAdornData(const CHometownAdornmentData& adornment) {
  m_adornments.push_back(adornment);
  DispatchEventWith(Event::ADD_ADORN);
}

void kv_HometownModel::RemoveAdornDataUID(std::uint32_t uid) {
  kv_EraseFound(m_adornments, GetAdornmentDataByUID(uid));
  DispatchEventWith(Event::REMOVE_ADORN);
}

void kv_HometownModel::MoveAdornDataUID(std::uint32_t uid, kv_Point position) {
  CHometownAdornmentData* adornment = kv_FirstWith(m_adornments, &CHometownAdornmentData::m_PropUID, uid);
  // Unlike a removal, a move of an unknown uid raises nothing.
  if (!adornment) return;
  adornment->m_vPos = position;
  DispatchEventWith(Event::MOVE_ADORN);
}

void kv_HometownModel::GetAdormentDataRefList(std::vector<const CHometownAdornmentData*>& list) const {
  pointAtAll(m_adornments, list);
}

const CHometownAdornmentData* kv_HometownModel::GetAdornmentData(int prop) const {
  return kv_FirstWith(m_adornments, &CHometownAdornmentData::m_PropCID, prop);
}

const CHometownAdornmentData* kv_HometownModel::GetAdornmentDataByUID(std::uint32_t uid) const {
  return kv_FirstWith(m_adornments, &CHometownAdornmentData::m_PropUID, uid);
}

void kv_HometownModel::AddNpcData(const CHometownNPCData& npc) {
  m_npcs.push_back(npc);
  DispatchEventWith(Event::ADD_NPC);
}

// Goes by the NPC's cid, where buildings and adornments go by uid; of two with the same cid only
// the first is removed.
void kv_HometownModel::RemoveNpcData(int npc) {
  kv_EraseFound(m_npcs, GetNpcData(npc));
  DispatchEventWith(Event::REMOVE_NPC);
}

void kv_HometownModel::GetNpcDataRefList(std::vector<const CHometownNPCData*>& list) const { pointAtAll(m_npcs, list); }

const CHometownNPCData* kv_HometownModel::GetNpcData(int npc) const {
  return kv_FirstWith(m_npcs, &CHometownNPCData::m_NPCCID, npc);
}

const CHometownNPCData* kv_HometownModel::GetNpcDataByUID(std::uint32_t uid) const {
  return kv_FirstWith(m_npcs, &CHometownNPCData::m_NPCUID, uid);
}
