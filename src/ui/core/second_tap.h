#pragma once

class kv_CoreControl;
class kv_Mouse;

// Whoever brings other buttons under the finger calls this: the second of a double tap was not meant for them. Layers
// and lists see to it themselves; this is for a window that changes within.
void kv_PassSecondTap();

// When the window changes by itself, as by an answer, no tap that is on its way was meant for it, wherever it comes.
void kv_PassTaps(kv_CoreControl& window);

// For a layer of the engine that takes taps itself, beside those of the interface. The first of a double tap may have
// gone to whatever stood before it.
class kv_OwnTaps {
 public:
  bool isMeantElsewhere(const kv_Mouse& mouse);  // to be asked at each event: it holds from the press to its release
  void begin() { m_lastPress = 0; }              // the layer shows something else from now on

 private:
  int m_lastPress = 0, m_passed = 0;
};
