/*
 * Checks what the handlers of the dragon packets do with the model and with the screen or scene
 * that happens to be there. Packets go in through send() and answer(), and a small farm screen and
 * a small mission write a note for the calls they get; answer() returns these notes as text to
 * compare. E_PROMOTO_STATE decides whether an answer about the level counts as a feeding or as a
 * new tier, so the tests set it before they answer.
 */
#include "game/growth/dragon/dragon_hooks.h"

#include "data/enums/screen_ids.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "support/stages/answer_stage.h"

namespace {

using namespace SOCKET_DRAGON_INFO;

struct Farm final : kv_CoreLayerUI, DragonFarmReceiver {
  void ChildrenEnable(bool enable) override { AnswerStage::note("enable", enable); }
  void OnRecvPromote(const CPacket_DRAGON_LEVEL_UP_RES&) override {
    // Notes the level in the model instead of the one in the packet, so "fed(3)" also proves that
    // the model was updated before the screen was told.
    AnswerStage::note("fed", kv_UserDB::UserStatusModel().DragonLv());
  }
  void RecvSucessTierUp() override { AnswerStage::note("tier"); }
  void CheckPromoteDragonTierAndDragonUp() override {}
  void EndPromote() override {}
};

constexpr ScreenDef FARM[] = {{UIFileCID::DragonFarm, "None", UILayerGroup::NORMAL, makeScreen<Farm>}};

class Dragon : public AnswerStage {
 protected:
  explicit Dragon(std::span<const ScreenDef> screens = FARM) : AnswerStage(screens) {
    status.InitUserData({{.m_ActorBasicInfo = {.m_uid = 1}}});
    // This state is shared and outlives a test, so each one starts from 0.
    E_PROMOTO_STATE = 0;
  }
  std::string grownTo(int level) { return answer(CPacket_DRAGON_LEVEL_UP_RES{.m_sTier = 1, .m_sLevel = level}); }
  kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
};

TEST_F(Dragon, FeedingReachesTheModelAlwaysAndTheFarmWhileItIsOpen) {
  send(CPacket_DRAGON_LEVEL_UP_REQ{});
  EXPECT_EQ(grownTo(2), "");
  EXPECT_EQ(status.DragonLv(), 2);
  // The farm exists although it is not open, so the empty notes above are not due to a missing
  // screen.
  EXPECT_NE(kv_UIMgr::INST->ckey_find(UIFileCID::DragonFarm), nullptr);

  kv_UIMgr::INST->ckey_active(UIFileCID::DragonFarm), robot.step();
  send(CPacket_DRAGON_LEVEL_UP_REQ{});
  // Sending locks the farm, which gives enable(0), and the answer then feeds it.
  EXPECT_EQ(grownTo(3), "enable(0) fed(3) ");

  send(CPacket_DRAGON_LEVEL_UP_REQ{});
  // After a refusal no feeding unlocks the farm, so the handler has to do it with enable(1).
  EXPECT_EQ(answer(CPacket_DRAGON_LEVEL_UP_RES{REFUSED}), "enable(0) enable(1) ");
  EXPECT_TRUE(confirmRefusal());
  EXPECT_EQ(status.DragonLv(), 3);

  send(CPacket_DRAGON_LEVEL_UP_REQ{});
  // The farm falls asleep between request and answer: the lock is noted, the feeding is not, and
  // the model still rises to 4.
  kv_UIMgr::INST->ckey_force_sleep(UIFileCID::DragonFarm);
  EXPECT_EQ(grownTo(4), "enable(0) ");
  EXPECT_EQ(status.DragonLv(), 4);
}

TEST_F(Dragon, ATierIsCelebratedOnlyWhenTheLevelsAnswerComesFirst) {
  kv_UIMgr::INST->ckey_active(UIFileCID::DragonFarm), robot.step();
  E_PROMOTO_STATE = TIER_UP;
  // The level's answer uses up the waiting tier, so the next one is an ordinary feeding again.
  EXPECT_EQ(grownTo(2), "tier() ");
  EXPECT_EQ(grownTo(3), "fed(3) ");

  E_PROMOTO_STATE = TIER_UP;
  // Coming first, the tier's answer ends the waiting state itself, and the level after it is taken
  // for a feeding.
  answer(CPacket_DRAGON_TIER_UPGRADE_RES{0, 2});
  EXPECT_EQ(status.DragonTier(), 2);
  EXPECT_EQ(grownTo(4), "fed(4) ");

  E_PROMOTO_STATE = TIER_UP;
  answer(CPacket_DRAGON_TIER_UPGRADE_RES{REFUSED, 3});
  EXPECT_TRUE(confirmRefusal());
  // The 3 in the refused answer is not taken over. The tier is 1 because grownTo(4) sent that
  // along, and the state falls back to LEVEL_UP.
  EXPECT_EQ(std::pair(status.DragonTier(), E_PROMOTO_STATE), std::pair(1, int(LEVEL_UP)));
}

struct DragonWithoutFarm : Dragon {
  // No screens are registered at all, so the handlers find no farm to tell.
  DragonWithoutFarm() : Dragon({}) {}
};

TEST_F(DragonWithoutFarm, StillGrows) {
  E_PROMOTO_STATE = TIER_UP;
  grownTo(2);
  answer(CPacket_DRAGON_LEVEL_UP_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
  EXPECT_EQ(status.DragonLv(), 2);
}

TEST_F(Dragon, SummoningReachesOnlyAMission) {
  struct Mission final : BareScene, SummoningScene {
    void SetSummonDragonInfo(int dragon, int a, int b, int c) override { note("runes", dragon, a, b, c); }
    void SummonDragonEFFECT() override { note("summon"); }
  };
  const CPacket_SUMMON_DRAGON_INFO_NOTIFY runes{5, 0, 1, 2};
  kv_EngineINST->EnterRunning(kv_Make<BareScene>(), true);
  // A scene that is no SummoningScene gets nothing; the text here is the log line alone.
  EXPECT_EQ(answer(runes), " SUMMON DRAGON INFO NOTIFY  :  5 0 1 2 ");
  EXPECT_EQ(answer(CPacket_SUMMON_DRAGON_NOTIFY{2}), " SUMMON DRAGON_NOTIFY    2 ");

  kv_EngineINST->LeaveRunning();
  kv_EngineINST->EnterRunning(kv_Make<Mission>(), true);
  // The log line comes first in the notes, hence the look at the end only.
  EXPECT_TRUE(answer(runes).ends_with("runes(5,0,1,2) "));
  EXPECT_TRUE(answer(CPacket_SUMMON_DRAGON_NOTIFY{2}).ends_with("summon() "));
  EXPECT_FALSE(answer(CPacket_SUMMON_DRAGON_NOTIFY{3}).ends_with("summon() "));
  answer(CPacket_SUMMON_DRAGON_RES{REFUSED});
  EXPECT_TRUE(confirmRefusal());
}

}  // namespace
