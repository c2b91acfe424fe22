#pragma once

// The gauge of the player's energy. It has no screen yet.
class EnergyGage_UI {
 public:
  static void PopupAPRecharge() {}
};
