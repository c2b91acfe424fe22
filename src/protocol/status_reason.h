#pragma once

// Why a value of an actor changed, as a status notice says it. The client times what it shows by it.
struct StatusReason {
  enum : int {
    NONE = 0,
    ATTACK = 1,
    DEATH = 2,  // only in the client's own events
    SKILL = 3,
    STATE_EFFECT = 4,
    SET = 6,
    REFILL = 10,
    PICK_UP = 21,
    SKILL_CONDITION = 35,
    STATE_CONDITION = 36,
  };
};
