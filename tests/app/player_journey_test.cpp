/*
 * Checks that the client's player models agree with the account the server keeps, and that a
 * chosen rendering quality outlives a run of the client. The first test logs in, swaps a weapon,
 * drops the connection, alters the account while nobody is connected and logs in again, comparing
 * both sides along the way. The second starts the client twice and reads four limits around the
 * shutdown. Later stages rest on earlier ones, so their order matters.
 */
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
#include "support/journeys/account_in_models.h"
#include "support/journeys/online_robot.h"
#include "support/player_events.h"
#include "support/sample_items.h"

namespace {

// An empty string means that the models hold what the server's world and account hold.
std::string differences(OnlineRobot& robot) { return differencesFromModels(robot.server->world(), robot.account()); }

// Of everything something goes or changes.
void playElsewhere(World& world, Account& account) {
  // Replaces the whole list, so event 1, pushed before the logout, gives way to events 2 and 3.
  world.m_vecGameEvent = {{2, GameEventType::MULTI_MISSION, 1}, {3, GameEventType::NPC, 1}};
  world.m_vecBanner = {{GameBannerType::MULTI_MISSION, 2}};
  // The guild's name is kept in two places; the chained assignment keeps them equal. The world
  // must have at least one guild.
  account.m_User.m_UserBasicInfo.m_wstrGuildName = world.m_vecGuild.front().m_strName = "Otters";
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
  // After this pop the next line alters what was the last quest but one, so the account needs at
  // least two.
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
  // Only these four kinds are subscribed to, so the string compared below holds nothing of other
  // events.
  events.hear(Event::UPDATE_WAREHOUSE, Event::EQUIP_ITEM, Event::UNEQUIP_ITEM, Event::UPDATE_EQUIPITEM);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_SWAP_ITEM_REQ{player, BROOK_SWORD, NOTCHED_SWORD});
  robot.server.settle();
  const std::string owner = std::to_string(player);
  EXPECT_EQ(events.take(), "unequipitem(101," + owner +
                               ") updatewarehouse updatewarehouse equipitem(103) updateequip(" + owner + ",103,200) ");
  // Item 103 has taken slot 1 from item 101, which reappears at the end of the warehouse below;
  // 102 stays on.
  EXPECT_EQ(wornBy(player), "1:103 13:102 ");
  EXPECT_EQ(shown(kv_UserDB::ItemModel().GetWarehouse()), "1x12 2x2 3x5 104x1 101x1 ");
  EXPECT_EQ(itemSkillsOf(player), (std::vector{SkillCID::names().value("cleave"), 0}));
  EXPECT_EQ(differences(robot), "");

  robot.push(CPacket_GAME_EVENT_NOTIFY{{{1, GameEventType::SINGLE_MISSION, 1}}});  // over by the next login
  robot.push(CPacket_GAME_BANNER_NOTIFY{{{GameBannerType::SINGLE_MISSION, 1}}});
  kv_NetworkUtil::PhysicalSocket().Close();
  // With the session gone, the changes that follow can reach the client only through the second
  // login.
  robot.until([&] { return !robot.server->sessionOf("ann"); });
  playElsewhere(robot.server->world(), robot.account());
  // Proves that the comparison notices the changes; without it the check after the login could
  // pass for nothing.
  EXPECT_NE(differences(robot), "");
  ASSERT_TRUE(logIn(robot.server, "ann"));
  EXPECT_EQ(differences(robot), "");

  robot.push(CPacket_UPGRADE_ITEM_RES{0, BROOK_SWORD});
  robot.wait(600);
  EXPECT_EQ(robot.text(Target::inPopup("label_reward_name")), "Brook sword");
  EXPECT_EQ(kv_EffectMgr::INST->Length(), 1);
  robot.picture("upgraded");
  robot.tap("OK");
  // Closing the popup must also remove its effect, or the count would stay at 1.
  robot.until([&] { return !robot.sees("Brook sword") && kv_EffectMgr::INST->Length() == 0; });

  robot.push(CPacket_UPGRADE_ITEM_RES{-28790});
  robot.wait(300);
  robot.picture("refused");
}

TEST(PlayerJourney, AQualityChosenJustBeforeTheEndIsInForceAtTheNextStart) {
  // Gathers the four values in the order user limit, quality, effects, sounds.
  const auto inForce = [] {
    return std::array{GameOption::LimitRenderingUser(), GameOption::RenderingQuality(), kv_EffectMgr::MAX_EFFECT,
                      kv_SoundManager::MAX_SOUND};
  };
  Robot robot({.width = 320, .height = 200});
  robot.start();
  EXPECT_EQ(inForce(), (std::array{10000, 2, 192, 24}));
  // This 10 does not last: once the medium quality is set, the limit reads 30.
  GameOption::setLimitRenderingUser(10);
  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_MEDIUM);
  EXPECT_EQ(inForce(), (std::array{30, 1, 64, 16}));
  robot.end();
  // Ending the client brings the initial values back in memory, so those found after the next
  // start must have been kept elsewhere.
  EXPECT_EQ(inForce(), (std::array{10000, 2, 192, 24}));
  robot.start();
  EXPECT_EQ(inForce(), (std::array{30, 1, 64, 16}));
}
