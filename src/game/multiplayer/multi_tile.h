#pragma once

#include <optional>

#include "protocol/records/server_records.h"
#include "ui/lists/marked_tile.h"

struct kv_MissionExInfoType;

// A mission for several players, with the event that offers it. Its button leads to the brief once the row is selected.
class kv_TileMulti final : public MarkedTile {
 public:
  struct Row {
    const kv_MissionExInfoType* missionData = nullptr;
    std::optional<CGameEventData> eventData;
  };

  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void mark(bool isSelected) override { Set_UIControlVisible("ID_selected", isSelected); }
  void fillEvent(const std::optional<CGameEventData>& event);
  void challenge();
};
