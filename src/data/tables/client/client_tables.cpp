/*
 * Fills the client's own tables from their files and builds the look-ups derived from the data
 * factory's tables. The two jobs are separate: loading hands a path to each singleton and traces a
 * failure, while deriving names no file and passes on tables got from the data factory. The
 * results stay in the singletons, so callers get nothing back.
 */
#include "data/tables/client/client_tables.h"

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_formation.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/instance_item_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/foreground_table.h"
#include "platform/trace.h"

namespace {
// Takes any table type with a Load(path) whose result can be tested as a bool. A failure is traced
// with its path and goes no further, so one bad file does not keep the tables after it from being
// loaded.
void load(auto& table, std::string_view path) {
  if (!table.Load(path)) platform::trace(std::string(path) + " was not read as a whole");
}
}  // namespace

void kv_LoadClientTables() {
  load(kv_VhitSoundEffectTable::INST(), "data_csv/VhitSoundEffectTable.csv");
  load(kv_ElementalTable::INST(), "data_csv/ElementalTable.csv");
  load(kv_SynastryTable::INST(), "data_csv/SynastryTable.csv");
  load(kv_AllianceTable::INST(), "data_csv/AllianceTable.csv");
  load(kv_FellowFormationTable::INST(), "data_csv/FellowFormation.csv");
  load(kv_VcommonEffectTable::INST(), "media/script/VcommonEffectTable.xml");
  load(kv_StateTable::INST(), "data_csv/StateTable.csv");
  load(kv_VelementalHitTable::INST(), "data_csv/VelementalHitTable.csv");
  load(kv_ConstantTable::INST(), "data_csv/ConstantInfo.csv");
  load(kv_ForeGroundTable::INST(), "media/foreground/foreground_table.xml");
  load(kv_TargetingElementalTable::INST(), "data_csv/TargetingElementalTable.csv");
  load(kv_TargetingRoleTable::INST(), "data_csv/TargetingRoleTable.csv");
  load(FishingFactorTable::INSTANCE(), "data_csv/FishingFactorTable.csv");
}

// Each Create works on a table got from the data factory, so the factory's tables must be in place
// first.
void kv_MakeDerivedTables() {
  kv_InstanceItemDropTable::INST().Create(kv_DataFactory::InstanceItemDropInfo());
  kv_CharacterMakingTable::INST().Create(kv_DataFactory::CharacterMaingInfo());
  kv_BuildTreeCIDListTable::INST().Create(kv_DataFactory::BuildingLevelInfoData());
  D_FormSearchingTable::INST().Create(kv_DataFactory::DragonFormInfo());
  ActCidToSituationActCidTable::INST().Create(kv_DataFactory::CharSituationAct());
  kv_StateEffectLevelTable::INST().Create(kv_DataFactory::StateEffect());
}
