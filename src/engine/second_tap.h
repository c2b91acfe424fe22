#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/ref.h"

// What a press could act on around a finger, the topmost first. Nothing there is the world.
class kv_Sight {
 public:
  struct Thing {
    kv_Rectangle box;  // on the design screen
    std::string look;
    kv_Weak<kv_IBase> of;  // the control or the scene; in a list the row's item
    std::string ofLook;    // by which the player knows an item that was made anew; else empty
    bool operator==(const Thing& other) const;
  };
  static constexpr kv_Rectangle EVERYWHERE{-1e6, -1e6, 2e6, 2e6};

  explicit kv_Sight(kv_Point finger) : finger(finger) {}
  bool reaches(const kv_Rectangle& box) const;
  void add(Thing thing) { m_things.push_back(std::move(thing)); }
  const Thing* at(kv_Point point) const;  // null: the world

  kv_Point finger;

 private:
  std::vector<Thing> m_things;
};

// The second tap of a double tap acts on what stood there, and looked so, when the first one came down; on nothing else.
// On the same thing it only goes on, as with a counter or a page: what the first has done is not done again. That is
// whatever tells noteDeed() of itself: requests, and windows and their parts that come and go.
// So no screen needs a rule for double taps of its own. The mouse asks it, and a tap that was not meant is none.
class kv_SecondTap {
 public:
  static constexpr int MOST_MS = 300, FINGER_WIDTH = 86;

  static void noteDeed() { ++s_deeds; }
  // For each press. What came while a slow frame was made was aimed at what the player had seen before that.
  bool isMeant(kv_Sight sight, std::int64_t pressedAt, std::int64_t seenAt);
  void forget() { m_taps.clear(); }

 private:
  struct Tap {
    kv_Sight sight;
    std::int64_t at;
    int deeds;  // before it
  };
  static bool isMeant(const kv_Sight& sight, const Tap& first);

  static inline int s_deeds = 0;
  std::vector<Tap> m_taps;
};
