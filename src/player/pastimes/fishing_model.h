#pragma once

#include <map>
#include <span>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/fishing_records.h"

struct CPacket_FISHING_FISH_BEST_RECORD_INFO_RES;
struct CPacket_FISHING_INFO_RES;
struct kv_FishSpawnInfoType;
struct kv_FishType;

// What the player has caught, the best catches of all players as far as they were asked for, and the fish book's two
// marks, which are kept on the device. Sizes are millimetres. It raises no events. A pointer that it gives holds until
// it next changes.
class kv_FishingModel final : public kv_ReadyModel {
 public:
  using kv_ReadyModel::kv_ReadyModel;
  void dispose() override;
  void ClearAll() override;  // the marks stay

  void UpdateFishInfoList(const CPacket_FISHING_INFO_RES& answer);
  void UpdateFishInfo(const CFishData& fish);
  const std::vector<CFishData>& GetFishListData() const { return m_caught; }  // one a kind, in the order of arrival
  const CFishData* GetFishData(int fish) const;
  int GetFishTypeCatchCount() const { return int(m_caught.size()); }
  int GetFishCatchCount() const;
  int GetFishListTypeCatchCount(std::span<const kv_FishType> kinds) const;  // how many of these have been caught
  const kv_FishSpawnInfoType* GetFishSpawnInfo(int place) const;

  // Without a record "" and 0.
  void UpdateBestRecordInfo(const CPacket_FISHING_FISH_BEST_RECORD_INFO_RES& answer);
  void UpdateBestRecord(int fish, const std::string& userName, int size);
  std::string GetFishRecordName(int fish) const { return best(fish).BestUserName; }
  int GetFishRecordSize(int fish) const { return best(fish).BestSize; }
  std::int64_t GetFishRecordLatestTime(int fish) const { return best(fish).LatestUpdateTime; }

  // Either state of the first sets the second, so clear them in this order.
  void SetFishNewCatchState(int fish, bool state = true);
  void SetFishNewRecordState(int fish, bool state = true);
  bool IsFishNewCatch(int fish) const;
  bool IsFishNewRecord(int fish) const;

 private:
  struct RecordInfo {
    std::string BestUserName;
    int BestSize = 0;
    std::int64_t LatestUpdateTime = 0;  // by the real clock
  };
  RecordInfo best(int fish) const;

  std::vector<CFishData> m_caught;
  std::map<int, RecordInfo> m_best;
};
