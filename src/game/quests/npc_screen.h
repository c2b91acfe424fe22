#pragma once

#include "ui/screens/layer_ui.h"

struct kv_BuildingLevelInfoType;

// The base of the screens that an NPC keeps: stores and the guild hall. So far it only knows whose building is visited.
class NPC_UI : public kv_CoreLayerUI {
 public:
  static const kv_BuildingLevelInfoType* BuildingLevelInfo() { return ms_BuildingLevelInfo; }  // null before any visit
  virtual void SetInfo(const kv_BuildingLevelInfoType* buildingLevelInfo) { ms_BuildingLevelInfo = buildingLevelInfo; }

 private:
  static inline const kv_BuildingLevelInfoType* ms_BuildingLevelInfo = nullptr;
};
