#pragma once

// Why an attack or a skill cannot begin. Answers and notices carry these numbers; 0 is no refusal.
struct kv_BattleRefusal {
  enum : int {
    NONE = 0,

    ATTACK_INVALID_TARGET = -30598,  // or the attacker is dead
    ATTACK_OUT_OF_RANGE = -30595,

    NO_CASTER = -30198,
    INVALID_TARGET = -30197,
    UNKNOWN_SKILL = -30196,
    OUT_OF_RANGE = -30195,
    ALREADY_CASTING = -30192,
    CASTER_DEAD = -30191,
    SKILL_NOT_READY = -30185,
    MOVE_TOO_FAR = -30183,
    IN_COMBAT = -30177,
  };
};
