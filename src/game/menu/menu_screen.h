#pragma once

// A screen that does more for its button in the menu or the HUD than open. It derives from this too, and NaviHandler
// finds it by its id.
class MenuScreen {
 public:
  // `subject` is what the button stands for, such as a category or a quest; 0 where there is only one.
  virtual void onMenu(int subject) = 0;

 protected:
  ~MenuScreen() = default;
};
