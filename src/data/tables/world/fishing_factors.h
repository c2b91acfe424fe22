/*
 * Holds the numbers that tune fishing, and a single shared table that loads them and derives a
 * player's stats and the mark of a catch. The factors are plain public members, so other code
 * reads them directly from INSTANCE(). They are 0 until Load or DeserializeBinarys fills them, and
 * the derived results follow whatever they hold at the time of the call.
 */
#pragma once

#include <string>
#include <string_view>

// What fishing is tuned with, a line each in the file and in its order.
struct kv_FishingFactors {
  // Values are matched to members by position alone, in CSV and in bytes. A member added, removed
  // or moved here shifts all those after it unless the data changes too.
  double BASESTAT_CASTING = 0;
  double BASESTAT_POWER = 0;
  double BASESTAT_LINESTRENGTH = 0;
  // Multiplied by the LEVELUP factor of the same stat, so a 0 in either stops that stat from
  // growing.
  double LEVELCONSTANT_CASTING = 0;
  double LEVELCONSTANT_POWER = 0;
  double LEVELCONSTANT_LINESTRENGTH = 0;
  double LEVELUP_CASTING = 0;
  double LEVELUP_POWER = 0;
  double LEVELUP_LINESTRENGTH = 0;
  double SIZECONSTANT_FISHSIZE = 0;
  double SIZECONSTANT_FISHHP = 0;
  double SIZECONSTANT_FISHPOWER = 0;
  double CASTING_DISTANCE_PIXEL_PER_METER = 0;
  double CASTING_DISTANCE_MINIMUM_DISTANCE = 0;
  double CASTINGGAUGE_MINSIZE = 0;
  double CASTINGGAUGE_MAXSIZE = 0;
  double CASTINGGAUGE_GOOD_TO_PERFECT = 0;
  double CASTINGGAUGE_DURATION = 0;
  double HOOKRATE_BASE = 0;
  double HOOKRATE_FISHPOWER_CONSTANT = 0;
  double HOOKRATE_LUREGRADE_CONSTANT = 0;
  double HOOKRATE_CASTING_CONSTANT = 0;
  double HOOKRATE_CASTING_GREAT = 0;
  double HOOKRATE_CASTING_GOOD = 0;
  double HOOKRATE_CASTING_MISS = 0;
  double HOOK_FAKE_MAX = 0;
  double HOOK_TRY_MAX = 0;
  double CASTING_ACCURACY_MIN_PERFECT = 0;
  double CASTING_ACCURACY_MAX_PERFECT = 0;
  double CASTING_ACCURACY_MIN_GOOD = 0;
  double CASTING_ACCURACY_MAX_GOOD = 0;
  double CASTING_ACCURACY_MIN_MISS = 0;
  double CASTING_ACCURACY_MAX_MISS = 0;
  double FIGHT_USERPOWER_DURATION = 0;
  double FIGHT_FISHPOWER_DURATION = 0;
  double FIGHT_REEL_USERPOWER_RATIO = 0;
  double FIGHT_REEL_FISHPOWER_RATIO = 0;
  double FIGHT_REEL_TENSION_RATIO = 0;
  double FIGHT_UNREEL_TENSION_RATIO = 0;
  double FIGHT_DAMAGE_USERPOWER_RATIO = 0;
  double FIGHT_DAMAGE_UPDATE_INTERVAL = 0;
  double FIGHT_DIVE_USERPOWER_RATIO = 0;
  double FIGHT_BERSERK_FISHPOWER_RATIO = 0;
  double HOOK_DURATION_MIN = 0;
  double HOOK_DURATION_MAX = 0;
  double FIGHT_EVENT_CHECK_INTERVAL_MIN = 0;
  double FIGHT_EVENT_CHECK_INTERVAL_MAX = 0;
  double FIGHT_EVENT_OPENWEIGHT_BERSERK_FISHHP_RATIO = 0;
  double FIGHT_EVENT_OPENWEIGHT_DIVE_FISHHP_RATIO = 0;
  double FIGHT_DIVE_HOOK_DURATION_MIN = 0;
  double FIGHT_DIVE_HOOK_DURATION_MAX = 0;
  double FIGHT_EVENT_OPENWEIGHT_BERSERK = 0;
  double FIGHT_EVENT_OPENWEIGHT_DIVE = 0;
  double FIGHT_BERSERK_DURATION_MIN = 0;
  double FIGHT_BERSERK_DURATION_MAX = 0;
  double FIGHT_EVENT_OPENWEIGHT_TOTAL = 0;
  double FIGHT_TENSIONFRICTION_FRICTION_MIN = 0;
  double FIGHT_TENSIONFRICTION_FRICTION_MAX = 0;
  double FIGHT_TENSIONFRICTION_GAUGERATIO_MIN = 0;
  double FIGHT_TENSIONFRICTION_GAUGERATIO_MAX = 0;
  // A share of the size range, from its largest end. It must be greater than the special one, or
  // no catch is ever marked Big.
  double RESULT_SIZERATIO_BIG = 0;
  double RESULT_SIZERATIO_SPECIAL = 0;
};

class FishingFactorTable : public kv_FishingFactors {
 public:
  static FishingFactorTable& INSTANCE();
  bool Load(std::string_view path);  // false without a file, or with one that is too short

  // Expects the layout that SerializeBinarys writes: 32-bit floats without names or a count.
  // Values that are not finite become 0.
  bool DeserializeBinarys(std::string_view bytes);  // changes nothing if it is too short
  std::string SerializeBinarys() const;

  struct Stats {
    double casting, power, lineStrength;
  };
  // Level 0 gives the bare BASESTAT values. The level is not limited here, and the results are not
  // rounded.
  Stats baseStats(int level) const;

  // The mark of a catch, for a kind of fish between these two sizes.
  enum class Size { Usual, Big, Special };
  // Special is tried before Big, and a size equal to a threshold already earns the mark. If both
  // bounds are 50, both thresholds are 50 too, and a catch of 50 is Special.
  Size grade(double size, double smallest, double largest) const;
};
