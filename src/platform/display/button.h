#pragma once

#include "platform/display/display.h"

namespace platform {

// A plain button of the display list: one of three pictures, by what the pointer does. Listen to its CLICK.
class Button final : public DisplayObject {
 public:
  kv_Ref<Bitmap> upState, overState, downState;
  kv_Ref<Bitmap> hitTestState;  // only its size counts; without one the button takes no pointer

 private:
  DisplayObject* targetAt(double px, double py) override;
  void show(DisplayPainter& painter, const Transform2D& place) override;
};

}  // namespace platform
