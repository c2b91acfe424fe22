#pragma once

#include "data/enums/enumeration.h"

// Words of the game's own tables. The client knows only their numbers, so a game may rename them.

// From 1 on, what a weapon or a body strikes with; 0 strikes with nothing special.
KV_ENUM(AttackType, None, Slash, Cleave, Thrust, Pierce, Chop, Crush, Smash, Punch, Kick, Bite, Claw, Tail, Horn, Wing,
        Charge, Whip, Throw, Arrow, Bolt, Bullet, Shell, Blast, Flame, Frost, Lightning, Stone, Wave, Gust, Beam,
        Shadow, Holy, Curse, Poison, Acid, Breath, Song, Roar, Glare, Drain, Trap, Bomb, Spike, Quake, Meteor, Void);
// A party stands in this order.
KV_ENUM(RaceType, None, Human, Beast, Bird, Fish, Plant, Insect, Machine, Undead, Dragon);
KV_ENUM(PartyPositionType, Front, Middle, Back);
KV_ENUM(TargetRoleType, None, Guard, Fighter, Lancer, Rogue, Archer, Gunner, Mage, Healer, Bard, Summoner, Boss,
        Minion);
// The number is also the picture of the weapon.
KV_ENUM(WeaponType, None, Sword, Greatsword, Staff, Spear, Fist, Harp, Lance, Bow);
KV_ENUM(SizeType, None, Small, Medium, Large, Giant);
KV_ENUM(TargetChangeType, None, Keep, Nearest, Weakest, Strongest);
// How the things fly that something drops.
KV_ENUM(InstanceItemDropType, None, Scatter, Fountain, Burst);
KV_ENUM(StateTransType, None, Change, Wait, Refuse);
KV_ENUM_UNKNOWN(0, VEffectCategoryType, None, Hit, Skill, State, Screen, Map);
KV_ENUM_UNKNOWN(0, VHittingCategory, None, Melee, Range, Magic);

static_assert(AttackType::MAX == 46 && RaceType::MAX == 10 && TargetRoleType::MAX == 13);
