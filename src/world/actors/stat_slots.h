#pragma once

#include "world/entities/stats.h"

// What stands where in an actor's kv_Parameter, on the client and in the virtual server. No file or message holds these
// numbers. Rates are in 1/10000, distances in map units, times in milliseconds.

struct kv_EStatsBasic {
  enum : int {
    NIL = -1,
    HP,  // as it is shown: see HP_SERVER
    MAXHP,
    HPGEN,
    HIT_RATE,
    EVADE_RATE,
    CRITICAL_RATE,
    CRITICAL_VALUE,  // a rate in the virtual server, the factor itself on the client
    ATTACK,
    DEFENCE,
    LEVEL,
    TOTAL_EXP,
    NORMAL_MOVE_SPEED,
    COMBAT_MOVE_SPEED,
    SIZE_TYPE,
    COLLISION_RADIUS,  // unused: the entity has its own
    WEAPON_TYPE,
    BASIC_ELEMENTAL,
    WEAPON_ELEMENTAL,
    DRAGON_ELEMENTAL,
    NORMAL_ATTACK_RANGE_MIN,
    NORMAL_ATTACK_RANGE_MAX,
    NORMAL_ATTACK_RUNTIME,
    CRITICAL_ATTACK_RUNTIME,
    BASIC_ATTACK_TYPE,
    WEAPON_ATTACK_TYPE,
    BASIC_DEFENCE_TYPE,
    WEAPON_DEFENCE_TYPE,
    CLASS_TYPE,  // a ClassCID
    TARGET_ROLETYPE,
    CLASS_LEVEL,
    CLASS_TOTAL_EXP,
    RACE,
    GENDER,
    UNATTACKABLE_ANGLE,
    F_GRADE_CONSTANT,
    CORPSE_TIME,
    EVENT_MOB_VALUE,  // unused

    // Modifiers, four to a value. Stage A adds value × rate + constant, then stage B does so to the result; DMGREDUCE
    // and DEFIGNORE subtract.
    // clang-format off
    ATK_A_CONSTANT, ATK_A_RATE, ATK_B_CONSTANT, ATK_B_RATE,
    DEF_A_CONSTANT, DEF_A_RATE, DEF_B_CONSTANT, DEF_B_RATE,
    MAXHP_A_CONSTANT, MAXHP_A_RATE, MAXHP_B_CONSTANT, MAXHP_B_RATE,
    CRITICALRATE_A_CONSTANT, CRITICALRATE_A_RATE, CRITICALRATE_B_CONSTANT, CRITICALRATE_B_RATE,
    CRITICALVALUE_A_CONSTANT, CRITICALVALUE_A_RATE, CRITICALVALUE_B_CONSTANT, CRITICALVALUE_B_RATE,
    MOVESPD_A_CONSTANT, MOVESPD_A_RATE, MOVESPD_B_CONSTANT, MOVESPD_B_RATE,
    ATTACK_RUNTIME_A_CONSTANT, ATTACK_RUNTIME_A_RATE, ATTACK_RUNTIME_B_CONSTANT, ATTACK_RUNTIME_B_RATE,
    SKILL_COOLTIME_A_CONSTANT, SKILL_COOLTIME_A_RATE, SKILL_COOLTIME_B_CONSTANT, SKILL_COOLTIME_B_RATE,
    REWARDGOLD_A_CONSTANT, REWARDGOLD_A_RATE, REWARDGOLD_B_CONSTANT, REWARDGOLD_B_RATE,
    REWARDEXP_A_CONSTANT, REWARDEXP_A_RATE, REWARDEXP_B_CONSTANT, REWARDEXP_B_RATE,
    EVADE_A_CONSTANT, EVADE_A_RATE, EVADE_B_CONSTANT, EVADE_B_RATE,
    LPDROP_A_CONSTANT, LPDROP_A_RATE, LPDROP_B_CONSTANT, LPDROP_B_RATE,
    DMGREDUCE_A_CONSTANT, DMGREDUCE_A_RATE, DMGREDUCE_B_CONSTANT, DMGREDUCE_B_RATE,
    DMGREFLECT_A_CONSTANT, DMGREFLECT_A_RATE, DMGREFLECT_B_CONSTANT, DMGREFLECT_B_RATE,
    DMGDRAIN_A_CONSTANT, DMGDRAIN_A_RATE, DMGDRAIN_B_CONSTANT, DMGDRAIN_B_RATE,
    FEVERTIME_A_CONSTANT, FEVERTIME_A_RATE, FEVERTIME_B_CONSTANT, FEVERTIME_B_RATE,
    DEFIGNORE_A_CONSTANT, DEFIGNORE_A_RATE, DEFIGNORE_B_CONSTANT, DEFIGNORE_B_RATE,
    // clang-format on

    INVINCIBLE_A,  // counts its sources; an actor is invincible while this or the next is above 0
    INVINCIBLE_B,
    HP_SERVER,  // the last that the server announced
    HP_DONE,    // with the changes whose blows have all landed
    MAX,
  };
};
static_assert(kv_EStatsBasic::ATK_A_CONSTANT == 37 && kv_EStatsBasic::MAX == 109);

// The numbers of the bits in a mask of changed stats.
struct kv_EBitMaskStats {
  enum : int {
    BM_MAXHP,
    BM_HPGEN,
    BM_MAXMP,
    BM_MPGEN,
    BM_HIT_RATE,
    BM_EVADE_RATE,
    BM_CRITICAL_RATE,
    BM_CRITICAL_VALUE,
    BM_ATTACK,
    BM_DEFENCE,
    BM_MOVESPD,
    BM_ATTACKRUNTIME,
    BM_MAX_ENERGY,
    BM_MAX_LIMITPOIINT,
    MAX,
  };
};

// Users, fellows and monsters share no slot of their own, and each has room for all: fellows are filled from the
// records of users.
inline constexpr int kv_ALL_STAT_SLOTS = 136;

struct kv_EStatsUser {  // totems too
  enum : int {
    MAX_COST_LIMIT = kv_EStatsBasic::MAX,
    COST_LIMIT,
    MAX_ENERGY,
    ENERGY,
    MAX_LIMIT_POINT,
    LIMIT_POINT,
    VS_RANK,
    BREM,  // the game's money
    CASH,  // the premium currency
    DRAGON_LEVEL,
    DRAGON_EXP,
    DRAGON_TIER,
    HAIR_STYLE,  // an ItemAppearanceCID, as are the next two
    FACE_STYLE,
    VOICE_STYLE,
    END,
    MAX = kv_ALL_STAT_SLOTS,
  };
};

struct kv_EStatsFellow {
  enum : int {
    COST = kv_EStatsUser::END,
    VALUE_CLASS,
    BASIC_RACE,
    BASIC_CLASS,
    RARITY,
    RARITY_VALUE,
    CARD_EXP,
    CATEGORY,
    REINFORCE_BONUS_ATK,
    REINFORCE_BONUS_DEF,
    REINFORCE_BONUS_HP,
    END,
    MAX = kv_ALL_STAT_SLOTS,
  };
};

struct kv_EStatsMonster {
  enum : int { GRADE = kv_EStatsFellow::END, MAX };
};
static_assert(kv_EStatsMonster::MAX == kv_ALL_STAT_SLOTS);
