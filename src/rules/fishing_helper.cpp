/*
 * Checks whether fishing places are open and may be entered, converts cids between items, fish and
 * lures, and formats sizes. Place conditions are handed to the mission helper, so they follow the
 * same rules as mission conditions. The conversions go through names, as the cid sets share names
 * rather than numbers.
 */
#include "rules/fishing_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "objects/result.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"

namespace kv_FishingHelper {
namespace {

// Fishing condition types are passed on as mission condition types, so their numbers must agree.
static_assert(int(FishingConditionType::NPCInteraction) == int(MissionConditionType::NPCInteraction));

// Goes from cid to name in one set and from name to cid in the other. The empty name of an unknown
// cid is stopped before the second lookup.
template <class From, class To>
int namesake(int cid) {
  const std::string_view name = From::names().name(cid);
  return name.empty() ? -1 : To::names().value(name, -1);
}

}  // namespace

int CheckFishiPlaceOpeningCondition(const kv_FishingPlaceInfoType& place) {
  // Both conditions must hold; A is asked first, and B only if A is met.
  const kv_FishingPlaceOpenConditionType& asked = place.m_Condition;
  const bool isOpen = kv_MissionHelper::meetsMissionCondition(
                          asked.m_eOpen_Condition_TypeA, asked.m_Open_Condition_StrA, asked.m_nOpen_Condition_ValueA) &&
                      kv_MissionHelper::meetsMissionCondition(
                          asked.m_eOpen_Condition_TypeB, asked.m_Open_Condition_StrB, asked.m_nOpen_Condition_ValueB);
  return isOpen ? kv_S_OK : kv_E_FAIL;
}

int CheckFishingEnteringCondition(const kv_FishingPlaceInfoType& place) {
  const kv_FishingPlaceOpenConditionType& asked = place.m_Condition;
  const bool mayEnter =
      GameEventHelper::Check_MissionExpiredTime(GameEventType::SINGLE_MISSION, place.m_cidKey) &&
      kv_MissionHelper::meetsMissionCondition(asked.m_eEntering_Condition_Type, asked.m_Entering_Condition_Str,
                                              asked.m_nEntering_Condition_Value);
  return mayEnter ? kv_S_OK : kv_E_FAIL;
}

int ConvLureCidToItemCid(int lureCid) { return namesake<FishingLureCID, ItemCID>(lureCid); }
int ConvItemCidToLureCid(int itemCid) { return namesake<ItemCID, FishingLureCID>(itemCid); }
int ConvFishCidToItemCid(int fishCid) { return namesake<FishCID, ItemCID>(fishCid); }
int ConvItemCidToFishCid(int itemCid) { return namesake<ItemCID, FishCID>(itemCid); }

const kv_FishInfoType* fishOf(const kv_FishType& entry) {
  return entry.m_cidFishCID != 0 ? kv_DataFactory::FishInfo().Get(entry.m_cidFishCID) : nullptr;
}

std::string SizeToString(int size) {
  const int mm = std::max(size, 0);
  // From a metre on the last millimetre is cut off, not rounded: 1059 gives 1.05m. The padding to
  // two digits keeps that from reading 1.5m. Negative sizes show as 0.0cm.
  return mm >= 1000 ? fmt::format("{}.{:02}m", mm / 1000, mm / 10 % 100) : fmt::format("{}.{}cm", mm / 10, mm % 10);
}

}  // namespace kv_FishingHelper
