#pragma once

#include "data/enums/enumeration.h"

// Words of the tables for skills, their effects and the states that they leave. The rules compare the numbers, so a
// game may rename the words.

KV_ENUM(SkillCategoryType, None, Active, Passive, Totem = 5);
KV_ENUM(SkillPlaceType, None, Anywhere, Town, Mission);
KV_ENUM(SkillCombatStateType, None, Any, Peace);

// Whom a skill takes in: the shape of its area, whence it is measured, and who counts there.
KV_ENUM(SkillAffectRangeType, None, Single, Entire, Circle, Beam, Cone);
KV_ENUM(SkillAffectCenterType, None, Caster, Target);
KV_ENUM(SkillAffectFilterType, None, Friend, Enemy, All);

// How the caster moves during the skill. A charge is announced at every launch.
KV_ENUM(SkillCasterPhysicsType, None, Dash, Jump, Charge);

// When a skill has more effects than usual.
KV_ENUM(SkillConditionType, None, Chance, HP, Fever, StateEffect, StateEffectGroup, Element, Defence, SkillChain);
KV_ENUM(SkillConditionTargetType, None, Caster, Target);
KV_ENUM(ComparisonType, None, Equal, NotEqual, Less, Greater, AtMost, AtLeast);

KV_ENUM(SkillEffectType, None, Damage, Heal, LimitPoint, Summon, Cleanse, Revive);
KV_ENUM(SkillEffectRealmType, None, Body, Mind);

// What one parameter of an effect or of a state says. A stat has two layers of changes, A and then B, each with a
// number that is added and a rate in 1/10000.
#define KV_STAT(STAT, FIRST) STAT##_A_CONSTANT = FIRST, STAT##_A_RATE, STAT##_B_CONSTANT, STAT##_B_RATE
KV_ENUM(SkillFunctionType, None, RATE, CONSTANT, DEFIGNORE_RATE, DEFIGNORE_CONSTANT, STATE_CATEGORY,  //
        KV_STAT(ATK, 1001), KV_STAT(DEF, 1011), KV_STAT(MAXHP, 1021), KV_STAT(CRITICALRATE, 1031),
        KV_STAT(CRITICALVALUE, 1041), KV_STAT(MOVESPD, 1051), KV_STAT(ATTACK_RUNTIME, 1061),
        KV_STAT(SKILL_COOLTIME, 1071), KV_STAT(REWARDGOLD, 1081), KV_STAT(REWARDEXP, 1091), KV_STAT(EVADE, 1101),
        KV_STAT(LPDROP, 1111), KV_STAT(DMGREDUCE, 1121), KV_STAT(DMGREFLECT, 1131), KV_STAT(DMGDRAIN, 1141),
        KV_STAT(DEFIGNORE, 1151), KV_STAT(FEVERTIME, 1161), INVINCIBLE_A = 1171, INVINCIBLE_B,  //
        MONSTER = 2001, TOTEM = 2011);
#undef KV_STAT

KV_ENUM(StateEffectType, None, Duration, Periodic);
KV_ENUM(StackDurationType, None, Restart, Keep, Add);  // what a second hit does to the time that is left
KV_ENUM(AffectPhysicsType, None, Move);

// The kinds of SkillRestrictionType under the same numbers.
KV_ENUM(ImmuneRestrictionType, None, Move, Skill, NormalAttack, Attack, Action);

KV_ENUM(SkillDisplayEffectTimeType, None, CastingBegin, Launch, Hit, End);
