#pragma once

#include <string_view>

#include "data/actor_records.h"
#include "data/enums/world_types.h"
#include "protocol/records/fellow_records.h"
#include "protocol/records/fishing_records.h"
#include "protocol/records/hometown_records.h"
#include "protocol/records/item_records.h"
#include "protocol/records/mail_records.h"
#include "protocol/records/mission_records.h"
#include "protocol/records/player_records.h"
#include "protocol/records/quest_records.h"
#include "protocol/records/server_records.h"
#include "protocol/records/shop_records.h"
#include "world/entities/uid_range.h"

// All that the game server remembers, as plain records (data/record.h). A member that a feature adds is saved and
// read by its name, and older files leave it at its default.

struct BillingKey {
  std::string m_strKey;
};

struct StoreOrder {
  std::string m_strId;
};

// What has come to an account's premium currency, or gone from it.
struct CashEntry {
  int m_nDate = 0;
  int m_nCount = 0;        // below 0: used
  bool m_bPaid = false;    // bought; else given
  std::string m_strPrice;  // of what was bought
  int m_nPlatform = 0;     // a kv_PlatformType
  bool m_bExpired = false;
};

// Only game/shop/ledger.h changes it. The balance itself is in the status.
struct CashLedger {
  int m_nPaid = 0;                // of the balance
  kv_List<CashEntry> m_vecEntry;  // the oldest first
};

// CMissionRewardSlotData, by name.
struct RunReward {
  MissionRewardCategoryType m_eCategory;
  std::string m_strKey = "None";
  int m_nCount = 0, m_nHighlight = 0;
};

// The latest run of a single mission. It stays until the next one is opened, with what it has paid.
struct MissionRun {
  MissionCID m_Mission;
  std::string m_strFriendName;  // whose skill was taken along, or empty
  int m_nStartDate = 0;         // 0 while the player reads the brief
  bool m_bWonTogether = false;  // by the fight of several, also for whoever has lost its room since
  bool m_bWon = false;          // from here on only then
  int m_nClearTime = 0;         // s
  CMissionRewardData m_Pay;
  kv_List<RunReward> m_vecReward;  // the places of the answer's three lines, one after the other
  int m_nBoughtLines = 0;
};

// Of one lottery, on the latest day on which there was any.
struct LotteryDraws {
  CashItemCID m_Lottery;
  int m_nDay = 0, m_nCount = 0;
};

struct Angling {
  FishingPlaceCID m_Place;  // the latest
  FishCID m_Hooked;         // 0: none
  int m_nSize = 0;          // mm
};

// What another player is to the account's. Both accounts keep their side.
struct Friendship {
  std::string m_strName;
  int m_nStatus = 0;     // FriendStatusType; who is a friend no more stays as Deleted
  int m_nLendsFrom = 0;  // the date from which the skill can be taken along again
};

struct Contacts {
  kv_List<Friendship> m_vecFriend;
  int m_nCodeCount = 0;               // who have registered the player's friend code
  bool m_bHasRegisteredCode = false;  // another player's
};

struct GuildMember {
  std::uint32_t m_unId = 0;  // another one for whoever comes back
  std::string m_strName;
  int m_nLevel = 0;              // GuildMemberLevelType; None: has left,
  std::uint32_t m_unLeftAt = 0;  // at this revision
};

struct Guild {
  std::string m_strName, m_strMessage;
  int m_nCreatedDate = 0;
  std::uint32_t m_unRevision = 0;  // of the members
  kv_List<GuildMember> m_vecMember;
};

struct DailyBonus {
  int m_nDay = 0;                   // of the last one, in days since 1970
  int m_nBegin = 0, m_nLogins = 0;  // of the week
  int m_nContinued = 0;             // days in a row
};

struct Letter {
  CMsgData m_Header;
  std::string m_strText;
};

struct Account {
  std::string m_strName;  // to log in with
  CLoginUserData m_User;
  kv_List<CClassData> m_vecFormerClass;  // the present one too, from the next login on
  kv_List<CInformationData> m_vecSeenGuide;

  kv_List<CItemSData> m_vecStack;
  kv_List<CItemWData> m_vecGear;  // with stack 0 it is worn
  kv_List<CItemWEffectData> m_vecBonus;

  kv_List<CFellowData> m_vecFellow;
  kv_List<CFormationData> m_vecFormation;
  std::uint32_t m_unPartnerUID = 0;  // the fellow for multiplayer missions

  kv_List<CCouponData> m_vecCoupon;
  kv_List<CCouponBuffData> m_vecCouponBuff;
  int m_nCouponDate = 0;  // when their times were last counted down; 0: never
  kv_List<LotteryDraws> m_vecDraws;
  kv_List<CBuffData> m_vecBuff;
  DailyBonus m_DailyBonus;
  kv_List<Letter> m_vecLetter;         // the oldest first
  kv_List<CPresentData> m_vecPresent;  // not yet taken, the oldest first
  bool m_bUsedCampaignCode = false;
  kv_List<BillingKey> m_vecBillingKey;
  kv_List<StoreOrder> m_vecCreditedOrder;
  CashLedger m_Ledger;
  int m_nPoints = 1000;   // at the portal or the operator, to pay with on a PC
  int m_nAgeBracket = 0;  // as the billing server numbers them; 0: not told yet

  CHometownMainData m_Town;
  kv_List<CHometownBuildingData> m_vecBuilding;
  kv_List<CHometownAdornmentData> m_vecDecoration;
  kv_List<CHometownNPCData> m_vecResident;

  kv_List<CQuestData> m_vecQuest;
  kv_List<CQuestActionData> m_vecObjective;
  kv_List<CNPCInteractionData> m_vecInteraction;
  kv_List<CAchievementData> m_vecAchievement;
  kv_List<CMissionHistoryData> m_vecClearedMission;
  MissionRun m_Run;
  kv_List<CFishData> m_vecFish;
  Angling m_Angling;
  int m_nLoginDate = 0;
  int m_nPlatform = 0;  // a kv_PlatformType, of the latest login
  Contacts m_Contacts;
  Guild m_StartingGuild;  // of a starting state, until the player's first login founds it
  int m_nEnergyDate = 0;  // of its last point, or since when it has not been full

  std::string m_strSkipKey;   // of the web logins; empty before the first
  std::string m_strViewerId;  // at the operator
  int m_nChannel = 0;
  bool m_bAcceptedTerms = false, m_bBanned = false;

  std::uint32_t uid() const { return m_User.m_UserBasicInfo.m_ActorBasicInfo.m_uid; }  // 0: there is no character
};

struct World {
  // The starting accounts number their belongings below this.
  std::uint32_t m_unNextUID = kv_UID_RANGE::NET_RANGE_START + 0x10000;
  kv_List<CGameEventData> m_vecGameEvent;
  kv_List<CGameBannerData> m_vecBanner;
  kv_List<Guild> m_vecGuild;
  kv_List<Account> m_vecAccount;

  std::uint32_t newUID() { return m_unNextUID++; }

  // Both hold until the next account is added.
  Account* find(std::string_view name);
  // A copy of accounts/START.xml, whose character gets a uid. Throws when the name is taken.
  Account& add(const std::string& name, const std::string& start);
  // Gives such a state to an account without a character. What belongs to its person stays.
  void begin(Account& account, const std::string& start);
};

// The world's file. Reading throws what is wrong with it, also an id that the tables lack: saving would lose that.
World readWorld(const std::string& path);
std::string worldText(const World& world);
