#pragma once

class kv_IRenderer;

// The black between a presentation and the scene behind it. `fading` runs from 1, clear, to 0, with a curve that
// overshoots.
int kv_DarknessAlpha(double darkness, double fading);  // 0 to 255
void kv_DarkenPicture(kv_IRenderer& renderer, int alpha);
