#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The states of a character. Each has animations, numbered by a sub type: ATTACK_000 is the normal attack, ATTACK_010
// the critical one. Such a pair is an action key, the state in its upper 16 bits. Files hold the numbers or the names.
struct kv_FsmType {
  enum : std::uint32_t {
    NIL,
    DUMMY,
    TEST_RESOURCE,
    IDLE,
    MOVE,
    ATTACK,
    SKILL_CASTING,
    SKILL_LAUNCH,
    PHYSICAL_LAUNCH,
    PHYSICAL_STATEEFEFCT,
    ABNORMAL,
    DAMAGE,
    DIE,
    COLLECT,
    SOCIAL,
    WORKING,
    PORTRAIT,
    BUILDING,
    IDLE_IN_BATTLE,
    MOVE_IN_BATTLE,
    APPEAR,
    DISAPPEAR,
    SNAPSHOT,
    FISHING_IDLE,
    FISHING_CASTING,
    FISHING_REELING,
    FISHING_ABNORMAL,
    RUN_AWAY,
    MOVE_TO_ATTACK,
    MOVE_PATH,
    RESURRECTION,
    MAX,
    BEGIN_LINK_ANIMATION = IDLE,
    END_LINK_ANIMATION = FISHING_ABNORMAL,
  };
  static constexpr std::uint32_t UNKNOWN = 0xFFFFFFFF;

  static std::string toString(std::uint32_t state);    // its number for a state that has no animations of its own
  static std::uint32_t toUint(std::string_view name);  // UNKNOWN for any other text

  static constexpr std::uint32_t MakeAnimationType(std::uint32_t state, std::uint32_t sub) {
    return state << 16 | (sub & 0xFFFF);
  }
  static constexpr std::uint32_t GetFsmType(std::uint32_t actionKey) { return actionKey >> 16; }
  static constexpr std::uint32_t GetSubType(std::uint32_t actionKey) { return actionKey & 0xFFFF; }

  static std::string AnimationTypeToString(std::uint32_t actionKey);  // "ATTACK_010"
  static std::uint32_t AnimationStringToType(std::string_view text);  // "ATTACK" too; UNKNOWN without such a state
};
