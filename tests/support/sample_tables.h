#pragma once

#include <stdexcept>

#include "data/data_factory.h"
#include "forged_sample.h"
#include "tables/game_data.h"

// Loads the sample's tables, unless a test or a client before has left them.
inline void loadSampleTables() {
  if (!kv_DataFactory::table(0) && !loadGameData(forgedSample())) throw std::runtime_error("no tables");
}
