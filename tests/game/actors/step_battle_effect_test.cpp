// The cut-in over a battle. Whatever ends it, nothing of it stays.

#include "game/actors/step_battle_effect.h"

#include "base/time/time_helper.h"
#include "data/tables/characters/class_tables.h"
#include "engine/core_engine.h"
#include "game/places/step_core_online.h"
#include "player/social/friend_skill_table.h"
#include "protocol/messages/skill_messages.h"
#include "sound/sound_manager.h"
#include "support/stages/actor_stage.h"

namespace {

// The second number is used to show that an effect which cannot be found still calls back.
constexpr int CUT_IN_OF_A_SKILL = 9050, NO_SUCH_EFFECT = 987654;

struct CutIn : testing::Test {
  CutIn() { stage.open(); }

  kv_Ref<Step_BattleEffect> enter() {
    const auto cutIn = kv_Make<Step_BattleEffect>();
    EXPECT_TRUE(kv_EngineINST->Enter(cutIn, true));
    return cutIn;
  }
  // Counts in completed when the darkness runs its full course; a cut-in that is removed early
  // does not count.
  kv_Ref<Step_BattleEffect> darken(int ms, double darkness = 0.8) {
    const auto cutIn = enter();
    cutIn->PlayDarkness(&stage.player(), {}, ms, darkness, [this] { ++completed; });
    return cutIn;
  }
  // Looks twice, right after the end and again 3 seconds later, so that a delayed pause would show
  // as well. IsPaused takes no key here, so a test must first resume whatever it paused itself.
  void expectNothingLeft(const Step_BattleEffect& cutIn, int depthPriority = 0) {
    EXPECT_FALSE(kv_EngineINST->IsExist(&cutIn));
    EXPECT_TRUE(kv_Vars::ViewUI);
    EXPECT_FALSE(qd_TimeHelper::IsPaused());
    EXPECT_FALSE(kv_EngineINST->IsLock_Input());
    EXPECT_EQ(stage.player().DepthPriority(), depthPriority);
    stage.run(3000);  // nothing of it comes later either
    EXPECT_TRUE(cutIn.IsGone());
    EXPECT_FALSE(qd_TimeHelper::IsPaused());
  }

  ActorStage stage;
  int completed = 0;
};

TEST_F(CutIn, DarkensForItsTimeAndLeaves) {
  const auto cutIn = darken(4000);
  EXPECT_EQ(cutIn->darknessAlpha(), 0);
  EXPECT_FALSE(kv_Vars::ViewUI);
  EXPECT_EQ(stage.player().DepthPriority(), -10000);
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);  // which does not lengthen it
  // A darkness of 0.8 gives an alpha of 0.8 * 255 = 204, reached within 700 ms. The steps then add
  // up to 3900, 4500 and 4700 ms: still dark, not yet completed, completed. The fade-out thus
  // comes on top of the 4000 ms asked for.
  stage.run(700);
  EXPECT_EQ(cutIn->darknessAlpha(), 204);
  stage.run(3200);
  EXPECT_EQ(cutIn->state(), int(Step_BattleEffect::DURATION));
  stage.run(600);
  EXPECT_EQ(completed, 0);
  stage.run(200);
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
  EXPECT_EQ(completed, 1);
  expectNothingLeft(*cutIn);
}

TEST_F(CutIn, NeverFlashesClearAndLeavesOnceHoweverShortItIs) {
  const auto dark = darken(2000, 1);
  int before = 0;
  // Each frame is compared with the one before, so a single lighter frame during the fade-in
  // fails. Full darkness ends at 255.
  for (int ms = 0; ms < 1500; ms += stage.frameMs, stage.frame()) {
    EXPECT_GE(dark->darknessAlpha(), before) << ms;
    before = dark->darknessAlpha();
  }
  EXPECT_EQ(before, 255);
  stage.run(1500);

  // 100 ms is shorter than the fade-in, so both fades meet. The cut-in must still be there after
  // 600 ms and be gone after 900. The count is 2 because the first cut-in has completed too.
  const auto brief = darken(100);
  stage.run(600);
  EXPECT_TRUE(kv_EngineINST->IsExist(brief.get())) << "the fade-in must not end the fade-out";
  stage.run(300);
  EXPECT_EQ(completed, 2);
  expectNothingLeft(*brief);
}

TEST_F(CutIn, RemovedAtAnyMomentLeavesNoPauseNoLockAndNoHiddenInterface) {
  // The effect holds the tick paused up to some point between 1200 and 1500 ms, hence the limit of
  // 1300. Even at 2300 ms, past the 2000 asked for, the darkness has not completed, so completed
  // stays 0.
  for (const int ms : {0, 300, 900, 1200, 1500, 2300}) {
    SCOPED_TRACE(ms);
    const auto cutIn = darken(2000);
    cutIn->PlayEffect(CUT_IN_OF_A_SKILL, true, "Rowan", 0, true);
    stage.run(ms);
    EXPECT_EQ(qd_TimeHelper::IsPaused(), ms < 1300);
    kv_EngineINST->Leave(cutIn.get());
    expectNothingLeft(*cutIn);
  }
  EXPECT_EQ(completed, 0);

  const auto cutIn = darken(2000);
  cutIn->PlayEffect(CUT_IN_OF_A_SKILL, false, "", 0, true);
  // Here the place is left and takes the cut-in with it, without a Leave of its own. The hidden
  // interface and the pause are global and would otherwise outlast the battle.
  stage.client().LeaveRunning();
  EXPECT_FALSE(kv_EngineINST->IsExist(cutIn.get()));
  EXPECT_TRUE(kv_Vars::ViewUI);
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
}

TEST_F(CutIn, OfTwoTheLastGivesTheInterfaceBack) {
  // Both cut-ins hide the same interface and pause the same tick. Leaving the first must not undo
  // what the second still needs.
  const auto first = darken(1000), second = darken(2000);
  first->PlayEffect(CUT_IN_OF_A_SKILL, false, "", 0, true);
  second->PlayEffect(CUT_IN_OF_A_SKILL, false, "", 0, true);
  kv_EngineINST->Leave(first.get());
  EXPECT_FALSE(kv_Vars::ViewUI);
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
  kv_EngineINST->Leave(second.get());
  expectNothingLeft(*second);
}

TEST_F(CutIn, FadesAsItsUserTellsItAndCallsBackForBrokenKeys) {
  const auto cutIn = enter();
  std::string log;
  // The player is passed both as the user and in the list, yet must get the old depth back at the
  // end.
  cutIn->PlayFading(&stage.player(), {&stage.player()}, 0.2, 0.7,
                    {cutIn.get(), [&] {
                       log += "dark ";
                       // Key 0 means no effect and does not call back, while a key that is not
                       // found calls back so that whoever waits for it can go on. The fade-out
                       // started last then ends the cut-in.
                       cutIn->PlayEffect_impl(0, [&] { log += "never "; });
                       cutIn->PlayEffect_impl(NO_SUCH_EFFECT, [&] { log += "played "; });
                       cutIn->PlayFading(&stage.player(), {}, 0.2, 0, nullptr, true, Step_BattleEffect::FADE_OUT);
                     }});
  // With key 0 there is nothing to play, so the tick must not be paused either.
  cutIn->PlayEffect(0, true, "", 0, true);
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  stage.run(300);
  EXPECT_EQ(stage.player().DepthPriority(), -10000);
  stage.run(300);
  EXPECT_EQ(log, "dark played ");
  expectNothingLeft(*cutIn);
}

TEST_F(CutIn, AFriendIsHeardButNotThePlayer) {
  constexpr std::uint32_t FRIEND = 0x12000100;
  constexpr int VOICES[] = {65539, 65540};  // a heroine can have either
  const kv_ClassInfoType& row = *stage.player().ClassInfo();
  // The friend has the player's own class, so the same voices would suit both. The silence in the
  // first check therefore comes from who the user is, not from a lack of voices.
  stage.tell(CPacket_FRIEND_SKILL_BEGIN_RES{.m_SkillCID = FriendSkillTable::ConvSkillCID(row.m_Class_Info.m_eClass),
                                            .m_UserUID = FRIEND,
                                            .m_PcCID = stage.player().CID(),
                                            .m_ClassCID = row.m_cidKey,
                                            .m_ClassLevel = 1,
                                            .m_BaseLevel = 1,
                                            .m_Gender = GenderType::Female,
                                            .m_wstrUserName = "Rowan",
                                            .m_UserPos = stage.at({40, 0})});
  ASSERT_TRUE(stage.actor(FRIEND));
  const auto isHeard = [&] {
    return std::ranges::any_of(VOICES, [](int id) { return kv_SoundManager::INST->GetActiveIdBySoundCID(id) != -1; });
  };
  const auto cutIn = darken(500);
  cutIn->PlayFriendSkillVoice();
  EXPECT_FALSE(isHeard());
  // Calling this again on the same cut-in makes the friend its user. The voice may start a little
  // later, so the test waits for it.
  cutIn->PlayDarkness(stage.actor(FRIEND), {}, 500, 0.5);
  cutIn->PlayFriendSkillVoice();
  EXPECT_TRUE(stage.runUntil(isHeard, 1000));
}

// In the pictures the field darkens, the player and a wolf stand out, and a friend speaks.
TEST_F(CutIn, LooksAsItShould) {
  Net_Monster& wolf = stage.addMonster("wolf", {90, 0});
  // This wolf is not in the list given to PlayDarkness, so it shows how the rest of the field
  // darkens.
  stage.addMonster("wolf", {-90, 20});
  const auto cutIn = enter();
  cutIn->PlayDarkness(&stage.player(), {&wolf}, 3000, 0.8);
  cutIn->PlayEffect(CUT_IN_OF_A_SKILL, true, "Rowan", 7700001, true);
  // The pictures are taken 200, 500, 900, 1600 and 3400 ms after the start, the last one past the
  // 3000 ms of darkness.
  for (const int ms : {200, 300, 400, 700, 1800}) stage.run(ms), stage.picture("cut_in");
}

}  // namespace
