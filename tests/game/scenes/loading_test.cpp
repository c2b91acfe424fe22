/*
 * Takes the loading screen from its start to its end and watches the callbacks given to
 * StartLoading, the locks on input and drawing, the music, the tip and the smaller indicator. The
 * loaded callbacks run once the screen has come in, and the leaving ones after EndLoading, when
 * the place may be drawn again. The functions are free and work on shared state, so the tests wait
 * with awaitEnd before they judge what a loading has left behind.
 */
#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/client/message_tables.h"
#include "data/text_l10n.h"
#include "files/local_storage.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/loading/semi_loading.h"
#include "game/scenes/popup_helper.h"
#include "platform/display/text_field.h"
#include "platform/gpu/gpu.h"
#include "resource/resource_factory.h"
#include "sound/sound_manager.h"
#include "support/journeys/online_robot.h"

namespace {

using namespace qd_LoadingBarHelper;

struct Loading : testing::Test {
  Loading() { robot.start(); }
  // Makes a callback that appends its word, so one string shows both which callbacks ran and in
  // what order.
  kv_Call<> logs(const std::string& word) {
    return [this, word] { log += word + ' '; };
  }
  // Empties the log as it reads it, so each comparison covers only what ran since the one before.
  std::string takeLog() { return std::exchange(log, {}); }
  void awaitEnd() {
    robot.until([] { return !NowLoading(); });
  }
  std::string tip() {
    // Relies on the loading bar being the last child of the stage; the cast to a reference throws
    // if that is no container.
    const auto& bar = dynamic_cast<platform::DisplayContainer&>(*robot.rig().stage().children().back());
    for (const auto& child : bar.children())
      if (const auto* field = dynamic_cast<platform::TextField*>(child.get())) return field->text();
    return "";
  }
  static double music() { return kv_SoundManager::INST->GetCategoryVolume(kv_SoundManager::BGM); }

  Robot robot;
  std::string log;
};

TEST_F(Loading, RunsWhatIsQueuedWhileItStartsLoadsAndEnds) {
  StartLoading(logs("loaded1"), logs("leaving1"));
  robot.wait(200);
  // The screen is still coming in, so this start joins the first one. The start made inside its
  // loaded callback is not run in the same batch: "inner" appears only later.
  StartLoading([this] { log += "loaded2 ", StartLoading(logs("inner")); }, logs("leaving2"));
  EXPECT_TRUE(robot.client().IsLock_Input());
  EXPECT_FALSE(robot.client().IsLock_Render());

  robot.until([this] { return !log.empty(); });
  EXPECT_EQ(takeLog(), "loaded1 loaded2 ");
  EXPECT_TRUE(robot.client().IsLock_Render());
  robot.wait(2000);
  EXPECT_EQ(takeLog(), "inner ");

  // Started and ended before a single step has passed, this one still gets both callbacks, and its
  // loaded one comes before the leaving ones of all three.
  StartLoading(logs("loaded3"), logs("leaving3"));
  EndLoading();
  robot.step();
  EXPECT_EQ(takeLog(), "loaded3 leaving1 leaving2 leaving3 ");
  EXPECT_FALSE(robot.client().IsLock_Render());

  // A start while the screen is already leaving needs no EndLoading, as both its callbacks run at
  // the end of that leaving. What leaving4 itself starts is kept for the next loading, where
  // "next" turns up.
  StartLoading(logs("loaded4"), [this] { log += "leaving4 ", StartLoading(logs("next")); });
  robot.wait(400);
  EXPECT_EQ(takeLog(), "");
  awaitEnd();
  EXPECT_EQ(takeLog(), "loaded4 leaving4 ");
  EXPECT_EQ(robot.client().GetLockInputTick(), 500);
  EXPECT_FALSE(robot.client().InputDevice()->Pause());

  StartFadeIn([] { FadeOut(); });
  awaitEnd();
  EXPECT_EQ(takeLog(), "next ");
}

TEST_F(Loading, GoesOnAfterACallbackThatThrowsOrWhoseOwnerIsGone) {
  robot.expect(Trouble::FATAL, "DoExecute");
  const auto owner = kv_Make<platform::Notifier>();
  const auto fail = [] { throw std::runtime_error("no place"); };
  // Three starts share one loading: the first throws both times, the second belongs to an owner
  // disposed before it can run and is skipped, and the third must get its two calls regardless.
  StartLoading(fail, fail);
  StartLoading({owner.get(), [this] { log += "gone "; }});
  StartLoading(logs("loaded"), logs("leaving"));
  owner->dispose();
  EndLoading();
  awaitEnd();
  EXPECT_EQ(log, "loaded leaving ");
}

TEST_F(Loading, WaitsForWhatTheNextPlaceHasAskedFor) {
  // The end is asked for at once, yet the reserved event has to arrive before the screen may
  // leave.
  const auto build = [this] { kv_ResourceFactory::ReserveEvent(logs("arrived")), EndLoading(); };
  StartLoading(build, logs("leaving"));
  awaitEnd();
  EXPECT_EQ(log, "arrived leaving ");
}

TEST_F(Loading, EndsByItselfOnlyToUncoverAPopup) {
  EndLoading();  // of none: not kept for the next
  StartLoading();
  // One second passes before the popup opens and fourteen after it, so the screen still covers the
  // place at 15 seconds and has to be gone by 16.5.
  robot.wait(1000);
  PopupHelper::OpenPopupStype1InputString("", "Something is wrong.");
  robot.wait(14000);
  EXPECT_TRUE(robot.client().IsLock_Render());
  robot.wait(1500);
  EXPECT_FALSE(NowLoading());
  robot.tap("OK");

  StartLoading();
  robot.wait(3000);
  EXPECT_TRUE(NowLoading());
}

TEST_F(Loading, FadesTheMusicUnlessItIsSilent) {
  kv_SoundManager::INST->ChangeCategoryVolume(kv_SoundManager::BGM, 0.6);
  StartLoading();
  robot.wait(200);
  // This fits a straight fade over 500 ms: 0.6 * (1 - 200 / 500) = 0.36. After 600 ms nothing is
  // left to hear.
  EXPECT_NEAR(music(), 0.36, 0.001);
  robot.wait(400);
  EXPECT_NEAR(music(), 0, 0.001);
  EndLoading();
  robot.wait(100);
  // The volume from before the loading is back while the screen leaves; only when it has gone does
  // the player's own setting replace it.
  EXPECT_EQ(music(), 0.6);
  awaitEnd();
  EXPECT_EQ(music(), 1);  // there is no player yet

  // Music that was silent beforehand stays at 0, and the end does not raise it to 1 as it did
  // above.
  kv_SoundManager::INST->ChangeCategoryVolume(kv_SoundManager::BGM, 0);
  StartLoading([] { EndLoading(); });
  awaitEnd();
  EXPECT_EQ(music(), 0);
}

TEST(LoadingWithAPlayer, EndsAtHisVolumeWhichIsFullUntilHeHasChosenOne) {
  OnlineRobot robot;
  const auto musicAfterALoading = [&] {
    StartLoading([] { EndLoading(); });
    robot.until([] { return !NowLoading(); });
    return kv_SoundManager::INST->GetCategoryVolume(kv_SoundManager::BGM);
  };
  EXPECT_EQ(musicAfterALoading(), 1);
  // The choice is picked up from the local storage by the next loading; nothing tells the sound
  // manager of it here.
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_SOUND_BGM, 0, 0.25);
  EXPECT_EQ(musicAfterALoading(), 0.25);
}

TEST_F(Loading, ShowsATipOfItsMissionFromTheThirdStartOn) {
  // Puts the loading state back to its beginning, so that starts made by other tests do not count:
  // the first two below show no tip, the third does.
  reset(), init();
  const auto& own = *kv_DataFactory::LoadingTip().Get(101);
  const std::string ownText = kv_TextL10N::INST().Get(std::uint32_t(own.m_nText_TID));
  const auto tipOf = [&](int mission, bool tooltip) {
    StartLoading(nullptr, nullptr, mission, tooltip);
    robot.wait(600);
    const std::string shown = tip();
    if (shown == ownText) robot.picture("tip");
    EndLoading(), awaitEnd();
    return shown;
  };
  EXPECT_EQ(tipOf(0, true), "");
  EXPECT_EQ(tipOf(0, true), "");
  EXPECT_EQ(tipOf(own.m_cidTargetMissionCID, true), ownText);
  // With the flag off there is no tip even after the third start; with it on, even mission -7 gets
  // one.
  EXPECT_EQ(tipOf(0, false), "");
  EXPECT_NE(tipOf(-7, true), "");
}

TEST_F(Loading, TheIndicatorLocksTheInputUntilOneEndOrALoading) {
  robot.wait(600);
  // Starts of the indicator do not add up, so a single end undoes both.
  StartSemiLoading(), StartSemiLoading();
  EXPECT_TRUE(NowSemiLoading() && robot.client().IsLock_Input());
  robot.picture("indicator");
  EndSemiLoading();
  EXPECT_FALSE(NowSemiLoading() || robot.client().IsLock_Input());

  StartSemiLoading();
  // The loading takes the indicator's place. An EndSemiLoading that comes late must not release
  // the input, which the loading now keeps locked.
  StartLoading();
  EXPECT_FALSE(NowSemiLoading());
  EndSemiLoading();
  EXPECT_TRUE(robot.client().IsLock_Input());
}

// As behind the dialog of a phone's store.
TEST_F(Loading, TheIndicatorOutlastsALostContextWhileAnAnswerIsAwaited) {
  // Looks for the object on the stage, apart from what NowSemiLoading says, since the two could
  // disagree after a loss.
  const auto isShown = [this] {
    return std::ranges::any_of(robot.rig().stage().children(),
                               [](const auto& child) { return dynamic_cast<const SemiLoading*>(child.get()); });
  };
  const auto loseContext = [&] {
    platform::GpuContext::current()->lose();
    // Drawing is locked while the client recovers, so the lock has to be seen to come and to go
    // before the result is checked.
    robot.until([this] { return robot.client().IsLock_Render(); });
    robot.until([this] { return !robot.client().IsLock_Render(); });
  };
  robot.wait(600);
  loseContext();
  // A loss alone leaves no indicator behind; only one that was up before it is there again
  // afterwards.
  EXPECT_FALSE(isShown() || NowSemiLoading() || robot.client().IsLock_Input());
  StartSemiLoading();
  loseContext();
  EXPECT_TRUE(isShown() && NowSemiLoading() && robot.client().IsLock_Input());
  EndSemiLoading();
  EXPECT_FALSE(isShown() || robot.client().IsLock_Input());
}

}  // namespace
