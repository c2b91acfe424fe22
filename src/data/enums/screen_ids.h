#pragma once

#include "data/enums/enumeration.h"

// The ids of the screens, for those who name one. Whoever only passes an id on takes an int and does without this
// header, so that a new screen compiles little. A name that no screen has reads as None here, and not as -1.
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
