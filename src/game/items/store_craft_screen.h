#pragma once

// The craft store. It has no screen yet.
class StoreCraft_UI {
 public:
  static void OpenErrorPopup(int /*errorCode*/) {}  // for a code that the error table lacks
  static void UpdateNoti() {}                       // the marks of new recipes, on the buildings and in the menu
};
