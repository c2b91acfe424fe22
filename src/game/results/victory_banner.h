#pragma once

#include <cstdint>

// The banner of a won mission, with the stars and the time of a time attack: the plain screen MissionResult_Win.
namespace VictoryBanner {

void preload();
void open(int missionCid, int timeAtkGrade, std::uint32_t timeAtkSeconds);

}  // namespace VictoryBanner
