#include "game/battle/step_mission_play.h"

// What a mission makes of keys, taps and drags.

int Step_MissionPlay::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  return Step_CoreOnline::OnKeyboardEventProc(keyboard, device);
}
int Step_MissionPlay::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  return Step_CoreOnline::OnMouseEventProc(mouse, touch, device);
}
int Step_MissionPlay::ProcessPickingEntity(kv_FsmEntity& target, int mouseState) {
  return Step_CoreOnline::ProcessPickingEntity(target, mouseState);
}
