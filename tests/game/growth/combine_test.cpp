/*
 * Plays the combine page through a robot that taps, waits and takes pictures, with a sample server
 * behind it. One test walks from the choice of a target through the materials, the cut and the
 * result, and back to the page. The others open single screens, push packets or feed answers
 * straight in. Fellows are prepared with stored() before a page opens, and known() is compared
 * with stored() once the server has answered.
 */
#include "effect/effect_mgr.h"
#include "game/growth/combine/combine_screen.h"
#include "game/growth/growth_stage.h"
#include "player/buff_models.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/shop_messages.h"
#include "sound/sound_manager.h"

namespace {

using Id = UIFileCID;

struct Combine : GrowthStage {
  // A fellow without a row in the picker gives a negative row number, so this tells who is on
  // offer without scrolling or tapping.
  bool lists(UIFileCID picker, int number) {
    return pickerRowOf(ListHand(robot, {picker, "list_fellow"}).control(), std::uint32_t(number)) >= 0;
  }
};

// Odile of the party and two Brams teach a third, who rises by several levels. A fourth can learn no more.
TEST_F(Combine, TheWholeWayFromTheMenuToOnceMoreAndBack) {
  stored(100)->m_sLevel = 2, stored(100)->m_unExp = 70;
  // At level 20 fellow 103 is missing among the targets but still on offer as material; both
  // pickers are checked for it below.
  stored(103)->m_sLevel = 20;
  robot.open(Id::Combine);
  robot.wait(300);
  robot.picture("nobody");
  robot.tap(Id::Combine, "btn_target_input");
  pick(Id::Combine_Target, {100});
  robot.picture("target");
  EXPECT_FALSE(lists(Id::Combine_Target, 103));
  confirm(Id::Combine_Target);
  robot.wait(300);
  robot.picture("chosen");
  ListHand(robot, {Id::Combine, "list_consume_fellow"}).tap(0, "btn_input");
  pick(Id::Combine_Consume, {});
  robot.picture("empty_slots");
  EXPECT_TRUE(lists(Id::Combine_Consume, 103));
  // The chosen target must not be offered as its own material.
  EXPECT_FALSE(lists(Id::Combine_Consume, 100));
  pick(Id::Combine_Consume, {2, 101, 102});
  robot.picture("materials");
  confirm(Id::Combine_Consume);
  robot.wait(300);
  robot.picture("ready");
  robot.tap(Id::Combine, "btn_confirm");
  // Two questions follow one another here, and the request waits for a yes to both.
  answerYes();
  answerYes();
  robot.until([&] { return robot.isOpen(Id::Combine_Cut); });
  robot.until([] { return kv_SoundManager::INST->GetActiveIdBySoundCID(196707) != -1; });  // which a skip fades out
  for (const char* const name : {"cut_begins", "cut_goes_on"}) robot.wait(450), robot.picture(name);
  robot.wait(1200);
  robot.picture("cut_is_complete");
  robot.until([&] { return robot.isOpen(Id::Combine_Result); });
  robot.wait(400);
  robot.picture("result");
  EXPECT_EQ(known(), stored());
  robot.tap(Id::Combine_Result, "btn_continue");
  robot.wait(400);
  robot.picture("continued");
}

TEST_F(Combine, TheResultCelebratesWhoRisesFromTheSecondLevelOn) {
  stored(100)->m_sLevel = 3, stored(100)->m_unExp = 150;
  robot.open(Id::Combine);
  // The fellow now stands at level 3 with 150. From 0 it rose out of the first level, which is not
  // celebrated; 70 lies in the second level, so that rise is; 140 lies in the third already, so no
  // level was gained.
  const std::pair<unsigned, bool> formerExp[] = {{0, false}, {70, true}, {140, false}};
  for (const auto& [exp, isCelebrated] : formerExp) {
    kv_UIMgr::INST->ckey_active<Combine_Result_UI>(Id::Combine_Result, kv_UIMgr::INST, [&](auto& result) {
      result.show({.fellow = FIRST + 100, .expBefore = exp});
    });
    robot.wait(400);
    EXPECT_EQ(kv_EffectMgr::INST->IsHasOwner(&robot.control({Id::Combine_Result, "group_content"})), isCelebrated)
        << exp;
    robot.tap(Id::Combine_Result, "btn_close");
    // The next round needs a closed result, or it would find the effect and the window of this
    // one.
    robot.until([&] { return !robot.isOpen(Id::Combine_Result); });
  }
}

// So does the title of the other pages that have one.
TEST_F(Combine, TheTitleFollowsABonusThatBeginsOrEndsMeanwhile) {
  const std::pair<Id, int> pages[] = {{Id::Combine, kv_BuffModel::COMBINATION},
                                      {Id::Reinforce, kv_BuffModel::REINFORCEMENT},
                                      {Id::DragonFarm, kv_BuffModel::DRAGON_FARM}};
  for (const auto& [page, buff] : pages) {
    robot.open(page);
    robot.wait(300);
    // The bonus begins and ends while the page stays open, so the title has to react to the notify
    // and not just to opening.
    for (const int bonus : {2000, 0}) {
      robot.server.push("veteran", CPacket_UPDATE_BUFF_NOTIFY{{{buff, bonus}}});
      robot.server.settle();
      robot.wait(200);
      EXPECT_EQ(robot.sees(page, "label_buff_title"), bonus > 0) << int(page);
    }
    robot.goToRoot();
  }
}

TEST_F(Combine, AnswersThatMakeNoSenseCrashNothing) {
  constexpr int MOST = std::numeric_limits<int>::max();
  const std::uint32_t odile = FIRST + 2;
  // The level of 30000 in the third answer reaches a label, so this trouble is announced before it
  // happens.
  for (const char* const text : {"Lv30000", "/7920"}) robot.expect(Trouble::LABEL, text);
  robot.open(Id::Combine);
  auto& screen = *kv_OpenScreen<Combine_UI>(Id::Combine);
  // The last answer names the same fellow as the one who rises and as one who is removed.
  receive<CPacket_FELLOW_BASE_LEVEL_UP_RES>(
      {{"an unknown fellow", {.m_FellowUID = 77, .m_nBaseLevel = 2}, false},
       {"less than nothing", {.m_FellowUID = odile, .m_nBaseLevel = 0, .m_nBaseExp = -5}, true},
       {"a high level", {.m_FellowUID = odile, .m_nBaseLevel = 30000, .m_nBaseExp = MOST}, true},
       {"it is used up itself", {.m_FellowUID = odile, .m_nBaseLevel = 2, .m_RemovedFellowVec = {{odile}}}, false}},
      screen, [&] { screen.OnSendCombine({}); }, Id::Combine_Cut, Id::Combine_Result);
}

}  // namespace
