/*
 * Answers lookups by a key or a pair of keys in the maps that the tables hold, and creates the one
 * shared object of each table. The lookups go through find(), which gives null for an unknown key,
 * and the methods turn that into their own answer for nothing found: 0, false, null or an empty
 * object. Nothing here changes a map.
 */
#include "data/tables/derived_tables.h"

namespace {

// The pointer leads into the map itself, so it holds only as long as that entry does.
template <class Map>
const typename Map::mapped_type* find(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}

// There is one static for each type, so each table class gets its own object. It is never deleted
// and stays usable while other statics are destroyed at exit.
template <class Table>
Table& only() {
  static Table& table = *new Table;
  return table;
}

}  // namespace

kv_BuildTreeCIDListTable& kv_BuildTreeCIDListTable::INST() { return only<kv_BuildTreeCIDListTable>(); }
kv_CraftOpenCIDListTable& kv_CraftOpenCIDListTable::INST() { return only<kv_CraftOpenCIDListTable>(); }
D_FormSearchingTable& D_FormSearchingTable::INST() { return only<D_FormSearchingTable>(); }
ActCidToSituationActCidTable& ActCidToSituationActCidTable::INST() { return only<ActCidToSituationActCidTable>(); }
kv_CharacterMakingTable& kv_CharacterMakingTable::INST() { return only<kv_CharacterMakingTable>(); }
kv_StateEffectLevelTable& kv_StateEffectLevelTable::INST() { return only<kv_StateEffectLevelTable>(); }
kv_InstanceItemDropTable& kv_InstanceItemDropTable::INST() { return only<kv_InstanceItemDropTable>(); }

int kv_BuildTreeCIDListTable::Get(int building, int level) const {
  const auto* levels = find(m_rows, building);
  // isLevel() has to pass before the level is used as an index.
  return levels && isLevel(level) ? (*levels)[std::size_t(level)] : 0;
}

int D_FormSearchingTable::Get(int element, int tier) const {
  const int* form = find(m_forms, {element, tier});
  return form ? *form : 0;
}

bool ActCidToSituationActCidTable::Has(int act, int situation) const {
  const std::vector<int>* situations = FindList(act);
  return situations && std::ranges::find(*situations, situation) != situations->end();
}

const std::vector<int>* ActCidToSituationActCidTable::FindList(int act) const {
  const Act* found = find(m_acts, act);
  return found ? &found->situations : nullptr;
}

const ActCidToSituationActCidTable::Rows* ActCidToSituationActCidTable::FindInfoList(int act) const {
  const Act* found = find(m_acts, act);
  return found ? &found->rows : nullptr;
}

const kv_CharacterMakingTable::Parts& kv_CharacterMakingTable::partsOf(int category) const {
  // The caller gets a reference, so an unknown category needs an object that outlives the call.
  static const Parts none;
  const Parts* parts = find(m_parts, category);
  return parts ? *parts : none;
}

const kv_StateEffectInfoType* kv_StateEffectLevelTable::Get(int group, int level) const {
  // The map holds pointers, so find() gives a pointer to a pointer, and one step is taken off
  // here.
  const auto* row = find(m_rows, {group, level});
  return row ? *row : nullptr;
}

const kv_InstanceItemDropCategoryType* kv_InstanceItemDropTable::GetDropCategory(int category) const {
  const auto* parabola = find(m_parabolas, category);
  return parabola ? *parabola : nullptr;
}
