#pragma once

#include <span>

#include "objects/ref.h"

class kv_CoreLayerUI;
class kv_InputDevice;
class kv_Keyboard;
class kv_Mouse;

// Stories in one line, for those who wait for nothing: the server hears of no end.
namespace PortraitHelper {

void PlayStoryScene(int storySceneCID);
void PlayInteraction(int interactionCID);

// Offer an event to the enabled screens, the last one first, until one keeps it. They give its word of
// kv_ReturnCodeType.
using Screens = std::span<kv_CoreLayerUI* const>;
int _DispatchKeyboardEventProc(Screens screens, kv_Keyboard& keyboard, kv_InputDevice& device);
int _DispatchMouseEventProc(Screens screens, kv_Mouse& mouse);

}  // namespace PortraitHelper
