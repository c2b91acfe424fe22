#pragma once

#include "data/enums/enumeration.h"

// Words for characters, their fighting and what is shown of it.

KV_ENUM(EntityType, None, ENTITY, ACTOR, USER, NPC, MONSTER, FELLOW, TOTEM, PROP, ITEM, SPAWN, DESTINATION, PORTAL,
        EFFECT, BUILDINGLEVEL_PROP, DECO_PROP, SOUND);

// The states of actors.
KV_ENUM(StateType, IDLE, MOVE, ATTACK, SKILL, CHASE, DIE, MOVEPATH);

KV_ENUM(AllianceType, None, PC, Blue, Yellow, Green, Red, Black, White, Orange, Purple);
KV_ENUM(AllyRelationType, None, Neutral, Friendly, Hostile);
KV_ENUM(ElementalType, None, Fire, Water, Wind, Earth, Dark, Light, Zero, All);
KV_ENUM(DefenceType, None, Leather, Plate, Stone, Wings, Spirit, Liquid);
KV_ENUM(HittingType, Normal, Critical, Miss);
KV_ENUM(GenderType, None, Male, Female, Both);
KV_ENUM(ClassType, None, Swordman, Chinpira, Witch, Asigal, Fistwarrior, Singer, Lancer, Shooter);
KV_ENUM(PCClassExpType, None, Type1, Type2, Type3, Type4, Type5, Type6, Type7, Type8, Type9, Type10);
KV_ENUM(PCClassActiveQualificationType, None, Mission, Quest);
KV_ENUM(PCClassChangeQualificationType, None, Mission, Quest);
KV_ENUM(MonsterGradeType, Normal, Elite, MidBoss, Boss);
KV_ENUM(MonsterSpawnGradeType, None, Normal, Boss);

// Counts from 1.
KV_ENUM(FellowRarityType, Common = 1, UnCommon, Rare, H_Rare, S_Rare, SS_Rare);

KV_ENUM(FellowSpecificType, None, BaseExpFellow, DragonExpFellow);
KV_ENUM(FellowBonusStatsType, None, HP, ATK, DEF, CriticalRate, CriticalValue);

// What the server's status message carries.
KV_ENUM(UpdateStatusType, HP, MAXHP, MP, Brem, Cash, Energy, LimitPoint, PCBaseExp, PCClassExp, FellowBaseExp,
        MaxItemSlot, MaxFellowSlot, MoveSpeed, AttackRunTime, Attack, Defence, CriticalRate, CriticalDamage,
        FriendPoint, PCFishingExp, FishingLureCid, FellowPoint);

KV_ENUM(SkillButtonType, None, FixButton01, FixButton02, AddButton01, AddButton02);
KV_ENUM(SkillStateCategoryType, None, Passive, Aura, Buff, DeBuff);

// Attack covers normal attacks and skills; Action covers moving too.
KV_ENUM(SkillRestrictionType, None, Move, Skill, NormalAttack, Attack, Action);

KV_ENUM(SkillDisplayEffectType, None, Darkness, Shake);
KV_ENUM(VSkillVeffType, None, CastingBegin, CastingProcessing, Launch, End);
KV_ENUM(VHittingType, None, NormalHit, CriticalHit);
KV_ENUM(VPhysicsTweenType, None, Scale, Rotate);

// Where an effect is drawn, seen from its actor. Users check it before they index with it: "None" is no word here.
KV_ENUM(DepthType, none, bottom, back, front, top);
