#pragma once

#include "ui/screens/layer_ui.h"

// The gauge of the player's energy. So far it is empty.
class EnergyGage_UI : public kv_CoreLayerUI {
 public:
  static void PopupAPRecharge() {}

  bool IsFirstSendInfo() const { return m_IsFirstSendInfo; }  // it has asked the server in this run of the gauge
  void SendDemandGageInfo() { m_IsFirstSendInfo = true; }

 private:
  bool m_IsFirstSendInfo = false;
};
