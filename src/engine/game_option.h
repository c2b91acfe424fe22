#pragma once

#include "objects/call.h"

// How much the device is asked to draw. Phones with Android begin with the least, all others with the most. Setting
// either option stores both.
namespace GameOption {

inline constexpr int RENDERING_USER_MIN = 30, RENDERING_USER_UNLIMITED = 10000;
inline constexpr int RENDERING_QUALITY_LOW = 0, RENDERING_QUALITY_MEDIUM = 1, RENDERING_QUALITY_HIGH = 2;

void Load();  // what the player has chosen in an earlier run

int LimitRenderingUser();               // player characters that are drawn at once
void setLimitRenderingUser(int limit);  // at least RENDERING_USER_MIN
int RenderingQuality();
void setRenderingQuality(int quality);

// For effects and sound, which stand above. It hears of each quality that is loaded or set, but not of the device's
// default: until the player has chosen, they keep budgets of their own.
void setQualityListener(kv_Call<int> listener);

void reset();  // to the defaults of the device, without a listener

}  // namespace GameOption
