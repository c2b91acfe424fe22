/*
 * Checks that notices about another user's clothes reach that user's actor only in a metropolis
 * scene and only if the actor is a USER. One lambda registers the actor, pushes a notice to put a
 * hat on and one to take it off, and returns whether the hat was worn in between.
 */
#include "engine/core_engine.h"
#include "gallery/small_scene.h"
#include "game/items/item_receivers.h"
#include "support/journeys/online_robot.h"
#include "support/sample_items.h"
#include "support/stages/plain_actor.h"

namespace {

struct City : SmallScene, MetropolisScene {};

struct Dressed : PlainActor {
  using PlainActor::PlainActor;
  // Gives the actor a clothes status of its own, which the notices change and the test reads.
  std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus() override {
    return std::make_unique<kv_EquipItemStatus>(0);
  }
};

TEST(OtherUsers, ChangeTheirClothesOnlyInTheMetropolis) {
  constexpr std::uint32_t UID = kv_UID_RANGE::NET_RANGE_START + 77;
  OnlineRobot robot({.width = 320, .height = 200});
  const auto followsNotices = [&](const kv_Ref<SmallScene>& scene, int entityType) {
    robot.client().EnterRunning(scene, true);
    scene->openEmpty(256, 256);
    const auto actor = kv_MakeEntity<Dressed>(UID, entityType);
    EXPECT_TRUE(scene->EntityFactory()->Register(actor));
    const kv_List<CEquipItemData> hat = {{itemNamed("straw_hat"), 5, UID}};
    robot.push(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{UID, 0, hat});
    // Has to be read before the second notice, which empties slot 5 again.
    const bool wore = actor->EquipItemStatus()->GetEquipItem(5);
    EXPECT_FALSE(kv_UserDB::EquipModel().GetEquipItem(5, true));
    robot.push(CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{UID, hat});
    EXPECT_FALSE(actor->EquipItemStatus()->GetEquipItem(5));
    robot.client().LeaveRunning();
    return wore;
  };
  EXPECT_TRUE(followsNotices(kv_Make<City>(), EntityType::USER));
  EXPECT_FALSE(followsNotices(kv_Make<City>(), EntityType::FELLOW));
  EXPECT_FALSE(followsNotices(kv_Make<SmallScene>(), EntityType::USER));
}

}  // namespace
