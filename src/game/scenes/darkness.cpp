/*
 * Works out how dark the picture gets and paints that black over the whole view.
 */
#include "game/scenes/darkness.h"

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"
#include "engine/core_engine.h"
#include "render/renderable.h"

int kv_DarknessAlpha(double darkness, double fading) {
  // A fading of -0.2 at darkness 0.9 gives 1.08, held at 255.
  return kv_ToInt(255 * std::clamp(darkness * std::max(0.0, 1 - fading), 0.0, 1.0));
}

void kv_DarkenPicture(kv_IRenderer& renderer, int alpha) {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  renderer.FillRect(0, 0, kv_ToInt(std::ceil(view.width)), kv_ToInt(std::ceil(view.height)), std::uint32_t(alpha) << 24,
                    true);
}
