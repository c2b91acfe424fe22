#pragma once

#include "game/scenes/core_scene.h"

// A layer over the scene of a mission that has ended, which gets no more input. It goes when that does, whoever leaves
// it.
class MissionEndLayer : public kv_CoreScene {
 public:
  static bool isOnStack();
  void leave();  // and it is disposed of

  bool IsSkipNextRendering() const override { return false; }
  bool OnEntering() override;
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
};
