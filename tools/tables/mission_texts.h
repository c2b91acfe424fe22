#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

struct kv_MissionExInfoType;

// What a mission says about itself, and what the game fills into the places {0} to {4}: a number or a name from its
// rules, "" or "0" where they have none, and the place itself where nothing is ever filled in.
struct MissionText {
  std::string_view occasion;
  int id;
  std::array<std::string, 5> values{"{0}", "{1}", "{2}", "{3}", "{4}"};
};
std::vector<MissionText> missionTexts(const kv_MissionExInfoType& mission);
