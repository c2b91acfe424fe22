#pragma once

#include <span>

#include "data/records/table_loading.h"
#include "data/tables/client/sound_list.h"
#include "objects/call.h"

// The game's static data. A table is asked by its name, which is declared beside its row in data/tables:
//   if (const auto* skill = kv_DataFactory::Skill().Get(id)) …
// It is empty before Initialize() has answered, and when its file could not be read.
namespace kv_DataFactory {

// Loads everything and answers once: 0, or -1 when a table is missing. The client goes on either way.
void Initialize(kv_Call<int> loaded);

int GetMaxComboCount();
const kv_SoundDataParser& SoundList();
void ReloadSoundData();

// For developers' tools: each table without the type of its rows. Null when it could not be read.
std::span<const kv_TableEntry> catalogue();
const kv_CoreParser* table(std::size_t place);
int placeOfKind(int kind);  // of the table that gives the names of that kind; -1 when none does

void reset();  // as before Initialize()

}  // namespace kv_DataFactory
