/*
 * Fills the client's own tables in two steps: twelve singletons load a file each, then six are
 * created from tables that the data factory already holds. No result is looked at, so a table that
 * reports failure does not keep the following ones from loading.
 */
#include "data/client_tables.h"

#include "data/act_tables.h"
#include "data/building_tables.h"
#include "data/constant_table.h"
#include "data/data_factory.h"
#include "data/derived_tables.h"
#include "data/dragon_tables.h"
#include "data/fellow_formation.h"
#include "data/fishing_factors.h"
#include "data/hit_tables.h"
#include "data/instance_item_tables.h"
#include "data/player_tables.h"
#include "data/relation_tables.h"
#include "data/state_effect_tables.h"

void kv_LoadClientTables() {
  kv_VhitSoundEffectTable::INST().Load("data_csv/VhitSoundEffectTable.csv");
  kv_ElementalTable::INST().Load("data_csv/ElementalTable.csv");
  kv_SynastryTable::INST().Load("data_csv/SynastryTable.csv");
  kv_AllianceTable::INST().Load("data_csv/AllianceTable.csv");
  kv_FellowFormationTable::INST().Load("data_csv/FellowFormation.csv");
  kv_VcommonEffectTable::INST().Load("media/script/VcommonEffectTable.xml");
  kv_StateTable::INST().Load("data_csv/StateTable.csv");
  kv_VelementalHitTable::INST().Load("data_csv/VelementalHitTable.csv");
  kv_ConstantTable::INST().Load("data_csv/ConstantInfo.csv");
  kv_TargetingElementalTable::INST().Load("data_csv/TargetingElementalTable.csv");
  kv_TargetingRoleTable::INST().Load("data_csv/TargetingRoleTable.csv");
  FishingFactorTable::INSTANCE().Load("data_csv/FishingFactorTable.csv");

  // These accessors give an empty table where none is loaded. Called before the data factory has
  // stored its tables, this step would therefore build from no rows and report nothing.
  kv_InstanceItemDropTable::INST().Create(kv_DataFactory::InstanceItemDropInfo());
  kv_CharacterMakingTable::INST().Create(kv_DataFactory::CharacterMaingInfo());
  kv_BuildTreeCIDListTable::INST().Create(kv_DataFactory::BuildingLevelInfoData());
  D_FormSearchingTable::INST().Create(kv_DataFactory::DragonFormInfo());
  ActCidToSituationActCidTable::INST().Create(kv_DataFactory::CharSituationAct());
  kv_StateEffectLevelTable::INST().Create(kv_DataFactory::StateEffect());
}
