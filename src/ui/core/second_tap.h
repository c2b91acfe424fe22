#pragma once

class kv_CoreControl;

// Whoever brings other buttons under the finger calls this: the second of a double tap was not meant for them. Layers
// and lists see to it themselves; this is for a window that changes within.
void kv_PassSecondTap(kv_CoreControl& window);
