/*
 * Turns a level's key into a standing building and opens the right screen when the player comes to
 * it. SetInfo looks up the rows, and showRow derives everything else from them: the model of the
 * top, a separate entity for the bottom and, for crafting, a function object. Those two belong to
 * the building and are made anew whenever the row is shown, so nothing should keep a pointer to
 * them. ResetPos and InUpdate pass place and time on to them.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/npc_screen.h"
#include "game/town/entities/building_func.h"
#include "game/town/entities/home_props.h"
#include "game/town/entities/home_worker.h"
#include "game/town/step_hometown.h"
#include "platform/trace.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "rules/build_checks.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

namespace {

constexpr int ATTACH_EFFECT_FRONT = 8021, ATTACH_EFFECT_BACK = 8022;
constexpr int FIRST_FORGE_LEVEL = 9, LAST_FORGE_LEVEL = 12;  // keys of rows
constexpr int ALCHEMY_BUILDING = 4;                          // it repairs nothing, so it has no bar
constexpr int BOTTOM_DEPTH_PRIORITY = 5000;

const kv_PropInfoType* propRow(int cid) { return kv_DataFactory::Prop().Get(cid); }

// A building may be of the store kind without a row in the store table, so its function alone does
// not tell whether it sells something.
bool hasStore(int buildingCid) {
  return std::ranges::any_of(kv_DataFactory::StoreData(),
                             [=](const kv_StoreInfoType& store) { return store.m_cidBuilding_CID == buildingCid; });
}

}  // namespace

Home_Building::Home_Building(std::uint32_t id, int cid) : Home_CoreEntity(id, cid, EntityType::BUILDINGLEVEL_PROP) {}
Home_Building::~Home_Building() = default;

void Home_Building::dispose() {
  // The parts go before the base is disposed: the bottom is an entity of its own that would
  // otherwise be left standing, and the function object refers back to this building.
  kv_SafeDispose(std::exchange(m_bottom, nullptr).get());  // whichever registry it stands in forgets it
  kv_SafeDispose(std::exchange(m_func, nullptr).get());
  m_levelInfo = nullptr;
  m_info = nullptr;
  Home_CoreEntity::dispose();
}

// --- Its level ---

void Home_Building::SetInfo(int buildingLevelCid, bool playAttachEffect) {
  // Compared before the new key is stored, so showing the same level again plays nothing.
  if (playAttachEffect && buildingLevelCid != m_buildingLevelCID) playTwo(ATTACH_EFFECT_FRONT, ATTACH_EFFECT_BACK);
  m_buildingLevelCID = buildingLevelCid;
  // Zero changes only the number: the rows from before remain, and showRow shows them again. An
  // unknown key other than zero clears both rows, which takes away the bottom and the function.
  if (buildingLevelCid != 0) {
    m_levelInfo = kv_DataFactory::BuildingLevelInfoData().Get(buildingLevelCid);
    m_info = m_levelInfo ? kv_DataFactory::BuildingInfoData().Get(m_levelInfo->m_cidBuildingCID) : nullptr;
  }
  showRow();
}

void Home_Building::showRow() {
  if (m_levelInfo) {
    const int key = m_levelInfo->m_cidKey;
    // Happens for any building that shows such a row, even a preview, so whoever makes one for
    // show has to put the old value back.
    if (key >= FIRST_FORGE_LEVEL && key <= LAST_FORGE_LEVEL) Step_Hometown::setHomeForgeLevelCID(key);
    if (const kv_PropInfoType* const top = propRow(m_levelInfo->m_cidResourceProp_Top)) Load(top->m_Prop_Resource);
  }
  rebuildBottom();
  // The old object goes even if the new row has the same function; it is made again below, and
  // looks its NPC up afresh.
  kv_SafeDispose(std::exchange(m_func, nullptr).get());
  if (m_info && m_info->m_eBuildingFunction == BuildingFunctionType::Craft)
    m_func = kv_Make<kv_BuildingFuncCraft>(*this);
}

void Home_Building::rebuildBottom() {
  // Removed before the checks below, so a level without a bottom, or a building outside a running
  // town, does not keep the old one.
  kv_SafeDispose(std::exchange(m_bottom, nullptr).get());
  const kv_PropInfoType* const prop = m_levelInfo ? propRow(m_levelInfo->m_cidResourceProp_Bottom) : nullptr;
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  if (!prop || !registry) return;
  // It is registered by itself, so it needs a uid that nobody else has and must not borrow the
  // building's.
  m_bottom = kv_MakeEntity<Local_CoreEntity>(kv_UID_RANGE::NewNextEmptyUID(EntityType::DECO_PROP), prop->m_cidKey,
                                             EntityType::DECO_PROP, AllianceType::None);
  m_bottom->Load(prop->m_Prop_Resource);
  // Starts at the building's own place, since ResetPos may have run before there was a bottom to
  // move.
  m_bottom->ResetPos(OrgPos());
  m_bottom->setDepthPriority(BOTTOM_DEPTH_PRIORITY);
  m_bottom->setEnabled(false);
  registry->Register(m_bottom);
}

void Home_Building::SetLevelUp(int level) {
  // The level is stored only after the comparison, so a repeated notice of the same level shows no
  // effect.
  if (level != m_buildLevel)
    playTwo(kv_ConstVars::HOMEBUILDING_EFFECT_LEVELUP01, kv_ConstVars::HOMEBUILDING_EFFECT_LEVELUP02);
  m_buildLevel = level;
}

void Home_Building::playTwo(int frontEffect, int backEffect) {
  if (!kv_EffectMgr::INST) return;
  kv_EffectMgr::INST->PlayFromKey(this, frontEffect, DepthType::front);
  kv_EffectMgr::INST->PlayFromKey(this, backEffect, DepthType::back);
}

// --- Its people and its record ---

Home_Npc* Home_Building::GetNPC() const {
  // A key of 0 in the row means that nobody works here. Otherwise the result is still null while
  // that NPC is not in the town, so callers have to check it.
  return m_levelInfo && m_levelInfo->m_cidNPC_CID != 0 ? Step_Hometown::Find_HomeNpcFromCID(m_levelInfo->m_cidNPC_CID)
                                                       : nullptr;
}

void Home_Building::RemoveWorker() {
  if (HomeTown_WorkerManager::INST) HomeTown_WorkerManager::INST->RemoveWorkersByBuildingUId(ID());
}

void Home_Building::UpdateBldStateOnUserDB(int) {
  kv_HometownModel& town = kv_UserDB::HometownModel();
  if (const CHometownBuildingData* const record = town.GetBuildingDataByUID(GetNetPropUID()))
    town.UpdateBuildingData(*record);
}

// --- Place, look and frame ---

void Home_Building::ChangeMode(std::uint32_t mode) {
  m_modeColor = {};  // also for a mode that nobody knows
  Home_CoreEntity::ChangeMode(mode);
}

void Home_Building::ResetPos(const kv_Vector3D& position) {
  Home_CoreEntity::ResetPos(position);
  // There may be no bottom; when there is one it has to be moved along here, because it stands in
  // the registry separately.
  if (m_bottom) m_bottom->ResetPos(position);
}

void Home_Building::InUpdate(double elapsed) {
  Home_CoreEntity::InUpdate(elapsed);
  if (m_func) m_func->Update(elapsed);
}

// --- The player has come ---

void Home_Building::ProcessAction() {
  if (!Step_Hometown::running()) return;
  // Looked up by the current key and not taken from m_levelInfo, which may still hold an older row
  // after the key was set to 0.
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(m_buildingLevelCID);
  if (!level) return platform::trace("Home_Building > no such level");
  if (level->m_Deactivate || !qd_BuildValidateChkHelper::ChkQualification_Userevel(level)) return;
  // Set only once the checks have passed, and before openScreen, so that a screen opened there
  // already finds this building's level.
  qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = m_buildingLevelCID;
  // openScreen uses m_info without a check, so a level whose building has no row must stop here.
  if (m_info) openScreen(*level);
}

void Home_Building::openScreen(const kv_BuildingLevelInfoType& level) {
  NaviHandler& navigation = NaviHandler::INSTANCE();
  switch (m_info->m_eBuildingFunction) {
    case BuildingFunctionType::Craft:
      // The screen gets its level before OpenUI leads the player there. If it cannot be woken,
      // navigation goes on all the same.
      if (auto* const store = kv_WakeScreen<NPC_UI>(UIFileCID::StoreCraft)) store->SetInfo(&level);
      if (m_func) m_func->OpenUI();
      // Comes after OpenUI, so that it acts on the nodes as they are once the crafting screen has
      // been opened.
      if (m_info->m_cidKey == ALCHEMY_BUILDING) NaviManager::INSTANCE().ClearActiveNodeAll();
      return;
    case BuildingFunctionType::Store:
      if (hasStore(m_info->m_cidKey)) navigation.OnUI_ItemStore();
      return;
    case BuildingFunctionType::Upgrade:
      return navigation.OnUI_ItemUpgrade();
    case BuildingFunctionType::Elevation:
      return navigation.OnUI_FellowElavation();
    case BuildingFunctionType::Grinding:
      return navigation.OnUI_FellowGrind();
    // A building of any other kind opens nothing, though its level has been noted as the open one
    // by then.
    default:
      return;
  }
}
