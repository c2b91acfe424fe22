/*
 * Records the player's catches and the best records of others, and keeps two marks for each fish
 * in local storage. Both a whole answer and a single catch pass through UpdateFishInfo, which
 * compares the new data with the held data and sets the marks before or after storing it. Since
 * the marks live outside the model, they outlast ClearAll and decide whether a fish that arrives
 * again counts as new.
 */
#include "player/pastimes/fishing_model.h"

#include <climits>

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "files/local_storage.h"
#include "protocol/messages/fishing_messages.h"

namespace {

constexpr std::uint32_t NEW_CATCH = kv_StorageType::E_STORAGE_TYPE_FISHING_NEW_CATCH;
constexpr std::uint32_t NEW_RECORD = kv_StorageType::E_STORAGE_TYPE_FISHING_NEW_RECORD;

// A fish without a stored mark counts as unmarked.
bool isMarked(std::uint32_t slot, int fish) {
  return kv_LocalStorage::INST().GetBoolean(slot, std::uint32_t(fish)).value_or(false);
}

}  // namespace

void kv_FishingModel::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_FishingModel::ClearAll() {
  m_caught.clear();
  m_best.clear();
}

void kv_FishingModel::UpdateFishInfoList(const CPacket_FISHING_INFO_RES& answer) {
  for (const CFishData& fish : answer.m_FishDataVec) UpdateFishInfo(fish);
}

void kv_FishingModel::UpdateFishInfo(const CFishData& fish) {
  changed();
  const int id = fish.m_FishCID;
  if (CFishData* held = kv_FirstWith(m_caught, &CFishData::m_FishCID, id)) {
    // The comparison has to come before the copy, which overwrites the old size. With 300 held,
    // 320 sets the mark and another 300 does not.
    if (held->m_nFishSizeRecord < fish.m_nFishSizeRecord) SetFishNewRecordState(id);
    *held = fish;
  } else if (id > 0) {
    // This may move the whole vector, so pointers from GetFishData do not survive it. Ids of 0 or
    // below are not stored.
    m_caught.push_back(fish);
    // Asks whether a mark was ever stored, not whether it is set. A mark that was cleared to false
    // still makes the fish known, so a list loaded again after ClearAll does not mark it anew.
    if (!kv_LocalStorage::INST().Has(NEW_CATCH, std::uint32_t(id))) SetFishNewCatchState(id);
  }
}

const CFishData* kv_FishingModel::GetFishData(int fish) const {
  return kv_FirstWith(m_caught, &CFishData::m_FishCID, fish);
}

int kv_FishingModel::GetFishCatchCount() const {
  std::int64_t sum = 0;
  for (const CFishData& fish : m_caught) sum += fish.m_nFishCatchCount;
  return int(std::clamp<std::int64_t>(sum, INT_MIN, INT_MAX));
}

// Counts kinds, not catches: of three kinds with two in m_caught it gives 2, however often those
// were caught.
int kv_FishingModel::GetFishListTypeCatchCount(std::span<const kv_FishType> kinds) const {
  return int(std::ranges::count_if(kinds, [&](const kv_FishType& kind) { return GetFishData(kind.m_cidFishCID); }));
}

const kv_FishSpawnInfoType* kv_FishingModel::GetFishSpawnInfo(int place) const {
  return kv_FirstWith(kv_DataFactory::FishSpawnInfo(), &kv_FishSpawnInfoType::m_cidFishingPlaceCID, place);
}

void kv_FishingModel::UpdateBestRecordInfo(const CPacket_FISHING_FISH_BEST_RECORD_INFO_RES& answer) {
  UpdateBestRecord(answer.m_FishCID, answer.m_wstrBestRecordUserName, answer.m_nBestFishSize);
}

// The new record replaces the old without comparing sizes, so a smaller one wins too. The time is
// that of arrival here, not of the catch.
void kv_FishingModel::UpdateBestRecord(int fish, const std::string& userName, int size) {
  changed();
  m_best[fish] = {userName, size, qd_TimeHelper::GetRealTickCount()};
}

kv_FishingModel::RecordInfo kv_FishingModel::best(int fish) const {
  const RecordInfo* record = kv_ValueAt(m_best, fish);
  return record ? *record : RecordInfo{};
}

void kv_FishingModel::SetFishNewCatchState(int fish, bool state) {
  kv_LocalStorage::INST().Set(NEW_CATCH, std::uint32_t(fish), state);
  // The state is not passed on, so the record mark becomes true even when the catch mark is being
  // cleared.
  SetFishNewRecordState(fish);
}

void kv_FishingModel::SetFishNewRecordState(int fish, bool state) {
  kv_LocalStorage::INST().Set(NEW_RECORD, std::uint32_t(fish), state);
}

bool kv_FishingModel::IsFishNewCatch(int fish) const { return isMarked(NEW_CATCH, fish); }
bool kv_FishingModel::IsFishNewRecord(int fish) const { return isMarked(NEW_RECORD, fish); }
