#pragma once

// The bubbles over the entities of a place. So far there is none.
class kv_SpeechBubbleMgr {
 public:
  static kv_SpeechBubbleMgr& INST() {
    static kv_SpeechBubbleMgr instance;
    return instance;
  }
  void CreateSpeechBubbleUITypePool() {}  // once; later calls change nothing
  void Update(double /*elapsed*/) {}
};
