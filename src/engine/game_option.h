#pragma once

// How much the device is asked to draw. Phones with Android begin with the least, all others with the most.
namespace GameOption {

inline constexpr int RENDERING_USER_MIN = 30, RENDERING_USER_UNLIMITED = 10000;
inline constexpr int RENDERING_QUALITY_LOW = 0, RENDERING_QUALITY_MEDIUM = 1, RENDERING_QUALITY_HIGH = 2;

int LimitRenderingUser();               // player characters that are drawn at once
void setLimitRenderingUser(int limit);  // at least RENDERING_USER_MIN
int RenderingQuality();
void setRenderingQuality(int quality);

void reset();  // to the defaults of the device

}  // namespace GameOption
