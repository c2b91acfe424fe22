#include "platform/display/button.h"

#include "platform/display/display_painter.h"

namespace platform {

DisplayObject* Button::targetAt(double px, double py) { return covers(hitTestState, px, py) ? this : nullptr; }

void Button::show(DisplayPainter& painter, const Transform2D& place) {
  const Stage& root = *stage();
  painter.draw(place, !root.isPointedAt(*this) ? upState : root.isPressed(*this) ? downState : overState);
}

}  // namespace platform
