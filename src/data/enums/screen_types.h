#pragma once

#include "data/enums/enumeration.h"

// Words for the screens' layers, icons and menus, and for what players do together there.

// On the display BOTTOM lies below NORMAL, and TOP above it.
KV_ENUM(UILayerGroup, None, NORMAL, TOP, BOTTOM);

// The scenes for which effects are kept.
KV_ENUM(UIInstanceScope, None, GLOBAL, HOMETOWN, METROPOLIS, MISSION);

// Controls look a category up in capitals, rows as it is written. TOOL_PROP has no pictures.
KV_ENUM(IconType, None, ITEM_WEAPON, ITEM_ACCESSORY, ITEM_COS_HAIR, ITEM_COS_FACE, ITEM_COS_TOP, ITEM_COS_PANTS,
        ITEM_COS_BACK, ITEM_COS_NECKLACE, ITEM_COS_HELM, ITEM_COS_MASK, ITEM_MATERIAL, ITEM_ETC, FELLOW, SKILL,
        BUILDING, DECO, ELEMENTAL, ETC_64, ETC_32, WEAPON_TYPE_PC, WEAPON_TYPE_FELLOW, QUEST_NPC, TOOL_PROP,
        MISSIONPROGRESSTYPE, MISSIONTYPE, MISSIONDIFFICULTTYPE, ITEM_EFFECT_64, RACE_TYPE, STATEEFFECT,
        ELEMENTAL_DRAGON, CLASS, ITEM_BOOSTER, ELEMENTAL_BG, FISHING, FISH, SYNERGY_CONDITION);

KV_ENUM(NaviNodeType, None, SideContainer, BottomContainer, PopupContainer, Button);
KV_ENUM(NaviButtonLockType, None, Player_Level, HomeTown_Level, Clear_Mission, Unlocked_Building);
KV_ENUM(InformationLayoutType, None, Layout01, Layout02, Layout03, Layout04, Layout05, Layout06, Layout07, Layout08);
KV_ENUM(InformationActivateType, None, Once, Keep_On, Off);
KV_ENUM(InformationGroupOpenType, None, Mission_CID, Quest_CID, QuestClear_CID, Level, Hometown_Rank,
        InformationGroup_CID, Item_CID, Achievement_CID, AchievementClear_CID, Trigger, Cash, Brem, FriendPoint,
        Mission_Clear);
KV_ENUM(InformationGroupOpenPlaceType, None, Hometown_Start, MestroPolis_Start, Mission_Start, Fishing_Start);
KV_ENUM(SoundCategoryType, None, UI, Ambient, Battle, Event, Voice, BGM);
KV_ENUM(ErrorMessageOutputType, None, ErrorPopup, SystemMessage);
KV_ENUM(GameBannerType, None, SINGLE_MISSION, MULTI_MISSION, GACHA);
KV_ENUM(AchievementServiceType, None, QAV, PYX, GooglePlay);
KV_ENUM(InstantChattingType, All, Usual, Mission);
KV_ENUM(FriendStatusType, None, Request, Receive_Request_New, Receive_Request, Accept_Request_New, Accept_Request,
        Deleted);

// The lower the value, the higher the rank.
KV_ENUM(GuildMemberLevelType, None, Master, Manager, Regular = 9);
