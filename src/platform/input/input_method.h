#pragma once

#include <optional>

#include "platform/pictures/bitmap.h"

namespace platform {

// Tells the system whether text is wanted, and where: it shows its soft keyboard, and candidates beside the caret.
class InputMethod {
 public:
  struct Wish {
    Area caret;  // in points of the window
    bool isComposing = false;
  };
  void follow(const std::optional<Wish>& wish);
  void showKeyboardAgain() { m_isOn = false; }
  bool hasKeyboardClosed();  // by the player, since the last call

 private:
  Wish m_last;
  bool m_isOn = false, m_wasKeyboardShown = false;
};

}  // namespace platform
