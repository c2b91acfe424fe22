#pragma once

#include "data/enums/enumeration.h"

// Words for the screens, their icons and menus, and for what players do together there.

// The screens. A name that no screen has reads as None here, and not as -1.
KV_ENUM_UNKNOWN(0, UIFileCID, None, SystemMessage, QuestIcon, EnergyGauge, Quest = 8, WorldmapMissionList, Worldmap,
                Inventory, PartyInfo = 14, Costume = 17, HometownDecoPlacement, HometownBuildSelect, HometownBuildList,
                MissionRetire = 25, Skill, MissionTargetingGuage, MissionLPBar, MissionHeadUpGuage, MissionBrief,
                MissionDoingInfo, HomeTownLevelUp, InformationLayout, QuestReward, MissionStart, TermsPageLink,
                PopupWindow, ChattingDefault, ChattingMain, ChattingInput, WorldmapMissionStart = 42, Achievement,
                Achievement_icon, OptionSetting, ChannelUI, PartyReinforce, PartyCombine, ItemUpgrade, MultiMatch,
                MultiMissionBrief, MultiReady, MultiFriend, MissionHeadUpGuageBoss = 55, DragonPromoto, DecoCounting,
                FriendMain, Revive, Map = 62, MiniMap, MapTitle = 65, RewardResult_Money = 95, RewardResult_Exp,
                RewardResult_Item, RewardPreview, MissionResult_Win, MissionResult_Lose, UserInfo, UserInfoMini,
                MultiInvite = 104, BillingStore = 107, CouponBox, DunnetMenu, BillingGacha, DunTomo, FriendSkill = 113,
                RewardResult_Friend_Single, RewardResult_Friend_Multi, SkillVoiceText, PrepareLogin, DunTalk = 119,
                DunTalkChat, LoginBonus, FriendCodePopup, Navigation, Formation, Formation_Input, Formation_Change,
                Reinforce, Reinforce_Target, Reinforce_Consume, Reinforce_Cut, Reinforce_Result, MissionTimer, Combine,
                Combine_Target, Combine_Consume, Combine_Cut, Combine_Result, FellowInfo, DragonFarm,
                DragonFarm_Consume, DragonFarm_Cut, DragonFarm_Result, PlayerInfo, NoticeIcon, DunnetIcon, DunRanking,
                DunTrophy, DunPoint, DunPoint_Log, DunPoint_Help, ClassChange, ClassChange_Cut, ClassChange_Result,
                ResultContinue, DragonTierUpSucessEffect, Breakthrough, Breakthrough_Target, Breakthrough_Cut,
                Breakthrough_Result, Breakthrough_Info, Postbox, FellowSwitching, Postbox_Write, BattleMinimap,
                StoreBuy, StoreSell, StoreBuy_Confirm, StoreSell_Confirm, StoreCraft, StoreCraft_Confirm,
                StoreCraft_Confirm_Last, StoreCraft_Result, StoreRepair, StoreRepair_Confirm, StoreRepair_Result,
                BillingHistory, FishingConfirm, SkillConnect, FishingMain, InventoryNew, FishBook, NetCafePop,
                GuildCreate, GuildDestroy, GuildMenu, GuildCreate_Complete, GuildMemberLevelManage, GuildMasterHandover,
                GuildInvite, GuildInviteConfirm, GuildInviteNotify, FellowGrind, FellowGrindSelect, FellowGrindHelp,
                FellowGrindComplete, StoreFellowPoint, ExpiredServices);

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
