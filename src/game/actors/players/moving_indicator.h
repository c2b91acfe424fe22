#pragma once

#include "base/maths/geometry.h"

// The marker on the point that the player was told to walk to. It shows whether the ground is free there, and goes by
// itself when the player arrives.
namespace MovingIndicatorHelper {

bool Play(const kv_Vector3D& position, bool force);  // `force`: an order to the party. False without a running scene
void Stop();
bool IsPlay();
void reset();  // with the client

void preload();  // after a scene's load: a marker whose effects are still on their way does not show

}  // namespace MovingIndicatorHelper
