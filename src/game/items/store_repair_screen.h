#pragma once

// The repair store. It has no screen yet.
class StoreRepair_UI {
 public:
  static void OpenErrorPopup(int /*errorCode*/) {}  // for a code that the error table lacks
};
