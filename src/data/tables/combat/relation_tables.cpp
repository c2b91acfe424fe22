/*
 * Keeps small tables indexed by enum values that say how one kind of thing stands to another:
 * damage percentages, who may attack whom, state changes and preferred targets. Rows that are read
 * go through cellToFill(), which finds their cell or has them skipped, and the lookups go through
 * cellOf() with its bounds check. Loading does not clear first, so a later row overwrites an
 * earlier one for the same cell, and what no row names stays as it was.
 */
#include "data/tables/combat/relation_tables.h"

#include "data/tables/client/client_rows.h"
#include "files/path_helper.h"
#include "platform/trace.h"

namespace {

// The words NIL and MAX are no place in a table.
template <class Cells>
auto* cellOf(Cells& cells, int index) {
  return index >= 0 && std::size_t(index) < cells.size() ? &cells[std::size_t(index)] : nullptr;
}
// Picks the row first and then the cell in it, so an index outside either range gives null instead
// of a read beyond the array.
template <class Rows>
auto* cellOf(Rows& rows, int row, int column) {
  auto* cells = cellOf(rows, row);
  return cells ? cellOf(*cells, column) : nullptr;
}

// The cell that a row of a file is for.
auto* cellToFill(std::string_view path, auto& cells, auto... index) {
  // One index finds a whole row of cells, two a single cell. Callers must test for null.
  auto* cell = cellOf(cells, index...);
  if (!cell) platform::trace("{} has a row for NIL or MAX, which is skipped", path);
  return cell;
}

struct ElementalRow {
  kv_OrNone<ElementalType> m_eAtk_Type;
  int m_nFire_Def, m_nWater_Def, m_nWind_Def, m_nEarth_Def, m_nDark_Def, m_nLight_Def, m_nZero_Def;
};

struct SynastryRow {
  kv_OrNone<AttackType> m_eAttack_Type;
  kv_OrNone<RaceType> m_eRace_Type;
  int m_nParam_Value, m_nDescriptionTID;
};

struct AllianceCell {
  kv_OrNone<AllianceType> m_eAlly;
  kv_OrNone<AllyRelationType> m_eAllyRelation;
  std::string m_strTargetType;  // "true" in any letter case, in XML too
};
struct AllianceRow {
  kv_OrNone<AllianceType> m_eAlliance;
  kv_List<AllianceCell, 9> m_vecAlly;
};

struct StateRow {
  kv_OrNone<StateType> m_eState_Type;
  kv_OrNone<StateTransType> m_eIDLE, m_eMOVE, m_eATTACK, m_eSKILL, m_eCHASE, m_eDIE, m_eMOVEPATH;
};

struct RoleRow {
  kv_OrNone<TargetRoleType> m_eAttacker_Role, m_eCounter_Role;
  kv_OrNone<TargetChangeType> m_eCounter_Option, m_eTarget_2nd;
};

struct CounterElementRow {
  kv_OrNone<ElementalType> m_eAttacker_Elemental, m_eCounter_Elemental;
  kv_OrNone<TargetChangeType> m_eCounter_Option, m_eTarget_2nd;
};

}  // namespace

kv_ElementalTable& kv_ElementalTable::INST() {
  static auto& table = *new kv_ElementalTable;
  return table;
}

bool kv_ElementalTable::Load(std::string_view path) {
  const auto take = [&](const ElementalRow& row) {
    const int percents[] = {row.m_nFire_Def, row.m_nWater_Def, row.m_nWind_Def, row.m_nEarth_Def,
                            row.m_nDark_Def, row.m_nLight_Def, row.m_nZero_Def};
    if (auto* cells = cellToFill(path, m_percents, row.m_eAtk_Type)) {
      // The seven values land from Fire on, so Fire_Def to Zero_Def must stand in the order of
      // ElementalType: Wind_Def, the third, goes to Fire + 2.
      std::ranges::copy(percents, cells->begin() + ElementalType::Fire);
      m_hasRows = true;
    }
  };
  return kv_ReadClientTable<ElementalRow>(path, kv_XmlRows::InFirstElement, take);
}

int kv_ElementalTable::Find(int attacker, int defender) const {
  const int* percent = cellOf(m_percents, attacker, defender);
  // The cells start as zeros, which would turn every blow into nothing; m_hasRows keeps the answer
  // at 100 until a row has been taken over.
  return percent && m_hasRows ? *percent : 100;
}

kv_SynastryTable& kv_SynastryTable::INST() {
  static auto& table = *new kv_SynastryTable;
  return table;
}

bool kv_SynastryTable::Load(std::string_view path) {
  return kv_ReadClientTable<SynastryRow>(path, kv_XmlRows::InFirstElement, [&](const SynastryRow& row) {
    if (Attack* attack = cellToFill(path, m_attacks, row.m_eAttack_Type)) {
      attack->info = {row.m_nParam_Value, row.m_nDescriptionTID};
      // Each race keeps its own percentage while info is overwritten by every row: after 120 for
      // one race and 80 for another, percents holds both and info.m_nValue is 80.
      attack->percents[row.m_eRace_Type] = row.m_nParam_Value;
    }
  });
}

int kv_SynastryTable::Find(int attack, int race) const {
  // None is turned away before the bounds check, so it gives 100 whatever a row says of it.
  const Attack* row = attack == AttackType::None ? nullptr : cellOf(m_attacks, attack);
  if (!row) return 100;
  const auto found = row->percents.find(race);
  return found == row->percents.end() ? 100 : found->second;
}

// A type that no row named still gives a pointer, to a value and a text id of 0.
const kv_SynastryInfoType* kv_SynastryTable::FindSynastryType(int attack) const {
  const Attack* row = cellOf(m_attacks, attack);
  return row ? &row->info : nullptr;
}

kv_AllianceTable& kv_AllianceTable::INST() {
  static auto& table = *new kv_AllianceTable;
  return table;
}

bool kv_AllianceTable::Load(std::string_view path) {
  return kv_ReadClientTable(path, &AllianceRow::m_vecAlly, [&](const AllianceRow& row) {
    // A cell holds one direction only: the reverse pair needs its own entry. "TRUE" counts as
    // true, and any other word means that the first may not attack.
    for (const AllianceCell& cell : row.m_vecAlly)
      if (kv_TargetingInfoType* info = cellToFill(path, m_cells, row.m_eAlliance, cell.m_eAlly))
        *info = {cell.m_eAlly, cell.m_eAllyRelation, qd_PathHelper::ToLower(cell.m_strTargetType) == "true"};
  });
}

const kv_TargetingInfoType* kv_AllianceTable::Find(int ally, int other) const { return cellOf(m_cells, ally, other); }

kv_StateTable& kv_StateTable::INST() {
  static auto& table = *new kv_StateTable;
  return table;
}

bool kv_StateTable::Load(std::string_view path) {
  return kv_ReadClientTable<StateRow>(path, kv_XmlRows::InFirstElement, [&](const StateRow& row) {
    // The values land at indices 0 to 6 and Find() takes the state entered as the index, so IDLE
    // to MOVEPATH must keep the order of StateType.
    if (auto* cells = cellToFill(path, m_cells, row.m_eState_Type))
      *cells = {row.m_eIDLE, row.m_eMOVE, row.m_eATTACK, row.m_eSKILL, row.m_eCHASE, row.m_eDIE, row.m_eMOVEPATH};
  });
}

int kv_StateTable::Find(int from, int to) const {
  const int* cell = cellOf(m_cells, from, to);
  return cell ? *cell : -1;
}

kv_TargetingRoleTable& kv_TargetingRoleTable::INST() {
  static auto& table = *new kv_TargetingRoleTable;
  return table;
}

bool kv_TargetingRoleTable::Load(std::string_view path) {
  return kv_ReadClientTable<RoleRow>(path, kv_XmlRows::InFirstElement, [&](const RoleRow& row) {
    if (auto* role = cellToFill(path, m_roles, row.m_eAttacker_Role))
      *role = {row.m_eCounter_Role, row.m_eCounter_Option, row.m_eTarget_2nd};
  });
}

// An attacker without a row gets the defaults, None in each field, and not null.
const kv_CounterRoleType* kv_TargetingRoleTable::FindRoleType(int attacker) const { return cellOf(m_roles, attacker); }

kv_TargetingElementalTable& kv_TargetingElementalTable::INST() {
  static auto& table = *new kv_TargetingElementalTable;
  return table;
}

bool kv_TargetingElementalTable::Load(std::string_view path) {
  return kv_ReadClientTable<CounterElementRow>(path, kv_XmlRows::InFirstElement, [&](const CounterElementRow& row) {
    if (auto* element = cellToFill(path, m_elements, row.m_eAttacker_Elemental))
      *element = {row.m_eCounter_Elemental, row.m_eCounter_Option, row.m_eTarget_2nd};
  });
}

// Null only for an index out of range, as in FindRoleType().
const kv_CounterElementalType* kv_TargetingElementalTable::FindElementalType(int attacker) const {
  return cellOf(m_elements, attacker);
}
