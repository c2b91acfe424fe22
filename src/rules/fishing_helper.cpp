#include "rules/fishing_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "files/local_storage.h"
#include "objects/result.h"
#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/network_util.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"

namespace kv_FishingHelper {
namespace {

constexpr auto STATES = kv_StorageType::E_STORAGE_TYPE_FISHING_STATE;
constexpr std::int64_t RECORD_UPDATE_LIMITED_TIME = 60000;
static_assert(int(FishingConditionType::NPCInteraction) == int(MissionConditionType::NPCInteraction));

kv_FishingPlaceInfoType& nowPlace() {
  static auto& place = *new kv_FishingPlaceInfoType;
  return place;
}

template <class From, class To>
int namesake(int cid) {
  const std::string_view name = From::names().name(cid);
  return name.empty() ? -1 : To::names().value(name, -1);
}

}  // namespace

int CheckFishiPlaceOpeningCondition(const kv_FishingPlaceInfoType& place) {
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

bool IsNewFishingPlace(int placeCid) {
  if (placeCid <= 0) return false;  // none, or one that the tables don't know
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  if (storage.Has(STATES, std::uint32_t(placeCid)))
    return storage.GetText(STATES, std::uint32_t(placeCid)) == kv_ConstVars::MISSIONHELPER_MISSION_STATE_NEW;
  storage.Set(STATES, std::uint32_t(placeCid), kv_ConstVars::MISSIONHELPER_MISSION_STATE_NEW);
  return true;
}

void EnteringFishingPlace(int placeCid) {
  kv_LocalStorage::INST().Set(STATES, std::uint32_t(placeCid), kv_ConstVars::MISSIONHELPER_MISSION_STATE_PLAY);
}

const kv_FishingPlaceInfoType& GetNowFishingPlaceInfo() { return nowPlace(); }
void SetNowFishingPlaceInfo(const kv_FishingPlaceInfoType& place) { nowPlace() = place; }

void Send_CheckRequireFishingReq(std::uint32_t placeCid) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ{int(placeCid)});
}

int ConvLureCidToItemCid(int lureCid) { return namesake<FishingLureCID, ItemCID>(lureCid); }
int ConvItemCidToLureCid(int itemCid) { return namesake<ItemCID, FishingLureCID>(itemCid); }
int ConvFishCidToItemCid(int fishCid) { return namesake<FishCID, ItemCID>(fishCid); }
int ConvItemCidToFishCid(int itemCid) { return namesake<ItemCID, FishCID>(itemCid); }

void SyncBestRecord(int fishCid) {
  const std::int64_t latest = kv_UserDB::FishingModel().GetFishRecordLatestTime(fishCid);
  if (latest > 0 && qd_TimeHelper::GetRealTickCount() - latest < RECORD_UPDATE_LIMITED_TIME) return;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ{fishCid});
}

const kv_FishInfoType* fishOf(const kv_FishType& entry) {
  return entry.m_cidFishCID != 0 ? kv_DataFactory::FishInfo().Get(entry.m_cidFishCID) : nullptr;
}

std::string SizeToString(int size) {
  const int mm = std::max(size, 0);
  return mm >= 1000 ? fmt::format("{}.{:02}m", mm / 1000, mm / 10 % 100) : fmt::format("{}.{}cm", mm / 10, mm % 10);
}

void reset() { nowPlace() = {}; }

}  // namespace kv_FishingHelper
