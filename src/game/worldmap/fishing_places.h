#pragma once

#include <cstdint>

struct kv_FishingPlaceInfoType;

// The way to a fishing place, and what is known of it and its fish.
namespace kv_FishingHelper {

// A place is new from the first time that this is asked until the player enters it.
bool IsNewFishingPlace(int placeCid);
void EnteringFishingPlace(int placeCid);

// The place whose button the world map offered last; at first a row with the id 0.
const kv_FishingPlaceInfoType& GetNowFishingPlaceInfo();
void SetNowFishingPlaceInfo(const kv_FishingPlaceInfoType& place);

void Send_CheckRequireFishingReq(std::uint32_t placeCid);  // may the player enter?

// Asks for the largest catch of all players, unless an answer has come within the last minute.
void SyncBestRecord(int fishCid);

}  // namespace kv_FishingHelper
