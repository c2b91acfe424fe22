#pragma once

// While this stands, lists are filled anew with what the player is reading: they stay where they are, go on if they
// move, and keep the same indices selected; whose items may change places selects the right one itself. Figures go on,
// too (entity_renderer.h), and what is visible already neither fades in nor sounds again. A screen that redraws has
// one, so that a notice of money or energy turns no page back. Filled by a tap, with something else, they begin as that
// wants it.
class kv_KeptPlaces {
 public:
  kv_KeptPlaces() { ++ms_count; }
  ~kv_KeptPlaces() { --ms_count; }
  kv_KeptPlaces(const kv_KeptPlaces&) = delete;

  static bool isOn() { return ms_count > 0; }

 private:
  static inline int ms_count = 0;
};
