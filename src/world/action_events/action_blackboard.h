#pragma once

#include <array>
#include <cstdint>
#include <string_view>

// What the server said that an action did. An amount of 0 or more goes under an _ADD kind, a negative one under _SUB.
struct kv_EActionData {
  enum : int {
    NIL = -1,
    DMG_ATTACK,
    DMG_SKILL_NORMAL_ADD,
    DMG_SKILL_NORMAL_SUB,
    DMG_SKILL_CONDITION_ADD,
    DMG_SKILL_CONDITION_SUB,
    DMG_STATE_NORMAL_ADD,
    DMG_STATE_NORMAL_SUB,
    DMG_STATE_CONDITION_ADD,
    DMG_STATE_CONDITION_SUB,
    MAX,
    DMG_SKILL_BEGIN = DMG_SKILL_NORMAL_ADD,
    DMG_SKILL_END = DMG_STATE_NORMAL_ADD,
    DMG_STATE_BEGIN = DMG_STATE_NORMAL_ADD,
    DMG_STATE_END = MAX,
  };

  static constexpr bool IsValid(int kind) { return NIL < kind && kind < MAX; }
  static constexpr bool IsPositive(int kind) { return DMG_ATTACK < kind && kind < MAX && kind % 2 == 0; }  // _SUB heals
  static std::string_view toString(int kind);
};

// Whose board it is. Each actor counts its own action keys, so those who share a factory must say who acts.
struct kv_BoardKey {
  std::uint32_t ownerId, targetId;
  bool operator==(const kv_BoardKey&) const = default;
};

// The amounts of one action for one target, parked until its events read them. A kind that is not valid is ignored.
class kv_ActionBlackboard {
 public:
  static constexpr int EMPTY_VALUE = 0x7FFFFFFF;

  kv_ActionBlackboard() { Clear(); }

  // Either stores the value as it is in an empty slot.
  void AddValue(int kind, int value) { change(kind, value, std::uint32_t(value)); }
  void SubData(int kind, int value) { change(kind, value, -std::uint32_t(value)); }

  int ReadData(int kind) const { return kv_EActionData::IsValid(kind) ? m_values[std::size_t(kind)] : EMPTY_VALUE; }
  bool HasData(int kind) const { return ReadData(kind) != EMPTY_VALUE; }
  void Clear() { m_values.fill(EMPTY_VALUE); }

 private:
  void change(int kind, int first, std::uint32_t step);

  std::array<int, kv_EActionData::MAX> m_values;
};
