#pragma once

#include <array>
#include <bit>
#include <cstdint>

namespace qd_CharStatsHelper {

// Nothing is rounded. A critical value is a factor (1.5), a critical rate is in percent.
enum StatKey : int {
  // With all that is added to the base.
  E_STAT_TYPE_ATK_TOTAL,
  E_STAT_TYPE_HP_TOTAL,
  E_STAT_TYPE_DEF_TOTAL,
  E_STAT_TYPE_CRITICAL_TOTAL,
  E_STAT_TYPE_CRITICAL_RATE_TOTAL,

  // The base.
  E_STAT_TYPE_ATK,
  E_STAT_TYPE_DEF,
  E_STAT_TYPE_HP,
  E_STAT_TYPE_RANGE,  // never filled
  E_STAT_TYPE_CRITICAL,
  E_STAT_TYPE_CRITICAL_RATE,
  E_STAT_TYPE_HIT_RATE,  // never filled

  // From passive skills.
  E_STAT_TYPE_PASSIVE_ATK,
  E_STAT_TYPE_PASSIVE_DEF,
  E_STAT_TYPE_PASSIVE_HP,
  E_STAT_TYPE_PASSIVE_CRITICAL,
  E_STAT_TYPE_PASSIVE_CRITICAL_RATE,

  // From equipment.
  E_STAT_TYPE_ITEM_ATK,
  E_STAT_TYPE_ITEM_DEF,
  E_STAT_TYPE_ITEM_HP,
  E_STAT_TYPE_ITEM_CRITICAL,
  E_STAT_TYPE_ITEM_CRITICAL_RATE,

  // What a fellow's reinforcement has added to its base.
  E_STAT_TYPE_ATK_REINFORCE,
  E_STAT_TYPE_HP_REINFORCE,
  E_STAT_TYPE_DEF_REINFORCE,

  // The dragon form has these in place of the totals and the base.
  E_STAT_TYPE_DRAGON_ATK_TOTAL,
  E_STAT_TYPE_DRAGON_DEF_TOTAL,
  E_STAT_TYPE_DRAGON_HP_TOTAL,
  E_STAT_TYPE_DRAGON_CRITICAL_TOTAL,
  E_STAT_TYPE_DRAGON_CRITICAL_RATE_TOTAL,
  E_STAT_TYPE_DRAGON_ATK,
  E_STAT_TYPE_DRAGON_DEF,
  E_STAT_TYPE_DRAGON_HP,
  E_STAT_TYPE_DRAGON_CRITICAL,
  E_STAT_TYPE_DRAGON_CRITICAL_RATE,

  // Whole numbers: the experience gathered within the level, and all that the level takes.
  E_STAT_TYPE_EXP,
  E_STAT_TYPE_EXP_MAX,
  E_STAT_TYPE_CLASS_EXP,
  E_STAT_TYPE_CLASS_EXP_MAX,
  E_STAT_TYPE_LEVEL,
  E_STAT_TYPE_CLASS_LEVEL,

  // From the account's buffs.
  E_STAT_TYPE_BUFF_ATK,
  E_STAT_TYPE_BUFF_DEF,
  E_STAT_TYPE_BUFF_HP,

  // Fishing: totals, base and rod.
  E_STAT_TYPE_FISHING_CASTING_TOTAL,
  E_STAT_TYPE_FISHING_POWER_TOTAL,
  E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL,
  E_STAT_TYPE_FISHING_CASTING,
  E_STAT_TYPE_FISHING_POWER,
  E_STAT_TYPE_FISHING_LINESTRENGTH,
  E_STAT_TYPE_ITEM_FISHING_CASTING,
  E_STAT_TYPE_ITEM_FISHING_POWER,
  E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH,

  STAT_KEYS
};

// Tables hold rates and critical values in 1/10000. Multiply by these and never divide: the last digit would differ,
// and with it what screens and server floor to.
inline constexpr double TO_FACTOR = 0.0001, TO_PERCENT = 0.01;

}  // namespace qd_CharStatsHelper

// Some of a character's stats, a plain value. That a key is absent tells something: a fellow has no item keys.
class kv_StatDictionary {
 public:
  using Key = qd_CharStatsHelper::StatKey;

  bool has(Key key) const { return m_present >> key & 1; }
  double operator[](Key key) const { return m_values[key]; }  // 0 for an absent one
  int size() const { return std::popcount(m_present); }

  void set(Key key, double value) {
    m_values[key] = value;
    m_present |= std::uint64_t(1) << key;
  }
  void add(Key key, double value) { set(key, m_values[key] + value); }
  void add(const kv_StatDictionary& other) {  // key by key
    for (std::uint64_t left = other.m_present; left != 0; left &= left - 1) {
      const Key key = Key(std::countr_zero(left));
      add(key, other[key]);
    }
  }

 private:
  std::array<double, qd_CharStatsHelper::STAT_KEYS> m_values{};
  std::uint64_t m_present = 0;
};
static_assert(qd_CharStatsHelper::STAT_KEYS == 53);
