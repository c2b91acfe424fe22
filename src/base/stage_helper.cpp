/*
 * Holds the program's display root and answers questions about the stage, the screens and the
 * system. The stage is found through the root, so it is null until setRoot has been called with an
 * object that is on one. The fitting functions work in two steps: one computes scale and position
 * from plain sizes, the other writes them to a display object.
 */
#include "base/stage_helper.h"

#include <algorithm>
#include <utility>

#include "base/maths/numbers.h"
#include "platform/display/display.h"
#include "platform/loop.h"
#include "platform/system/facts.h"

namespace qd_Helper {

namespace {
// The holder is never destroyed, so the root isn't released by static destruction at exit.
kv_Ref<platform::DisplayContainer>& displayRoot = *new kv_Ref<platform::DisplayContainer>;
}

platform::DisplayContainer* root() { return displayRoot.get(); }
void setRoot(kv_Ref<platform::DisplayContainer> root) { displayRoot = std::move(root); }
platform::Stage* stage() { return qd_EtcHelper::FindStage(root()); }

void exit(int errorCode) { platform::exit(errorCode); }

bool hasActivatedNetwork() {
  return std::ranges::any_of(platform::networkInterfaces(), &platform::NetworkInterface::active);
}

std::string traceMemory() {
  const platform::Memory memory = platform::memory();
  // Divides as a double to keep the fraction: 85196800 bytes give "81.25".
  const auto text = [](std::uint64_t bytes) { return kv_NumberText(double(bytes) / 1024 / 1024); };
  return "free " + text(memory.free) + " / total " + text(memory.total) + " / private " + text(memory.own);
}

}  // namespace qd_Helper

namespace qd_EtcHelper {

platform::Stage* FindStage(platform::DisplayObject* object) { return object ? object->stage() : nullptr; }

void ConvStagePos(const platform::DisplayObject* object, kv_Point& pos) {
  if (!object) return;
  // Begins with the parent, so the object's own position doesn't count, and stops before the
  // topmost ancestor, whose position is left out too. With a parent at x 10 inside a container at
  // x 30 that lies on the stage, x 100 becomes 60.
  for (const auto* above = object->parent(); above && above->parent(); above = above->parent())
    pos = {pos.x - above->x, pos.y - above->y};
}

void GetScreenViewPort(const platform::Stage& stage, kv_Rectangle& out) {
  out.width = stage.fullScreenWidth();
  out.height = stage.fullScreenHeight();
  const auto screens = platform::screens();
  // With a single screen the full-screen size stands. With more, it is limited to the first one's.
  // The rectangle's x and y are never touched.
  if (screens.size() < 2) return;
  out.width = std::min(out.width, double(screens[0].width));
  out.height = std::min(out.height, double(screens[0].height));
}

kv_ScaleModeReturnType GetScaleFit(std::string_view scaleMode, double imageWidth, double imageHeight,
                                   double screenWidth, double screenHeight, kv_ScaleModeReturnType result) {
  const double sx = screenWidth / imageWidth, sy = screenHeight / imageHeight;
  if (scaleMode == "exactFit") {
    // Only the scales are set; the position stays as it came in `result`.
    result.scaleX = sx;
    result.scaleY = sy;
  } else if (scaleMode == "noBorder" || scaleMode == "showAll") {
    // "showAll" takes the smaller scale and "noBorder" the larger. A 100 by 50 picture on a 200 by
    // 200 screen has the ratios 2 and 4: "showAll" scales by 2 and moves it down by 50, "noBorder"
    // scales by 4 and moves it left by 100.
    const bool filledWidth = (scaleMode == "showAll") == (sx <= sy);
    const double scale = filledWidth ? sx : sy;
    result = {scale, scale, filledWidth ? 0 : (screenWidth - imageWidth * scale) / 2,
              filledWidth ? (screenHeight - imageHeight * scale) / 2 : 0};
  }
  return result;
}

void ApplyScaleFit(std::string_view scaleMode, double imageWidth, double imageHeight, double screenWidth,
                   double screenHeight, platform::DisplayObject* target) {
  if (!target) return;
  // No starting values are passed, so a mode that says nothing puts the target back to scale 1 at
  // 0, 0.
  const auto fit = GetScaleFit(scaleMode, imageWidth, imageHeight, screenWidth, screenHeight);
  target->scaleX = fit.scaleX;
  target->scaleY = fit.scaleY;
  target->x = fit.posX;
  target->y = fit.posY;
}

}  // namespace qd_EtcHelper
