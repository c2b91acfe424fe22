// Loot, from the blow that knocks it out to whoever collects it.

#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/game_words.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/props/instant_prop_factory.h"
#include "game/places/step_core_online.h"
#include "protocol/client_packets.h"
#include "protocol/status_reason.h"
#include "support/stages/actor_stage.h"
#include "world/entities/entity_factory.h"

namespace {

// KEY ties a blow, its damage and its loot together. The two item groups appear as 6 and 7 in the
// requests the tests expect.
constexpr int KEY = 0x100, BIG_SPARKS = 6, SPARKS = 7;

struct Drops : testing::Test {
  Drops() {
    stage.open();
    wolf = &stage.addMonster("wolf", {100, 0});
    herb = InstanceItemGroupCID::names().value("healing_herb");
    // Writes each request down as text: "count of group, " for each entry and "; " at the end of a
    // packet, so "3 of 6, 3 of 7, ; " is one packet with two entries. Requests for healing carry
    // an action key that is not 0, and the grant must name it again.
    kv_DefClientPacket::INST().onSend<CPacket_INSTANCE_ITEM_REQ>([this](const CPacket_INSTANCE_ITEM_REQ& request) {
      if (request.m_nActionKey != 0) healingKeys.push_back(request.m_nActionKey);
      for (const auto& items : request.m_InstanceItemListVec)
        asked += fmt::format("{} of {}, ", items.m_nCount, int(items.m_ItemGroupCID));
      asked += "; ";
      return false;
    });
  }

  InstantEntityManager& manager() const { return *stage.scene().InstantEntityMgr(); }
  // Finds the props registered in the running place; those already flying to their collector are
  // not among them. The references keep the props alive while a test loops over them, even if they
  // leave the registry meanwhile.
  std::vector<kv_Ref<Net_InstantProp>> lying() const {
    std::vector<kv_Ref<Net_InstantProp>> props;
    for (const auto& entity : kv_EntityFactory::Running()->Find_All([](kv_CoreEntity&) { return true; }))
      if (auto* prop = dynamic_cast<Net_InstantProp*>(entity.get())) props.push_back(prop);
    return props;
  }
  // The last number of an item is its count. An attacker of 0 stands for the player, and with a
  // key of 0 the loot appears at once instead of waiting for a blow.
  void drop(std::vector<CInstanceItemExData> items, int key = 0, std::uint32_t attacker = 0) {
    CPacket_INSTANCEITEMEX_NOTIFY notice{.m_sDropType = InstanceItemDropType::Scatter,
                                         .m_ActorUID = wolf->ID(),
                                         .m_AttackerUID = attacker ? attacker : stage.player().ID(),
                                         .m_nActionKey = key};
    notice.m_InstanceItemListVec.assign(items.begin(), items.end());
    stage.tell(notice);
  }
  void grantPoints(int group, int pointsOfOne, int count) {
    // Points and count share one number, with the count in the low 16 bits: 10 points for each of
    // 2 items is 10 << 16 | 2 = 655362, worth 20 points.
    stage.tell(CPacket_UPDATE_STATUS{stage.player().ID(), stage.player().ID(), UpdateStatusType::LimitPoint,
                                     StatusReason::PICK_UP, 0, 0, group, pointsOfOne << 16 | count});
  }
  void grantHealing(int key, int amount) {
    // Healing travels as negative damage.
    stage.tell(stage.damage(stage.player(), stage.player().ID(), key, -amount, StatusReason::PICK_UP));
  }
  int points() const { return stage.player().Stats().GetInt(kv_EStatsUser::LIMIT_POINT); }
  // Empties the record, so each check sees just the requests made since the last one.
  std::string takeAsked() { return std::exchange(asked, {}); }

  ActorStage stage;
  Net_Monster* wolf = nullptr;
  int herb = 0;
  std::string asked;
  std::vector<int> healingKeys;
};

TEST_F(Drops, FlyOutWithTheBlowAndAwayFromTheStriker) {
  stage.tell(stage.attack(stage.player(), *wolf, KEY));
  stage.tell(stage.damage(*wolf, stage.player().ID(), KEY, 100));
  // The loot is told before the blow lands and has to wait for it. Of the four items the three for
  // the player appear, and the one for user 999 does not.
  drop({{SPARKS, 1, 2}, {herb, 1, 1}}, KEY);
  drop({{SPARKS, 1, 1}}, KEY, 999);  // for another user
  EXPECT_TRUE(lying().empty());
  ASSERT_TRUE(stage.runUntil([&] { return stage.hpOf(*wolf) < ActorStage::FULL_HP; }));
  ASSERT_EQ(lying().size(), 3u);
  drop({{BIG_SPARKS, 1, 1}}, KEY);  // the blow is over
  EXPECT_EQ(lying().size(), 4u);

  stage.run(100);
  // Negative z is up, so below -10 means well off the ground.
  for (const auto& prop : lying()) EXPECT_LT(prop->CurPos().z, -10) << "it flies";
  stage.run(1600);
  for (const auto& prop : lying()) {
    EXPECT_EQ(prop->GetInstantState(), int(Net_InstantProp::CUSTOM_STATE_IDLE));
    EXPECT_EQ(prop->CurPos().z, 0);
    // The player strikes from 0 and the wolf stands at 100, so loot to the right of the wolf has
    // flown away from the striker.
    EXPECT_GT(prop->CurPos().x, wolf->CurPos().x);
  }
}

TEST_F(Drops, AreAskedForInBatchesAndFlyAsTheyAreGranted) {
  stage.player().Stats().Set(kv_EStatsUser::MAX_LIMIT_POINT, 100);
  drop({{SPARKS, 1, 3}, {BIG_SPARKS, 1, 5}, {herb, 1, 1}});
  const auto props = lying();
  // Three of 7, three of the five of 6, and the herb make 7. The remaining two of 6 have no prop
  // and are asked for first.
  EXPECT_EQ(props.size(), 7u);  // at most three of a kind are seen
  stage.run(700);
  EXPECT_EQ(takeAsked(), "2 of 6, ; ");  // the unseen ones are picked up at once
  grantPoints(BIG_SPARKS, 10, 2);
  EXPECT_EQ(points(), 20);
  stage.run(2200);
  // The lying props are asked for later, with the herb in a packet of its own because its healing
  // needs a key.
  EXPECT_EQ(takeAsked(), fmt::format("3 of 6, 3 of 7, ; 1 of {}, ; ", herb));

  // Points count when the props arrive: 2 * 3 = 6 are in the air, so the sum stays 20 now and is
  // 26 later.
  grantPoints(SPARKS, 3, 2);
  EXPECT_EQ(lying().size(), 5u);  // two fly, and are in no registry
  EXPECT_EQ(points(), 20);
  const int before = stage.hpOf(stage.player());
  // This key belongs to no request. If it were accepted, the numbers shown at the end would add up
  // to more than 60.
  grantHealing(healingKeys.at(0) + 1, 50);  // nobody has asked for that
  stage.player().ResetHP(before - 100, 0, false);
  grantHealing(healingKeys.at(0), 60);
  EXPECT_EQ(stage.hpOf(stage.player()), before - 100);
  stage.run(1500);
  // 100 were taken away and 60 came back, which leaves the player 40 short.
  EXPECT_EQ(stage.hpOf(stage.player()), before - 40);
  EXPECT_EQ(stage.sumOfNumbers(stage.player().ID()), 60);
  EXPECT_EQ(points(), 26);

  stage.tell(CPacket_INSTANCE_ITEM_RES{-1});  // the rest fades away
  stage.run(700);
  EXPECT_TRUE(lying().empty());
  for (const auto& prop : props) EXPECT_FALSE(prop->IsGone()) << "it waits for the next drop";
  // A faded prop is used again, so it must come back fully visible and not with the alpha it faded
  // to.
  drop({{SPARKS, 1, 1}});
  EXPECT_NE(std::ranges::find(props, lying().at(0)), props.end());
  EXPECT_EQ(lying().at(0)->LocalAlpha(), 1);
}

TEST_F(Drops, OfTwoHealingItemsInOneBatchTheOtherFollows) {
  drop({{herb, 1, 2}});
  // One request carries one key and so one herb; the second herb waits for the next round and gets
  // its own key. Both grants together give 100 + 10 + 10 = 120.
  stage.run(2800);
  EXPECT_EQ(takeAsked(), fmt::format("1 of {}, ; ", herb));
  stage.run(2800);
  EXPECT_EQ(takeAsked(), fmt::format("1 of {}, ; ", herb));
  ASSERT_EQ(healingKeys.size(), 2u);
  stage.player().ResetHP(100, 0, false);
  for (const int key : healingKeys) grantHealing(key, 10);
  stage.run(1500);
  EXPECT_EQ(stage.hpOf(stage.player()), 120);
  EXPECT_TRUE(lying().empty());
}

TEST_F(Drops, HealingInTheAirNeitherDoublesNorGetsLost) {
  Net_Player& player = stage.player();
  player.ResetHP(100, 0, false);
  drop({{herb, 1, 1}});
  stage.run(2800);
  grantHealing(healingKeys.at(0), 30);
  // The notice sets the health to 130 - 5 = 125, which already includes the healing in the air.
  // Its arrival must not add 30 again.
  stage.tell(stage.damage(player, 999, 0, 5));  // the server counts from 130
  stage.run(1500);
  EXPECT_EQ(stage.hpOf(player), 125);

  drop({{herb, 1, 1}});
  stage.run(2800);
  grantHealing(healingKeys.at(1), 30);
  stage.frame();
  // Clearing removes the herb in mid-flight, so its healing has to be credited at once: 125 + 30 =
  // 155.
  manager().Clear();  // as a portal does
  EXPECT_EQ(stage.hpOf(player), 155);
}

TEST_F(Drops, PointsInTheAirAreNotCountedTwice) {
  stage.player().Stats().Set(kv_EStatsUser::MAX_LIMIT_POINT, 100);
  drop({{SPARKS, 1, 2}});
  stage.run(2800);
  grantPoints(SPARKS, 3, 2);
  // The 2 * 3 points in the air are part of this 40, so their arrival must not make it 46.
  stage.tell(CPacket_UPDATE_STATUS{stage.player().ID(), 0, UpdateStatusType::LimitPoint, StatusReason::NONE, 40});
  EXPECT_EQ(points(), 40);
  stage.run(1500);
  EXPECT_EQ(points(), 40) << "the server has them in its number";
}

TEST_F(Drops, KeepNoPlaceForGood) {
  Net_Monster& other = stage.addMonster("wolf", {200, 0});
  // 20 drops of 3 are 60 items, but 50 props is the limit. The other 10 are asked for without
  // being shown.
  for (int i = 0; i < 20; ++i) drop({{SPARKS, 1, 3}});
  EXPECT_EQ(lying().size(), 50u);
  EXPECT_FALSE(manager().IsValidVisibleCount());
  stage.run(700);
  EXPECT_EQ(takeAsked(), "10 of 7, ; ");

  // Their collector has gone when they are granted.
  stage.run(1100);
  // The first to touch a prop becomes its collector, so the player who comes second is turned
  // down.
  for (const auto& prop : lying()) EXPECT_TRUE(prop->DoCollide(other) && !prop->DoCollide(stage.player()));
  other.vanish();
  // With the collector gone there is nobody to fly to. The props must still go and free their
  // places, or the limit would stay reached and later loot could not be seen.
  for (const auto& prop : lying()) prop->Recv_CollectingItem(3, UpdateStatusType::LimitPoint);
  stage.run(700);
  EXPECT_TRUE(lying().empty());
  EXPECT_TRUE(manager().IsValidVisibleCount());
}

TEST_F(Drops, ARewardBoxOpensAndGoes) {
  stage.tell(CPacket_REWARDBOX_NOTIFY{wolf->ID(), stage.player().ID(), {true, {}}});
  ASSERT_EQ(lying().size(), 1u);
  // The box is still there after 1800 ms and goes by itself within the next 2000, without a
  // request to the server.
  stage.run(1800);
  EXPECT_EQ(lying().size(), 1u);
  ASSERT_TRUE(stage.runUntil([&] { return lying().empty(); }, 2000));
  EXPECT_EQ(takeAsked(), "");
}

TEST_F(Drops, HostileNoticesLeaveNothing) {
  // An unknown group, a negative count and an empty entry each produce no prop.
  drop({{12345, 1, 3}, {SPARKS, 1, -5}, {0, 0, 0}});
  EXPECT_TRUE(lying().empty());
  // The count is cut to 65535. Three of these are seen, which leaves 65532 to be asked for at
  // once.
  drop({{SPARKS, 1, 2147483647}});
  // Packed together, these two fill all 32 bits and give -1.
  grantPoints(SPARKS, 65535, 65535);
  grantPoints(99, 1, 1);
  stage.tell(CPacket_INSTANCEITEMEX_NOTIFY{.m_ActorUID = 77, .m_AttackerUID = 88});
  stage.tell(CPacket_REWARDBOX_NOTIFY{77, stage.player().ID(), {}});
  stage.tell(CPacket_INSTANCE_ITEM_RES{-1});
  stage.run(700);
  EXPECT_EQ(takeAsked(), "65532 of 7, ; ");
  stage.tell(CPacket_INSTANCE_ITEM_RES{-1});
  // Four entries of 65535 are added up, and the sum must stop at 65535 and not run past it.
  for (int notices = 0; notices < 2; ++notices) drop({{SPARKS, 1, 65535}, {SPARKS, 1, 65535}});
  stage.run(700);
  EXPECT_EQ(takeAsked(), "65535 of 7, ; ");
}

// In the pictures sparks burst out of a fallen wolf, lie there and fly up to their gauge.
TEST_F(Drops, LookAsTheyShould) {
  stage.tell(stage.attack(stage.player(), *wolf, KEY));
  stage.tell(stage.damage(*wolf, stage.player().ID(), KEY, ActorStage::FULL_HP));
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = wolf->ID(), .m_Attacker = stage.player().ID(), .m_nActionKey = KEY});
  drop({{BIG_SPARKS, 1, 3}, {SPARKS, 1, 3}, {herb, 1, 1}}, KEY);
  stage.tell(CPacket_REWARDBOX_NOTIFY{wolf->ID(), stage.player().ID(), {}});
  ASSERT_TRUE(stage.runUntil([&] { return !lying().empty(); }));
  for (const int ms : {60, 120, 160, 300, 1200}) stage.run(ms), stage.picture("sparks");
  // The herb must have been asked for by now, since healingKeys.at(0) throws while no key has been
  // recorded.
  stage.run(1200);
  grantPoints(BIG_SPARKS, 10, 3), grantPoints(SPARKS, 3, 3), grantHealing(healingKeys.at(0), 60);
  for (const int ms : {200, 160, 100, 100, 100}) stage.run(ms), stage.picture("collected");
}

TEST(DropsOfAFight, AreCollectedOfTheVirtualServer) {
  ActorStage stage;
  stage.begin("forest_01");
  // No packet is told by hand here: the fight has to bring about the loot, the request and the
  // grant. A single point within a minute proves the whole round.
  stage.fightByItself();
  const kv_Parameter& stats = stage.player().Stats();
  EXPECT_TRUE(stage.runUntil([&] { return stats.GetInt(kv_EStatsUser::LIMIT_POINT) > 0; }, 60000));
}

}  // namespace
