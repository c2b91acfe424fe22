#pragma once

#include "base/maths/geometry.h"

// Whoever brings other buttons under the finger calls this: a tap that comes right after, where the last one was, was
// not meant for them. Layers and lists see to it themselves; this is for a window that changes within.
void kv_PassSecondTap();
bool kv_isPassed(kv_Point press);  // the UI manager asks it of each
