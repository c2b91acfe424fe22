#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/ref.h"

// What a press near a finger could act on, the topmost first. Nothing there is the world.
struct kv_Sight {
  struct Thing {
    kv_Rectangle box;  // on the design screen
    std::string look;
    kv_Weak<kv_IBase> of;  // the control or the scene; in a list the row's item
    std::string ofLook;    // by which the player knows an item that was made anew; else empty
    bool countsEachTap = false;
    bool operator==(const Thing& other) const;
  };
  bool reaches(const kv_Rectangle& box) const;
  const Thing* at(kv_Point point) const;

  kv_Point finger;
  std::vector<Thing> things;
};

// The second tap of a double tap acts on what stood there, and looked so, when the first one came down; on nothing
// else. On the same thing it only goes on, as with a counter: deeds of the first, such as requests, ticks and windows
// that come and go, are neither done again nor undone. In the world, where things move, it is for whom the first was.
// The mouse asks it, and a tap that was not meant is none; so no screen has a rule for double taps of its own.
class kv_SecondTap {
 public:
  static constexpr int MOST_MS = 300, HOLD_MS = 500, FINGER_WIDTH = 86;

  // Of a tap. What happens by itself meanwhile is none, but where it takes all taps: that shows something else now.
  static void noteDeed(bool takesAllTaps = false) { s_deeds += s_isActing || takesAllTaps; }
  static void setActing(bool isActing) { s_isActing = isActing; }  // in a frame that has one, to its end
  static void notePick() { ++s_picks; }                            // of somebody or something in the world
  // For each press. What came while a slow frame was made was aimed at what the player had seen before that.
  bool isMeant(kv_Sight sight, std::int64_t pressedAt, std::int64_t seenAt);
  void forget() { m_taps.clear(); }

 private:
  struct Tap {
    kv_Sight sight;
    std::int64_t at;
    int deeds, picks;  // before it
  };
  static inline int s_deeds = 0, s_picks = 0;
  static inline bool s_isActing = false;
  std::vector<Tap> m_taps;
};
