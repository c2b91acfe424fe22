/*
 * Tests the celebration of a new dragon tier on its own, without the farm page. The fixture puts
 * the tier into the model and opens the screen, and the tests then watch it with the robot over
 * time.
 */
#include "data/enums/screen_ids.h"
#include "player/status_model.h"
#include "protocol/messages/dragon_messages.h"
#include "support/stages/item_stage.h"

namespace {

using Id = UIFileCID;

struct DragonTierUp : testing::Test {
  // The tier comes first: a screen opened for a tier without a dragon closes again.
  DragonTierUp() { become(2), open(); }

  static void become(int tier) { kv_UserDB::UserStatusModel().UpdateDragonLevelUp({.m_sTier = tier, .m_sLevel = 21}); }
  static void open() { kv_UIMgr::INST->ckey_active(Id::DragonTierUpSucessEffect); }
  bool canLeave() {
    return robot.isOpen(Id::DragonTierUpSucessEffect) && robot.sees(Id::DragonTierUpSucessEffect, "btn_close");
  }

  ItemStage robot;
};

TEST_F(DragonTierUp, TheDragonComesThenItsDetailsAndTheWayOut) {
  for (const char* name : {"ready", "comes", "stands"}) robot.wait(850), robot.picture(name);
  robot.until([&] { return canLeave(); });
  // Back must not end the celebration, even when its close button is already there.
  robot.back();
  EXPECT_TRUE(canLeave());
  robot.tap(Id::DragonTierUpSucessEffect, "btn_dragoninfo");
  robot.wait(400);
  EXPECT_TRUE(robot.sees("Great Brookwyrm"));
  robot.picture("details");
  robot.tap("OK");
  robot.wait(400);
  robot.tap(Id::DragonTierUpSucessEffect, "btn_close");
  robot.wait(400);
  EXPECT_FALSE(robot.isOpen(Id::DragonTierUpSucessEffect));
}

TEST_F(DragonTierUp, OneThatIsOpenedAgainBeginsAnew) {
  robot.wait(1000);
  kv_UIMgr::INST->ckey_deActive(Id::DragonTierUpSucessEffect);
  robot.wait(200);
  open();
  robot.wait(1000);
  // 1000 ms ran before the reopening and 1000 after. A show that went on from where it stopped
  // would be further along and have its title by now.
  EXPECT_FALSE(robot.sees("A new tier!"));
  robot.until([&] { return canLeave(); });
}

TEST_F(DragonTierUp, WithoutADragonThereIsNothingToCelebrate) {
  kv_UIMgr::INST->ckey_deActive(Id::DragonTierUpSucessEffect);
  robot.wait(200);
  // There is no dragon for tier 9.
  become(9);
  open();
  robot.wait(200);
  EXPECT_FALSE(robot.isOpen(Id::DragonTierUpSucessEffect));
}

}  // namespace
