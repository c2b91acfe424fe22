#pragma once

#include <optional>

class Step_MissionPlay;

// Tells the game server that a run is won, again and again until it answers: the report or the answer may get lost.
namespace FinishReport {

void begin(Step_MissionPlay& run);  // once a run; the server's notices follow, so nothing of before can be read later
std::optional<int> settle();        // at the answer: the mission, or nothing when it was answered before

}  // namespace FinishReport
