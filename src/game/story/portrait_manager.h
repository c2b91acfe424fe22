#pragma once

// The layer that plays story scenes and the NPCs' talks. There is none yet.
class PortraitMgr {
 public:
  static inline PortraitMgr* INST = nullptr;

  bool IsPlayInteraction() const { return false; }
};
