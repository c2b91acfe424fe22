#pragma once

#include "base/maths/geometry.h"

class kv_CoreControl;

// Whoever brings other buttons under the finger calls this: a tap that comes right after, where the last one was, was
// not meant for them. Layers and lists see to it themselves; this is for a window that changes within.
void kv_PassSecondTap();
bool kv_isPassed(kv_Point press);  // the UI manager asks it of each

// When the window changes by itself, as by an answer, no tap that is on its way was meant for it, wherever it comes.
void kv_PassTaps(kv_CoreControl& window);
