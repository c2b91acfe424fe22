#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "data/enums/screen_types.h"

namespace pugi {
class xml_node;
}
class kv_CSV;

// Each kind of sound file has a list of its own.
KV_ENUM_UNKNOWN(0, kv_SoundFileCategoryType, BGM, Voice, SE, Common);

struct kv_SoundListInfoType {
  double volume = 1;                        // from 0 to 1, kept in whole percents, cut
  double volumeMin = 0;                     // above 0, each play takes a volume between the two
  int eCategory = SoundCategoryType::None;  // 65535 for a word that is none
  int linkedSoundID = 0;                    // of the ducking that the sound starts; 0: none
  double attenuationCoefficient = 0.01;     // above 0, a sound in the world gets lower with its distance
  int attenuationStartRange = 0, attenuationEndRange = 1024;
  std::string resource;
  int skipTick = 200;  // ms in which the same sound is not started again
};

// Every sound by its id, whose high half is the kv_SoundFileCategoryType and whose low half the number in that list.
class kv_SoundDataParser {
 public:
  // Reads the four lists. A line that is no sound is skipped, and the log says so.
  void Load();

  const kv_SoundListInfoType* Get(std::uint32_t id) const;  // null when there is none

  void ForEach(auto&& use) const {  // by id: use(id, sound)
    for (const auto& [id, sound] : m_sounds) use(id, sound);
  }

  void DeserializeCSVs(kv_CSV& csv, int category);
  void DeserializeXMLs(const pugi::xml_node& root, int category);
  bool DeserializeBinarys(std::string_view bytes);  // false if it is cut off; the rows before that stay
  std::string SerializeBinarys() const;
  std::string SerializeCSVs(int category) const;  // the file of that list, which reads back alike

 private:
  std::map<std::uint32_t, kv_SoundListInfoType> m_sounds;
};
