#pragma once

#include <string>

struct kv_FishInfoType;
struct kv_FishType;
struct kv_FishingPlaceInfoType;

// The rules about fishing places.
namespace kv_FishingHelper {

// kv_S_OK or kv_E_FAIL.
int CheckFishiPlaceOpeningCondition(const kv_FishingPlaceInfoType& place);
int CheckFishingEnteringCondition(const kv_FishingPlaceInfoType& place);

// Items, fish and lures of one name. -1 when there is no other of that name.
int ConvLureCidToItemCid(int lureCid);
int ConvItemCidToLureCid(int itemCid);
int ConvFishCidToItemCid(int fishCid);
int ConvItemCidToFishCid(int itemCid);

const kv_FishInfoType* fishOf(const kv_FishType& entry);  // of a place's water; null for an empty one

std::string SizeToString(int size);  // of millimetres: 52.3cm, 1.05m

}  // namespace kv_FishingHelper
