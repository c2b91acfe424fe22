/*
 * Numbers the words that tables use for the world, with None as 0 in each list. A member that
 * nothing has set is therefore None, while a word that its list lacks reads as -1, so a test for
 * None alone does not catch it. Binary tables and messages carry the bare numbers: a new word goes
 * last, since one in the middle would shift those behind it.
 */
#pragma once

#include "data/enums/enumeration.h"

// Words for the world: zones and missions, stories and quests, buildings and props, fishing.

KV_ENUM(ZoneType, None, Mission, HomeTown, MMOCity, Fishing);
KV_ENUM(PortalType, None, ToSector, ToMetropolis, ToHomeTown);
// TimerWin is 3 here and in MissionClearType, but TargetKill is 2 here and 4 there, so a number
// from one list must not be read with the other.
KV_ENUM(SectorClearType, None, AllKill, TargetKill, TimerWin, ZoneCount, SectorCount);
KV_ENUM(SectorPortalOpenConditionType, None, Always, Clear);
KV_ENUM(MissionType, None, Progress, Count, BossBattle, Defence, Escort, Rescure, AOS, Survival);
KV_ENUM(MissionPlayType, None, Single, Multi);
KV_ENUM(MissionProgressType, None, Story, Collect, Growth, Challenge, Event, Legend);
KV_ENUM(MissionRepeatableType, None, Repeat, Once, RepeatOneDay, Schedule);
KV_ENUM(MissionConditionType, None, BaseLv, QuestProperty, MissionClearLog, DayOfWeek, TargetDay, NPCInteraction);
KV_ENUM(MissionClearType, None, AllSectorClear, TargetSectorClear, TimerWin, TargetKill, ZoneCounter);
KV_ENUM(MissionFailType, None, TimeLose, TargetDead, FailureCount);
KV_ENUM(MissionInClearTextType, None, Achieve, Num_Achieve, Protect, Num_Protect, Minimum_Protect, Survive, Special);
KV_ENUM(MissionStateType, None, Create, Start, Success, Fail);
KV_ENUM(MissionNotifyType, None, Begin, End, SectorClear, PC_Dead, All_Kill, TargetKill, TimeOver, StageObject,
        QuestComplete, MissionClearLog, FailureCount, SectorCount, TargetDead, MissionTimerStart, PortalActivated,
        PortalDeactivate, SectorActivated);
KV_ENUM(MissionEndReasonType, None, Complete, Annihilation, PCGiveUp, AbnormallyTerminated);
// Coupon is 2 and Fellow 3 here, while RewardCategoryType has them the other way round. Both types
// turn into int, so a comparison between them compiles and takes a coupon for a fellow.
KV_ENUM(MissionRewardCategoryType, None, Item, Coupon, Fellow);
KV_ENUM(RewardCategoryType, None, Item, Fellow, Coupon);
KV_ENUM(RewardSlotType, None, FixedSlot01, FixedSlot02, FixedSlot03, FixedSlot04, TimeAttackSlot, SpecialSlot,
        CompleteSlot);
KV_ENUM(GameEventType, None, SINGLE_MISSION, MULTI_MISSION, ACHIEVEMENT, NPC);
KV_ENUM(StorySceneOpenPlaceType, None, Hometown_Start, Worldmap_Start, Metropolis_Start, Mission_Start,
        Mission_Complete, UI_Start, Sector_Start);
KV_ENUM(StorySceneOpenType, None, Open_Mission_CID, Clear_Mission_CID, Quest_CID, Repeat_No_Quest_CID, Level,
        Achievement_CID, Hometown_NPC_CID);
KV_ENUM(QuestType, None, Story, Hometown, Daily, Event, Shadow);
KV_ENUM(QuestActionType, None, Dialogue, Story, Monster_Hunt, Get_Item, Building_Prop, Mission_Clear);
KV_ENUM(QuestRewardType, None, Item, Brem, Exp, AddNPC, LeaveNPC, Building_Exp, Building_Upgrade, Hometown_LevelUp);
KV_ENUM(QuestStatusType, None, Add, Open, Ongoing, Complete);
// Hometown is 2, like HomeTown in ZoneType, but Mission is 3 here and 1 there.
KV_ENUM(QuestAutoMoveType, None, Worldmap, Hometown, Mission, Metropolis);
KV_ENUM(InteractionMarkType, None, Reward, Favorite, Progress, Talk);
KV_ENUM(InteractionCloseType, None, MissionClear, AchievementClear);
KV_ENUM(InteractionNextActionType, None, Quest, Reward_Item, Reward_FavorabilityBonus);
KV_ENUM(BuildPositionType, None, Hometown, Metropolis);
KV_ENUM(PropType, None, Building, Adornment, Freight, Warp_Zone, Decoration, Gather_Prop, Harvest_Prop, Instant_Item,
        Reward_Box);
KV_ENUM(FishGradeType, None, Nomal, Boss);
KV_ENUM(FishingPlaceType, None, River, Lake, Sea);
// The same words under the same numbers as MissionConditionType; a change to one list alone would
// end that.
KV_ENUM(FishingConditionType, None, BaseLv, QuestProperty, MissionClearLog, DayOfWeek, TargetDay, NPCInteraction);
