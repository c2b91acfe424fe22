#pragma once

#include <string>

#include "support/robot/target.h"

// Whether a person could press a thing, and whether a press has reached it. Each answer is a reason why not, or empty.
namespace reach {

kv_Rectangle boxOf(const Thing& thing);
kv_Point spotOn(const Thing& thing);  // the middle of what shows of it
std::string nameOf(const Thing& thing);

std::string whyUnseen(const Thing& thing);  // not drawn, or no part of it inside the window and its clips
std::string whyNoInput();                   // of the whole client
std::string whyNotReady(const Thing& thing);
bool isAnimated(const Thing& thing);  // it or something around it

std::string whatShields(const Thing& thing, platform::Stage& stage, kv_Point spot);  // of the display list
std::string whyNotPressed(const kv_CoreControl& control);                            // in the step after the press

}  // namespace reach
