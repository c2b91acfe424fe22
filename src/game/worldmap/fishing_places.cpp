/*
 * Remembers in local storage, by place id, whether a fishing place is new, holds the row of the
 * present place, and sends two requests about places and fish. EnteringFishingPlace overwrites the
 * mark that IsNewFishingPlace wrote, which ends the newness.
 */
#include "game/worldmap/fishing_places.h"

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/tables/world/fishing_tables.h"
#include "files/local_storage.h"
#include "game/places/mission_requests.h"
#include "objects/client_state.h"
#include "player/pastimes/fishing_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/network_util.h"

namespace kv_FishingHelper {
namespace {

constexpr auto STATES = kv_StorageType::E_STORAGE_TYPE_FISHING_STATE;
constexpr std::int64_t RECORD_UPDATE_LIMITED_TIME = 60000;

kv_FishingPlaceInfoType& nowPlace() {
  // Looked up once; every reader shares this one row, so a reference got earlier shows a later
  // change too.
  static auto& place = kv_ClientState<kv_FishingPlaceInfoType>();
  return place;
}

}  // namespace

bool IsNewFishingPlace(int placeCid) {
  if (placeCid <= 0) return false;  // none, or one that the tables don't know
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  if (storage.Has(STATES, std::uint32_t(placeCid)))
    return storage.GetText(STATES, std::uint32_t(placeCid)) == kv_ConstVars::MISSIONHELPER_MISSION_STATE_NEW;
  // The question itself writes the mark, so ask only when the answer is going to be shown.
  storage.Set(STATES, std::uint32_t(placeCid), kv_ConstVars::MISSIONHELPER_MISSION_STATE_NEW);
  return true;
}

void EnteringFishingPlace(int placeCid) {
  kv_LocalStorage::INST().Set(STATES, std::uint32_t(placeCid), kv_ConstVars::MISSIONHELPER_MISSION_STATE_PLAY);
}

const kv_FishingPlaceInfoType& GetNowFishingPlaceInfo() { return nowPlace(); }
void SetNowFishingPlaceInfo(const kv_FishingPlaceInfoType& place) { nowPlace() = place; }

void Send_CheckRequireFishingReq(std::uint32_t placeCid) {
  // The way out begins only if the request was really sent.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ{int(placeCid)}))
    kv_MissionHelper::wayOut().begin();
}

void SyncBestRecord(int fishCid) {
  const std::int64_t latest = kv_UserDB::FishingModel().GetFishRecordLatestTime(fishCid);
  // A time of 0 means no answer yet, so it asks. An answer 59999 ms old still holds it back, one
  // of 60000 does not.
  if (latest > 0 && qd_TimeHelper::GetRealTickCount() - latest < RECORD_UPDATE_LIMITED_TIME) return;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ{fishCid});
}

}  // namespace kv_FishingHelper
