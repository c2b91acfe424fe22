#pragma once

class kv_CoreControl;

// Whoever brings other buttons under the finger calls this: the second of a double tap was not meant for them. Layers
// and lists see to it themselves; this is for a window that changes within.
void kv_PassSecondTap();

// When the window changes by itself, as by an answer, no tap that is on its way was meant for it, wherever it comes.
void kv_PassTaps(kv_CoreControl& window);
