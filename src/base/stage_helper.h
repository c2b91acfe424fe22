#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/maths/geometry.h"
#include "objects/ref.h"

namespace platform {
class DisplayContainer;
class DisplayObject;
class Stage;
}  // namespace platform

// What concerns the whole application.
namespace qd_Helper {

platform::DisplayContainer* root();  // the program's display; null until the engine root sets it
void setRoot(kv_Ref<platform::DisplayContainer> root);
platform::Stage* stage();

void exit(int errorCode = 0);
bool hasActivatedNetwork();
std::string traceMemory();  // in MiB: "free 512 / total 4096 / private 81.25"

// Memory goes back when its last holder lets go, so there is never anything to collect.
inline void callGC(std::uint32_t /*releasedBytes*/, bool /*bForce*/ = false) {}
inline bool imminentGC() { return false; }

// Whether the object is there and may still be used.
inline bool validateObject(const kv_IBase* object) { return object && object->IsUsable(); }
template <class T>
bool validateObject(const kv_Ref<T>& object) {
  return validateObject(kv_BaseOf(object.get()));
}

}  // namespace qd_Helper

// How a picture is made to fit a screen.
struct kv_ScaleModeReturnType {
  double scaleX = 1, scaleY = 1, posX = 0, posY = 0;
  bool operator==(const kv_ScaleModeReturnType&) const = default;
};

namespace qd_EtcHelper {

platform::Stage* FindStage(platform::DisplayObject* object);
// From the stage to the space of the object's parent, as far as positions go: the ancestors' scales don't count.
void ConvStagePos(const platform::DisplayObject* object, kv_Point& pos);

// The size that the stage can use, into the rectangle's width and height.
void GetScreenViewPort(const platform::Stage& stage, kv_Rectangle& out);

// "exactFit" stretches the picture, "noBorder" covers the screen and centres what hangs over, "showAll" shows the whole
// picture in its centre. What a mode doesn't say stays as in `result`; "noScale" says nothing.
kv_ScaleModeReturnType GetScaleFit(std::string_view scaleMode, double imageWidth, double imageHeight,
                                   double screenWidth, double screenHeight, kv_ScaleModeReturnType result = {});
void ApplyScaleFit(std::string_view scaleMode, double imageWidth, double imageHeight, double screenWidth,
                   double screenHeight, platform::DisplayObject* target);

}  // namespace qd_EtcHelper
