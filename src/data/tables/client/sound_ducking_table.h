#pragma once

#include "data/record.h"

// How music and ambience step back while a sound plays. Sounds name the row as their linkedSoundID. Times are in
// seconds of the game clock.
struct kv_SoundDuckingInfoType {
  int m_cidKey = 0;
  std::string m_Label;
  double m_fAttenuationTime = 0;
  double m_fVolume = 1;  // the share that remains
  double m_fDuration = 0, m_fReturnTime = 0;
};

namespace kv_DataFactory {

const kv_Table<kv_SoundDuckingInfoType>& SoundDuckingInfo();

}  // namespace kv_DataFactory
