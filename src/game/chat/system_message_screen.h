#pragma once

#include <string>
#include <string_view>

#include "platform/trace.h"

// The ticker of system messages. So far it is no screen, is always there, and only traces its lines.
class SystemMsg_UI {
 public:
  static SystemMsg_UI* find() {  // callers expect null while it is not loaded
    static SystemMsg_UI ticker;
    return &ticker;
  }

  void ShowNormalText(std::string_view text) { platform::trace("ticker(" + std::string(text) + ")"); }
  void ShowEmergencyText(std::string_view text) { platform::trace("emergency(" + std::string(text) + ")"); }
  void AllRemoveMsg() {}
  bool IsActivated() const { return true; }
};
