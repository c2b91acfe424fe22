#pragma once

#include <optional>

#include "protocol/records/server_records.h"
#include "ui/lists/item_renderer.h"

class kv_BitmapButton;
struct kv_MissionExInfoType;

class MultiBriefReceiver {  // MultiMatch
 public:
  // Opens the mission's brief, or closes the one that is open. Null without an event.
  virtual void ViewMultiBrief(const kv_MissionExInfoType& mission, const CGameEventData* event) = 0;

 protected:
  ~MultiBriefReceiver() = default;
};

// A mission for several players, with the event that offers it. Its button leads to the brief once the row is selected:
// the tap that selects it does not count.
class kv_TileMulti final : public kv_TileControl {
 public:
  struct Row {
    const kv_MissionExInfoType* missionData = nullptr;
    std::optional<CGameEventData> eventData;
  };

  void setData(kv_ListItem item) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void onSelect() override { Set_UIControlVisible("ID_selected", true); }
  void onRemoveSelect() override { Set_UIControlVisible("ID_selected", false); }

 private:
  void InitializedCall() override;
  void fillEvent(const std::optional<CGameEventData>& event);
  void challenge();

  bool m_wasSelected =
      false;  // when the finger left it: the click comes a frame later, and the list has marked it then
};
