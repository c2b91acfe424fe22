#pragma once

#include "data/record.h"

// The player's catches.

struct CFishData {
  FishCID m_FishCID;
  int m_nFishSizeRecord = 0;  // millimetres
  int m_nFishCatchCount = 0;
};
