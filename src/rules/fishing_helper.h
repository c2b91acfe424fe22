#pragma once

#include <cstdint>
#include <string>

struct kv_FishInfoType;
struct kv_FishType;
struct kv_FishingPlaceInfoType;

// The rules about fishing places.
namespace kv_FishingHelper {

// kv_S_OK or kv_E_FAIL.
int CheckFishiPlaceOpeningCondition(const kv_FishingPlaceInfoType& place);
int CheckFishingEnteringCondition(const kv_FishingPlaceInfoType& place);

// A place is new from the first time that this is asked until the player enters it.
bool IsNewFishingPlace(int placeCid);
void EnteringFishingPlace(int placeCid);

// The place whose button the world map offered last; at first a row with the id 0.
const kv_FishingPlaceInfoType& GetNowFishingPlaceInfo();
void SetNowFishingPlaceInfo(const kv_FishingPlaceInfoType& place);

void Send_CheckRequireFishingReq(std::uint32_t placeCid);  // may the player enter?

// Items, fish and lures of one name. -1 when there is no other of that name.
int ConvLureCidToItemCid(int lureCid);
int ConvItemCidToLureCid(int itemCid);
int ConvFishCidToItemCid(int fishCid);
int ConvItemCidToFishCid(int itemCid);

// Asks for the largest catch of all players, unless an answer has come within the last minute.
void SyncBestRecord(int fishCid);

const kv_FishInfoType* fishOf(const kv_FishType& entry);  // of a place's water; null for an empty one

std::string SizeToString(int size);  // of millimetres: 52.3cm, 1.05m

void reset();  // as at the start of the program

}  // namespace kv_FishingHelper
