/*
 * Plays a town scene in a scripted client, records its sound output and measures how loud it is,
 * so that what can be heard is checked and not just the sound manager's state. listen() steps the
 * client while it sums up the samples, and gainOf() sets that against the decoded piece. The one
 * test is a single long sequence: volumes, stopped ambiences and paused pieces carry over from
 * part to part, until end() and start() begin a new client.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "data/data_factory.h"
#include "files/local_storage.h"
#include "files/pack_factory.h"
#include "gallery/small_scene.h"
#include "sound/bgm_player.h"
#include "sound/bgm_scene.h"
#include "sound/effect_players.h"
#include "support/robot/robot.h"
#include "world/maps/world.h"
#include "world/maps/world_bg_sound.h"
#include "world/maps/world_env.h"

namespace {

using Manager = kv_SoundManager;

constexpr int RATE = 44100;
constexpr int WORLD_MAP = 35, CALL = 65537, HIT = 131084;

// As every running scene, it has the music while no screen wants it.
struct Town final : SmallScene, kv_IBGMScene {
  void OnEnteringBgmScene() override { World()->BgSound()->PlayAtAll(0); }
  void OnLeavingBgmScene() override { World()->BgSound()->StopAtAll(); }
};

struct ScreenWithMusic final : kv_IBase, kv_IBGMScene {
  void OnEnteringBgmScene() override { kv_PlayerUIBgm::INST().PlayWithUISoundInfo(WORLD_MAP); }
  // Pausing rather than stopping keeps the place in the piece, which the test reads again once the
  // screen is back.
  void OnLeavingBgmScene() override { kv_PlayerUIBgm::INST().Pause(); }
};

// Root mean squares, of a full scale of 32768.
struct Loudness {
  double left = 0, right = 0;
  double both() const { return std::hypot(left, right); }
};

struct SoundJourney : testing::Test {
  static constexpr double SILENT = 2, AUDIBLE = 50;

  void start() {
    robot.start();
    town = kv_Make<Town>();
    robot.client().EnterRunning(town, true);
    ASSERT_TRUE(town->openSector("brookhollow"));
    EXPECT_LT(listen(100).both(), SILENT);
    kv_BGMSceneMgr::INST().Enter(town.get());
    listen(100);
  }

  void end() {
    // The exchange empties town, so a further end() does not leave the running scene a second
    // time.
    if (std::exchange(town, nullptr)) robot.client().LeaveRunning();
    robot.end();
  }
  void TearDown() override { end(); }

  // The samples come interleaved, the even ones for the left ear. Whole frames are taken until ms
  // is reached, but the mean divides by ms itself, so ms has to be a multiple of Robot::FRAME_MS
  // for an exact result.
  Loudness listen(int ms) {
    Loudness sums;
    for (int passed = 0; passed < ms; passed += Robot::FRAME_MS) {
      const auto samples = recorder.take(RATE * Robot::FRAME_MS / 1000);
      for (std::size_t i = 0; i < samples.size(); ++i)
        (i % 2 ? sums.right : sums.left) += double(samples[i]) * samples[i];
      robot.step();
    }
    const double count = RATE * (ms / 1000.0);
    return {std::sqrt(sums.left / count), std::sqrt(sums.right / count)};
  }

  static double position(const kv_PlayerBgm& player) {
    const auto* channel = Manager::INST->GetSoundChannelInfo(player.GetActiveId());
    return channel ? channel->position() : -1;
  }

  // How loud the next while is, against that stretch of the piece's file. Only if this piece alone is heard, and from
  // that place, is it the piece's volume.
  double gainOf(int piece, double fromMs, int ms) {
    const auto file = kv_PackFactory::INST().OpenFile(kv_DataFactory::SoundList().Get(std::uint32_t(piece))->resource);
    auto [known, isNew] = files.try_emplace(piece);
    if (isNew) known->second = platform::decodeMp3(*file.bytes);
    const platform::Samples& samples = known->second;
    const auto first = std::size_t(fromMs * samples.rate / 1000), count = std::size_t(ms * samples.rate / 1000);
    double sum = 0;
    // A mono file counts its one channel for both ears, and the index wraps round at the end of
    // the piece, as music that loops does.
    for (const auto* ear : {&samples.left, samples.right.empty() ? &samples.left : &samples.right})
      for (std::size_t i = first; i < first + count; ++i) sum += std::pow((*ear)[i % ear->size()], 2);
    return listen(ms).both() / std::sqrt(sum / double(count));
  }
  double townMusic(int ms) {
    return gainOf(int(town->World()->Environment()->file().music), position(kv_PlayerBgm::INST()), ms);
  }

  Loudness hitAt(double dx) {
    const auto point = town->World()->CenterPos() + kv_Vector3D{dx, 0};
    EXPECT_NE(kv_PlayerWorldSe::Play(HIT, false, point), -1);
    return listen(600);
  }

  platform::SoundRecorder recorder{RATE};
  Robot robot{{.width = 64, .height = 36}};
  kv_Ref<Town> town;
  std::map<int, platform::Samples> files;
};

TEST_F(SoundJourney, FromTheTownsMusicToSilenceAfterARestart) {
  ASSERT_NO_FATAL_FAILURE(start());
  const auto setVolume = [](int category, double volume) { Manager::INST->ChangeCategoryVolume(category, volume); };

  // The ambience alone, then effects alone: left, right, and out of reach.
  setVolume(Manager::BGM, 0), listen(100);
  EXPECT_GT(listen(2000).both(), AUDIBLE);
  const std::vector<int> ambiences = Manager::INST->GetActiveIdListByCategory(Manager::SE).value();
  for (const int id : ambiences) Manager::INST->Stop(id);
  listen(100);
  const Loudness left = hitAt(-700), right = hitAt(700), far = hitAt(1500);
  // The ear farther from the source has to be audible too, or the ratio below would compare mere
  // noise.
  EXPECT_GT(left.right, AUDIBLE);
  EXPECT_NEAR(left.left / left.right, 2, 0.1);
  EXPECT_NEAR(right.right / right.left, 2, 0.1);
  EXPECT_LT(far.both(), SILENT);

  // The music alone, which makes room for a voice.
  setVolume(Manager::BGM, 1), listen(100);
  EXPECT_NEAR(townMusic(500), 1, 0.05);
  bool hasSpoken = false;
  kv_PlayerSe::Play(CALL, nullptr, [&](auto&) { hasSpoken = true; });
  // The voice is in the mix as well, so the figure rises above the music's own 1. After 900 ms
  // more it has ended, and the music is still held at 0.4 before it recovers.
  EXPECT_GT(townMusic(300), 1.1);
  listen(900);
  EXPECT_TRUE(hasSpoken);
  EXPECT_NEAR(townMusic(1000), 0.4, 0.03);
  listen(1200);
  EXPECT_NEAR(townMusic(500), 1, 0.05);

  // A screen's piece takes over, hands back, and later goes on where it paused.
  const auto screen = kv_Make<ScreenWithMusic>();
  kv_BGMSceneMgr::INST().Enter(screen.get()), listen(100);
  EXPECT_NEAR(gainOf(WORLD_MAP, position(kv_PlayerUIBgm::INST()), 1500), 1, 0.05);
  const double leftAt = position(kv_PlayerUIBgm::INST());
  kv_BGMSceneMgr::INST().Leave(screen.get()), listen(300);
  EXPECT_FALSE(Manager::INST->GetActiveIdListByCategory(Manager::SE)->empty());
  // gainOf() needs the music alone, but with the town's return there are ambiences again.
  setVolume(Manager::SE, 0), listen(100);
  EXPECT_NEAR(townMusic(500), 1, 0.05);
  kv_BGMSceneMgr::INST().Enter(screen.get()), listen(100);
  // The piece played on for the waiting time after its scene was left, stood still, and has run
  // again for at most the last 100 ms: 60 with a tolerance of 40 allows 20 to 100.
  EXPECT_NEAR(position(kv_PlayerUIBgm::INST()), leftAt + kv_BGMSceneMgr::REVERVED_WAIT_TIME + 60, 40);
  EXPECT_NEAR(gainOf(WORLD_MAP, position(kv_PlayerUIBgm::INST()), 500), 1, 0.05);
  kv_BGMSceneMgr::INST().Leave(screen.get()), listen(1000);

  // Faded out, it stays silent while a loading screen moves its category.
  kv_PlayerBgm::INST().FadeOut(1000), listen(400);
  // This window covers 400 to 600 ms of a fade that takes 1000, so on average half the volume is
  // left.
  EXPECT_NEAR(townMusic(200), 0.5, 0.1);
  listen(500);
  for (const double volume : {0.5, 0.0, 0.5, 1.0}) {
    setVolume(Manager::BGM, volume);
    EXPECT_LT(listen(100).both(), SILENT);
  }

  // Switched off as the options do it, and the client ends at once.
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_BGM, 0, false);
  Manager::INST->SetListVolume();
  kv_PlayerSe::SetMute(true), kv_PlayerBgm::INST().SetMute(true);  // which the next client does not inherit
  end();
  ASSERT_NO_FATAL_FAILURE(start());
  EXPECT_GT(listen(2000).both(), AUDIBLE);
  setVolume(Manager::SE, 0), listen(100);
  EXPECT_LT(listen(500).both(), SILENT);
  // Turning up the category is enough to bring the music back at full volume, so it was running
  // unheard, and the mute set before the restart is gone.
  setVolume(Manager::BGM, 1), listen(100);
  EXPECT_NEAR(townMusic(500), 1, 0.05);
  EXPECT_NE(kv_PlayerSe::Play(HIT), -1);
}

}  // namespace
