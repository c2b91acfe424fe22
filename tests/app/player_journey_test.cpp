#include <set>
#include <sstream>

#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "effect/effect_mgr.h"
#include "engine/game_option.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "sound/sound_manager.h"
#include "support/online_robot.h"
#include "support/player_events.h"
#include "support/sample_items.h"

namespace {

// --- The account as the client's models tell it ---

void readItems(Account& seen) {
  const auto addGear = [&](const kv_EquipableItemBase& item, int stack) {
    seen.m_vecGear.push_back({item.itemCID(), item.itemUID(), stack, item.Sharpness()});
    const CItemWEffectData bonuses{item.itemCID(),
                                   item.itemUID(),
                                   int(item.addATK_Random()),
                                   int(item.addDEF_Random()),
                                   int(item.addHP_Random()),
                                   int(item.addCRT_RATE_Random()),
                                   int(item.addCRT_Value_Random())};
    if (kv_UserDB::ItemModel().GetEquipableItemEffect(item.itemUID())) seen.m_vecBonus.push_back(bonuses);
  };
  for (const auto& item : kv_UserDB::ItemModel().GetWarehouse()) {
    if (const auto* gear = dynamic_cast<const kv_EquipableItemBase*>(item.get())) addGear(*gear, gear->stack());
    else seen.m_vecStack.push_back({item->itemCID(), item->itemUID(), item->stack()});
  }
  for (const auto& worn : kv_UserDB::EquipModel().GetEquipItemList(seen.uid()))
    if (worn) addGear(*worn, 0);
}

void readFellows(Account& seen) {
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  for (const auto& [uid, fellow] : fellows.FellowInfos()) seen.m_vecFellow.push_back(fellow);
  for (const auto& [number, formation] : fellows.FormationInfos())
    seen.m_vecFormation.insert(seen.m_vecFormation.end(), formation.begin(), formation.end());
  EXPECT_EQ(fellows.GetFellowNum(), std::ssize(seen.m_vecFellow));
}

void readTown(Account& seen) {
  const kv_HometownModel& town = kv_UserDB::HometownModel();
  const auto read = [&]<class Record>(kv_List<Record>& list, auto fill) {
    std::vector<const Record*> held;
    (town.*fill)(held);
    for (const Record* record : held) list.push_back(*record);
  };
  seen.m_Town = {town.Level(), town.Exp(), town.MainZoneCID()};
  read(seen.m_vecBuilding, &kv_HometownModel::GetBuildingDataRefList);
  read(seen.m_vecDecoration, &kv_HometownModel::GetAdormentDataRefList);
  read(seen.m_vecResident, &kv_HometownModel::GetNpcDataRefList);
}

void readProgress(Account& seen) {
  kv_KeyTable(CIDType::QuestCID).ForEachCIDs([&](int cid) {
    const kv_Quest* const quest = kv_UserDB::QuestManager().GetQuest(cid);
    if (!quest) return;
    seen.m_vecQuest.push_back({cid, quest->Status()});
    for (const auto& [index, action] : quest->Action())
      if (action.Count() != 0) seen.m_vecObjective.push_back({cid, index, action.Count()});
  });
  const kv_AchievementManager& achievements = kv_UserDB::AchievementManager();
  for (const int id : achievements.sortIndexList()) seen.m_vecAchievement.push_back(*achievements.GetProgressing(id));
  for (const auto& [id, achieved] : achievements.completeList()) seen.m_vecAchievement.push_back(achieved);
  kv_KeyTable(CIDType::MissionCID).ForEachCIDs([&](int cid) {
    if (const auto* cleared = kv_UserDB::MissionModel().GetMissionHistory(cid))
      seen.m_vecClearedMission.push_back(*cleared);
  });
  kv_KeyTable(CIDType::InformationGroupCID).ForEachCIDs([&](int cid) {
    if (kv_UserDB::InformationModel().CheckGroupState(cid, kv_EInformationGroupState::E_COMPLETE))
      seen.m_vecSeenGuide.push_back({cid});
  });
}

Account accountInModels() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  Account seen{player.UserName(), player.userData(), player.formerClasses()};
  seen.m_User.m_UserBasicInfo.m_wstrGuildName = kv_UserDB::GuildModel().GuildName();
  seen.m_vecCoupon = kv_UserDB::CouponModel().GetCouponListData();
  seen.m_vecCouponBuff = kv_UserDB::CouponBuffModel().GetBuffListData();
  seen.m_vecBuff = kv_UserDB::BuffModel().GetBuffListData();
  readItems(seen), readFellows(seen), readTown(seen), readProgress(seen);
  return seen;
}

// The world with that one account.
World worldInModels() {
  const kv_GameEventModel& offers = kv_UserDB::GameEventModel();
  World seen{.m_vecAccount = {accountInModels()}};
  for (int type = GameEventType::SINGLE_MISSION; type <= GameEventType::NPC; ++type)
    for (const CGameEventData* event : offers.Find_GameEvents(type)) seen.m_vecGameEvent.push_back(*event);
  for (int type = GameBannerType::SINGLE_MISSION; type <= GameBannerType::GACHA; ++type)
    if (const CGameBannerData* banner = offers.Find_GameBanner(type)) seen.m_vecBanner.push_back(*banner);
  return seen;
}

// The lines of its file, in an order that is the same on both sides.
std::multiset<std::string> linesOf(const World& world) {
  std::multiset<std::string> lines;
  std::istringstream text(worldText(world));
  for (std::string line; std::getline(text, line);) lines.insert(line);
  return lines;
}

// Empty when the models equal the account, and the server's events and banners.
std::string differences(OnlineRobot& robot) {
  const World& world = robot.server->world();
  Account account = robot.account();
  account.m_nEnergyDate = 0;  // the server's own
  const auto server =
      linesOf({.m_vecGameEvent = world.m_vecGameEvent, .m_vecBanner = world.m_vecBanner, .m_vecAccount = {account}});
  const auto client = linesOf(worldInModels());
  std::string text;
  const auto note = [&](const char* side, const auto& these, const auto& others) {
    std::vector<std::string> only;
    std::ranges::set_difference(these, others, std::back_inserter(only));
    for (const std::string& line : only) text += side + line + "\n";
  };
  note("only the server:", server, client), note("only the client:", client, server);
  return text;
}

// Of everything something goes or changes.
void playElsewhere(World& world, Account& account) {
  world.m_vecGameEvent = {{2, GameEventType::MULTI_MISSION, 1}, {3, GameEventType::NPC, 1}};
  world.m_vecBanner = {{GameBannerType::MULTI_MISSION, 2}};
  account.m_User.m_UserBasicInfo.m_wstrGuildName = "Otters";
  account.m_User.m_StatusInfo.m_nBrem = 1;
  account.m_vecFormerClass.clear();
  account.m_vecSeenGuide.clear();
  account.m_vecStack.erase(account.m_vecStack.begin());
  std::erase_if(account.m_vecGear, [](const CItemWData& gear) { return gear.m_uid == COPPER_RING; });
  for (CItemWData& gear : account.m_vecGear) gear.m_nsharpness /= 2;
  account.m_vecBonus.pop_back();
  account.m_vecFellow.erase(account.m_vecFellow.begin());
  account.m_vecFormation.erase(account.m_vecFormation.begin());
  account.m_vecCoupon.clear(), account.m_vecCouponBuff.clear(), account.m_vecBuff.clear();
  account.m_vecDecoration.clear();
  account.m_vecQuest.pop_back();
  account.m_vecQuest.back().m_sStatus = 2;
  account.m_vecObjective.front().m_sCount = 1;
  account.m_vecAchievement.erase(account.m_vecAchievement.begin());
  account.m_vecClearedMission.back().m_bbTakeRewardGoods2 = true;
}

}  // namespace

TEST(PlayerJourney, TheModelsFollowTheAccountThroughASwapAndASecondLogin) {
  OnlineRobot robot;
  const std::uint32_t player = robot.account().uid();
  EXPECT_EQ(differences(robot), "");
  EXPECT_EQ(itemSkillsOf(player), std::vector{0});

  using Event = kv_EventType_Item;
  PlayerEvents events;
  events.hear(Event::UPDATE_WAREHOUSE, Event::EQUIP_ITEM, Event::UNEQUIP_ITEM, Event::UPDATE_EQUIPITEM);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_SWAP_ITEM_REQ{player, BROOK_SWORD, NOTCHED_SWORD});
  robot.server.settle();
  const std::string owner = std::to_string(player);
  EXPECT_EQ(events.take(), "unequipitem(101," + owner +
                               ") updatewarehouse updatewarehouse equipitem(103) updateequip(" + owner + ",103,200) ");
  EXPECT_EQ(wornBy(player), "1:103 13:102 ");
  EXPECT_EQ(shown(kv_UserDB::ItemModel().GetWarehouse()), "1x12 2x2 3x5 104x1 101x1 ");
  EXPECT_EQ(itemSkillsOf(player), (std::vector{SkillCID::names().value("cleave"), 0}));
  EXPECT_EQ(differences(robot), "");

  robot.push(CPacket_GAME_EVENT_NOTIFY{{{1, GameEventType::SINGLE_MISSION, 1}}});  // over by the next login
  robot.push(CPacket_GAME_BANNER_NOTIFY{{{GameBannerType::SINGLE_MISSION, 1}}});
  kv_NetworkUtil::PhysicalSocket().Close();
  robot.until([&] { return !robot.server->sessionOf("ann"); });
  playElsewhere(robot.server->world(), robot.account());
  EXPECT_NE(differences(robot), "");
  ASSERT_TRUE(logIn(robot.server, "ann"));
  EXPECT_EQ(differences(robot), "");

  robot.push(CPacket_UPGRADE_ITEM_RES{0, BROOK_SWORD});
  robot.wait(600);
  EXPECT_EQ(robot.text(Target::inPopup("label_reward_name")), "Brook sword");
  EXPECT_EQ(kv_EffectMgr::INST->Length(), 1);
  robot.picture("upgraded");
  robot.tap("OK");
  robot.until([&] { return !robot.sees("Brook sword") && kv_EffectMgr::INST->Length() == 0; });

  robot.push(CPacket_UPGRADE_ITEM_RES{-28790});
  robot.wait(300);
  robot.picture("refused");
}

TEST(PlayerJourney, AQualityChosenJustBeforeTheEndIsInForceAtTheNextStart) {
  const auto inForce = [] {
    return std::array{GameOption::LimitRenderingUser(), GameOption::RenderingQuality(), kv_EffectMgr::MAX_EFFECT,
                      kv_SoundManager::MAX_SOUND};
  };
  Robot robot({.width = 320, .height = 200});
  robot.start();
  EXPECT_EQ(inForce(), (std::array{10000, 2, 192, 24}));
  GameOption::setLimitRenderingUser(10);
  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_MEDIUM);
  EXPECT_EQ(inForce(), (std::array{30, 1, 64, 16}));
  robot.end();
  EXPECT_EQ(inForce(), (std::array{10000, 2, 192, 24}));
  robot.start();
  EXPECT_EQ(inForce(), (std::array{30, 1, 64, 16}));
}
