#pragma once

#include "ui/screens/layer_ui.h"

// The last page before the player sets out from the world map. Its back key and its close button lead back there.
class SpotPage_UI : public kv_CoreLayerUI {
 protected:
  SpotPage_UI();
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void leave();
};
