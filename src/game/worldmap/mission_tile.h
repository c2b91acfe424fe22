#pragma once

#include <optional>

#include "protocol/records/server_records.h"
#include "ui/lists/item_renderer.h"

struct kv_MissionExInfoType;

// A mission that a spot of the world map offers, and what it is to the player.
class kv_TileMissionData final : public kv_IListCollectionData {
 public:
  const kv_MissionExInfoType* missionExInfo = nullptr;
  std::optional<CGameEventData> gameEvent;  // that offers it
  bool bIsClearMission = false, bIsNewMission = false, bIsOpenMission = false;
};

// Shows one, on one of two buttons: a legend's always tells of its event. Until the mission opens it takes no tap.
class kv_TileMission final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

  void SetClearMarkVisible(bool isShown);
  void SetNewMarkVisible(bool isShown);

 private:
  void fill(const kv_TileMissionData& row);
  void showMarks(const kv_TileMissionData& row);
};
