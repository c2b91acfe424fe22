#pragma once

#include "ui/screens/layer_ui.h"

// Where players gather for a mission. So far it is empty.
class Multi_WaitRoom_UI : public kv_CoreLayerUI {
 public:
  bool MissionCreate() const { return false; }  // this client is creating the room's mission
};
