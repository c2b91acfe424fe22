/*
 * Keeps the game's tables behind one list, data/tables.def, which is expanded into the catalogue,
 * the enumeration of places and the typed accessors. A place is the index of a table in the
 * catalogue and in both vectors of State, so all of them must keep the same order. Initialize()
 * hands the catalogue to the loader, stores what comes back, makes the derived tables and only
 * then answers. An accessor whose table is not loaded gives an empty one of the same type.
 */
#include "data/data_factory.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "data/record.h"
#include "data/records/key_file.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/client/client_tables.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/client/menu_tables.h"
#include "data/tables/client/message_tables.h"
#include "data/tables/client/sound_ducking_table.h"
#include "data/tables/combat/ai_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/instance_item_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/quest_tables.h"
#include "data/tables/world/story_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/tables/world/zone_tables.h"
#include "objects/result.h"

namespace {

// Each entry carries the maker for its row type, so State can build tables of different types in
// one loop.
#define KV_TABLE(accessor, table, kind, layout, xml) \
  {#accessor, #table, {CIDType::kind, kv_TableLayout::layout, xml}, kv_MakeTable<kv_##table##Type>},
constexpr kv_TableEntry TABLES[] = {
#include "data/tables.def"
};
#undef KV_TABLE

// The first row of the list gets 0, the next 1, just as in TABLES, because both include the same
// file.
enum Place {
#define KV_TABLE(accessor, ...) accessor##Place,
#include "data/tables.def"
#undef KV_TABLE
};

struct State {
  kv_LoadedTables empty, loaded;
  kv_SoundDataParser sounds;
  int maxComboCount = 0;

  State() {
    // The empty tables are made up front, and loaded gets as many null pointers, so that table()
    // can index it before anything is loaded.
    for (const kv_TableEntry& entry : TABLES) empty.push_back(entry.make(entry.form));
    loaded.resize(empty.size());
  }
};
// Returns the pointer itself by reference, which lets reset() exchange the whole state.
State*& state() {
  static State* state = new State;
  return state;
}

template <class Row>
const kv_Table<Row>& at(Place place) {
  const kv_CoreParser* loaded = kv_DataFactory::table(place);
  // The cast is right only while the place and Row come from the same row of the list, as in the
  // accessors below; no check would notice a wrong pair.
  return static_cast<const kv_Table<Row>&>(loaded ? *loaded : *state()->empty[place]);
}

// What stands on the tables, in this order: some of it looks at what was made before.
void makeDerived() {
  kv_LoadClientTables();
  kv_MakeDerivedTables();
  // The largest key is the highest combo: keys 2, 5 and 9 give 9. The search starts from the
  // present value, so only reset() lowers it.
  if (const kv_CoreParser* combos = kv_DataFactory::table(AttackComboDamageRatePlace))
    for (const int combo : combos->Keys()) state()->maxComboCount = std::max(state()->maxComboCount, combo);
}

}  // namespace

namespace kv_DataFactory {

#define KV_TABLE(accessor, table, ...) \
  const kv_Table<kv_##table##Type>& accessor() { return at<kv_##table##Type>(accessor##Place); }
#include "data/tables.def"
#undef KV_TABLE

std::span<const kv_TableEntry> catalogue() { return TABLES; }
// The place is not checked and must be below catalogue().size().
const kv_CoreParser* table(std::size_t place) { return state()->loaded[place].get(); }

int placeOfKind(int kind) {
  const std::string path = kv_HasNames(kind) ? kv_KeyFileOf(kind).info : "";
  // The table is recognised by the path of its file, and its distance from the first entry is its
  // place.
  const auto found = std::ranges::find(TABLES, path, &kv_TableEntry::path);
  return found == std::end(TABLES) ? -1 : int(found - TABLES);
}

int GetMaxComboCount() { return state()->maxComboCount; }
const kv_SoundDataParser& SoundList() { return state()->sounds; }

void ReloadSoundData() {
  // Starting from a blank parser drops the former list before the new one is read.
  state()->sounds = {};
  state()->sounds.Load();
}

void Initialize(kv_Call<int> loaded) {
  ReloadSoundData();
  // The callback is copied into the lambda, so it stays valid even if the answer comes after this
  // function has returned.
  kv_LoadTables(TABLES, [loaded](kv_LoadedTables& tables) {
    // The tables must be stored first, since makeDerived() reads them through the accessors.
    // References to tables loaded earlier end here.
    state()->loaded = std::move(tables);
    makeDerived();
    // A null pointer marks a table that could not be read; a single one turns the answer into
    // kv_E_FAIL, though the derived tables have been made by then.
    const bool isComplete = std::ranges::all_of(state()->loaded, [](const auto& table) { return table != nullptr; });
    loaded(isComplete ? kv_S_OK : kv_E_FAIL);
  });
}

void reset() {
  // The old state lives until the function ends, so its rows still exist while the derived tables
  // are made again from the empty ones. References that accessors gave out before are invalid
  // afterwards.
  const std::unique_ptr<State> old(std::exchange(state(), new State));
  kv_MakeDerivedTables();
}

}  // namespace kv_DataFactory
