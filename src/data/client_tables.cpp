#include "data/client_tables.h"

#include <type_traits>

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

namespace {

// Once the row of a table is written, its header belongs above; until then there is nothing to make a table of.
template <class Row>
void derive(auto& derived, const kv_Table<Row>& table) {
  if constexpr (!std::is_same_v<Row, kv_RawRow>) derived.Create(table);
}

}  // namespace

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

  derive(kv_InstanceItemDropTable::INST(), kv_DataFactory::InstanceItemDropInfo());
  derive(kv_CharacterMakingTable::INST(), kv_DataFactory::CharacterMaingInfo());
  derive(kv_BuildTreeCIDListTable::INST(), kv_DataFactory::BuildingLevelInfoData());
  derive(D_FormSearchingTable::INST(), kv_DataFactory::DragonFormInfo());
  derive(ActCidToSituationActCidTable::INST(), kv_DataFactory::CharSituationAct());
  derive(kv_StateEffectLevelTable::INST(), kv_DataFactory::StateEffect());
}
