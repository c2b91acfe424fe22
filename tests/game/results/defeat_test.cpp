/*
 * Plays missions against the virtual server to see what follows a defeat, or a victory in a
 * mission cleared before: the offer of another run, and the ways from it into a new run or back to
 * town. A run is ended by taps, by a retire request or by messages pushed from the server; the
 * helpers then wait for the offer and for the next run. Requests are counted in the server's log,
 * which a test may read and drop first so that older ones don't count. The last test repeats runs
 * and compares scenes, screens and memory between them.
 */
#include <atomic>
#ifdef SANITIZED
#include <sanitizer/allocator_interface.h>
#endif

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/world/story_tables.h"
#include "engine/core_engine.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/places/mission_requests.h"
#include "game/results/mission_end_layer.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "rules/missions/mission_helper.h"
#include "support/changed_row.h"
#include "support/journeys/living_layers.h"
#include "support/journeys/mission_robot.h"
#include "support/robot/middle.h"
#include "vserver/virtual_server.h"

namespace {

// Of what is allocated while one lives. Textures don't count: which of them are loaded is chance.
class SmallBlocks {
 public:
  // The counter is shared by the whole process, so a new object sets it back to 0, and two at a
  // time would spoil each other's numbers. The hooks are installed once and stay. Without
  // SANITIZED there are none, and size() remains 0.
  SmallBlocks() {
    bytes = 0;
#ifdef SANITIZED
    [[maybe_unused]] static const int once =
        __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t size) { count(size, 1); },
                                                  [](const volatile void* block) {
                                                    if (block) count(__sanitizer_get_allocated_size(block), -1);
                                                  });
#endif
  }
  std::int64_t size() const { return bytes; }

 private:
  // Blocks of 1,000,000 bytes or more are left out both when taken and when freed, which keeps the
  // sum balanced. What was allocated before the reset is still subtracted when it is freed, so the
  // sum can fall below 0.
  static void count(std::size_t size, int sign) {
    if (size < 1'000'000) bytes += sign * std::int64_t(size);
  }
  static inline std::atomic<std::int64_t> bytes;
};

// Asks for the scene at depth 0, 1, 2 and so on until there is none; with three on the stack the
// loop ends at 3.
int livingScenes() {
  int count = 0;
  while (kv_EngineINST->FindFromTop(std::size_t(count))) ++count;
  return count;
}

struct Defeat : testing::Test {
  explicit Defeat(const RigOptions& options = {}) : robot(options) {}
  int& energy() { return robot.server.account("veteran").m_User.m_StatusInfo.m_sEnergy; }

  void giveUpByTaps() {
    robot.back();
    robot.tap(UIFileCID::MissionBrief, "btn_stop_mission");
    robot.tap("OK");
    robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Lose); });
  }
  // In long frames.
  void await(const std::function<bool()>& condition) {
    // Gives up after 200 steps, 20000 in all, and leaves the last word to until, so a condition
    // that is still false is not taken for met.
    for (int frames = 0; frames < 200 && !condition(); ++frames) robot.rig().step(100);
    robot.until(condition);
  }
  void awaitOffer() {
    await([&] { return robot.sees("Once more?"); });
  }
  void awaitRun() {
    // running() comes first, since the scene is only asked once the step of the mission exists.
    // The brief can be confirmed when the run has begun, is open and no loading bar is left.
    await([] {
      return Step_MissionPlay::running() && MissionRobot::scene().GetSceneState() == Step_MissionPlay::STATE_BEGUN &&
             MissionRobot::scene().isRunOpen() && !qd_LoadingBarHelper::NowLoading();
    });
    robot.confirmBrief();
  }
  // Two presses, as fast as a finger can.
  void tapTwice(const std::string& text) {
    // Found once, before the first press, because that press may already take the text away.
    const kv_Point middle = middleOf(robot, text);
    robot.tapAt(middle), robot.tapAt(middle);
  }
  int sent(const std::string& request) {
    const std::string log = robot.server.log();
    int count = 0;
    // Looks for parts of the log, so a request whose name contains the given one would count too.
    for (std::size_t at = log.find(request); at != log.npos; at = log.find(request, at + 1)) ++count;
    return count;
  }

  MissionRobot robot;
};

TEST_F(Defeat, WhoGivesUpMayTryAgainOnceThereIsEnergyOrGoHome) {
  // So little that the offer leads to a recharge before another run.
  energy() = 4;
  robot.begin("forest_01");
  giveUpByTaps();
  robot.wait(1500);
  robot.picture("defeat");
  // The server has dropped the mission while the result is still shown, before the player chooses
  // anything.
  EXPECT_FALSE(vs_VirtualServer::INST().MissionStage());
  EXPECT_FALSE(robot.isOpen(UIFileCID::Skill));
  awaitOffer();
  robot.picture("too little energy");
  EXPECT_TRUE(robot.sees("Wolf wood"));

  robot.tap("Again");
  robot.wait(500);
  robot.picture("recharge");
  robot.tap("Recharge");
  robot.wait(500);
  robot.picture("price");
  robot.tap("Fill up");
  // The client's own number has to rise, not just the server's, before the offer can let the
  // player go on.
  robot.until([] { return kv_UserDB::UserStatusModel().Energy() > 4; });
  robot.wait(500);
  robot.picture("recharged");
  EXPECT_FALSE(robot.sees(UIFileCID::EnergyGauge, "panel_energyGagefill"));

  // Read and dropped, so that the count below covers the two presses only.
  robot.server.log();
  tapTwice("Again");
  awaitRun();
  EXPECT_EQ(sent("CHECK_REQUIRE_MISSION_EX_REQ"), 1);
  EXPECT_FALSE(MissionEndLayer::isOnStack());
  robot.picture("again");

  // So does who wins what was cleared before.
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; });
  // Called directly, in place of a walk through the pages of the result.
  Step_MissionResult_Success::OnExitMission(std::uint32_t(robot.idOf("forest_01")));
  awaitOffer();
  robot.wait(800);
  robot.picture("after a victory");
  robot.server.log();
  robot.back();
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(sent("GOTO_HOMETOWN_REQ"), 1);
  EXPECT_FALSE(MissionEndLayer::isOnStack());
  robot.wait(500);
  robot.picture("home");
}

// Which has lifted the black between the results and the offer.
TEST_F(Defeat, AStoryAtTheEndGoesBeforeTheOfferOfAnotherRun) {
  robot.begin("forest_01");
  // Makes the mission count as cleared before, without which a victory would not lead to the
  // offer.
  kv_MissionHelper::SetPrevClearMission(robot.idOf("forest_01"));
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("who_drinks")));
  // Ties the story to this mission, so that leaving the result has one to play.
  scene->m_OpenPlace.m_Target = "forest_01";
  robot.win();
  robot.until([] { return Step_MissionResult_Success::onStack() != nullptr; });
  Step_MissionResult_Success::OnExitMission(std::uint32_t(robot.idOf("forest_01")));
  robot.skipStory();
  awaitOffer();
  robot.tap("Home");
  robot.awaitHome();
}

struct DefeatOnAPhone : Defeat {  // which connects again by itself
  DefeatOnAPhone() : Defeat({.phone = true}) {}
};

TEST_F(DefeatOnAPhone, NobodyIsStuckWhereTheServerIsLostOrRefuses) {
  robot.begin("forest_01");
  kv_MissionHelper::Send_MISSION_RETIRE_REQ(robot.idOf("forest_01"), MissionEndReasonType::PCGiveUp);
  awaitOffer();
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().dropBefore();
  robot.tap("Again");
  // First the loss has to be noticed, then mended. Waiting for the second condition alone would
  // succeed at once, as it also holds before the connection breaks.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  awaitOffer();
  robot.picture("connected again");

  // A refusal, unlike a lost connection, does not bring the offer back: the player reads why and
  // stands in the hometown, after a single request to go there.
  robot.server.next<CPacket_CHECK_REQUIRE_MISSION_EX_REQ>().refuse<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(-32021);
  robot.server.log();
  robot.tap("Again");
  await([&] { return robot.sees("This mission is not open to you."); });
  EXPECT_TRUE(Step_Hometown::running());
  EXPECT_EQ(sent("GOTO_HOMETOWN_REQ"), 1);
}

TEST_F(Defeat, LeadsBackToTheMetropolisFromAMultiMission) {
  robot.begin("forest_01");
  robot.scene().SetMultiMode();
  // The virtual mission is taken away and the server's two messages are pushed by hand, so the
  // defeat comes without any request of the client.
  vs_VirtualServer::INST().DestoryMission();
  robot.server.push("veteran", CPacket_MISSION_RETIRE_RES{});
  robot.server.push("veteran", CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Fail});
  robot.until([&] { return robot.isOpen(UIFileCID::MissionResult_Lose); });
  // Nothing is tapped here: the lost result leads to the metropolis by itself.
  await([] { return Step_MetroPolis::running() && !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(sent("GOTO_METROPOLIS_REQ"), 1);
  EXPECT_FALSE(MissionEndLayer::isOnStack());
}

TEST_F(Defeat, TenRunsInARowLeaveNothingBehind) {
  const ChangedRow keepsWait(&kv_ConstVars::MISSIONRESULT_FAIL_TIME_WAIT);
  kv_ConstVars::MISSIONRESULT_FAIL_TIME_WAIT = 100;
  // Has to last for the nine further runs, as the loop has no step that recharges.
  energy() = 40;
  robot.begin("forest_01");
  std::vector<int> layers, screens;
  // Starts after the first run was loaded, so that run's earlier blocks are missing from the sum
  // but are subtracted when freed. This is one reason not to compare with bytes[0].
  const SmallBlocks blocks;
  std::vector<std::int64_t> bytes;
  for (int run = 1;; ++run) {
    robot.rig().step(100);
    EXPECT_TRUE(robot.sees(UIFileCID::Skill, ""));
    EXPECT_TRUE(robot.sees("Clear the wood"));
    layers.push_back(livingScenes());
    screens.push_back(livingLayers());
    bytes.push_back(blocks.size());
    if (run == 10) break;
    // Runs 2 and 6 are won and the others given up; the tenth is only measured, as the loop ends
    // before it.
    if (run % 4 != 2) {
      kv_MissionHelper::Send_MISSION_RETIRE_REQ(robot.idOf("forest_01"), MissionEndReasonType::PCGiveUp);
    } else {
      robot.win();
      await([&] { return robot.isOpen(UIFileCID::RewardResult_Exp); });
      Step_MissionResult_Success::OnExitMission(std::uint32_t(robot.idOf("forest_01")));
    }
    awaitOffer();
    robot.tap("Again");
    awaitRun();
  }
  robot.picture("tenth");
  EXPECT_EQ(layers, std::vector(10, layers[0]));
  EXPECT_EQ(screens, std::vector(10, screens[0]));
  constexpr std::int64_t NOISE = 3'000'000;  // in six runs, each of whose own objects take megabytes
  // bytes[3] is taken at the start of run 4, after a defeat, a victory and a defeat; bytes[9]
  // follows six runs later.
  EXPECT_LT(bytes[9], bytes[3] + NOISE) << "a defeat and a victory have filled the pools";
}

}  // namespace
