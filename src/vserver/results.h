#pragma once

#include "protocol/status_reason.h"

// What the server's commands answer beside 0 and the codes of the skill rules. They travel to the client.
struct vs_Result {
  enum : int {
    NOT_ALIVE = -30796,
    CANNOT_MOVE = -30395,
    NOT_WALKABLE = -30397,
    NO_PATH = int(0x80000002),  // the client hears NOT_WALKABLE
    NO_ATTACK_TARGET = -30598,
    OUT_OF_ATTACK_RANGE = -30595,

    DRAGON_NO_FORM = -26195,
    DRAGON_ALREADY = -26196,
    DRAGON_CASTING_SKILL = -26197,
    DRAGON_NOT_ALIVE = -26198,
    DRAGON_TOO_FEW_POINTS = -26199,

    BAD_PORTAL = -29600,
    NOT_DROPPED = -1,  // more was picked up than lay there
  };
};

using vs_Reason = StatusReason;
