/*
 * Checks the mixing of sounds by their samples. A SoundRecorder takes the place of the device, so
 * sound time passes only as take() draws samples, while the callbacks for ended sounds come as the
 * loop turns. The last test goes without a recorder and plays in real time.
 */
#include "platform/sound.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "platform/clock.h"
#include "platform/workers.h"
#include "support/turns.h"

using namespace platform;

namespace {

kv_Ref<Sound> soundOf(const Samples& samples) {
  auto sound = kv_Make<Sound>();
  sound->load(std::make_shared<SoundBuffers>(samples));
  return sound;
}

// At 8000 samples a second, MS is 8 samples, so a sound of 100 ms has 800 on each side.
constexpr int RATE = 8000, MS = RATE / 1000;

// 100 ms that stay at one loudness on each side.
const Samples STEADY{RATE, std::vector<std::int16_t>(100 * MS, 8000), std::vector<std::int16_t>(100 * MS, 4000)};

// What is heard once it has settled, left and right.
std::string heard(SoundRecorder& recorder) {
  // 250 ms outlast the sound of 100 ms, so only looped channels are still heard. Left and right
  // alternate, so the last two samples are the latest pair.
  const auto samples = recorder.take(250 * MS);
  // Rounds to the nearest hundred, which forgives small errors in the mix: 3960 gives (3960 + 50)
  // / 100 = 40.
  const auto hundreds = [](int sample) { return std::to_string((sample + 50) / 100); };
  return hundreds(samples[samples.size() - 2]) + "/" + hundreds(samples.back());
}

TEST(Sound, ChannelsHaveTheirOwnVolumeAndPan) {
  SoundRecorder recorder(RATE);
  const auto sound = soundOf(STEADY);
  const auto first = SoundChannel::play(sound, {.loop = true});
  EXPECT_EQ(heard(recorder), "80/40");
  EXPECT_GT(std::ranges::min(recorder.take(250 * MS)), 3900);  // no gap between the laps
  // Panning to the left by half leaves the left side alone and halves the right one, from 40 to
  // 20.
  first->setPan(-0.5);
  EXPECT_EQ(heard(recorder), "80/20");
  first->setVolume(0.5);
  EXPECT_EQ(heard(recorder), "40/10");
  // Panned fully right at half volume, the second channel adds 0/20 to the first one's 40/10.
  const auto second = SoundChannel::play(sound, {.loop = true, .volume = 0.5, .pan = 1});
  EXPECT_EQ(heard(recorder), "40/30");
  setSoundVolume(0.5);
  EXPECT_EQ(heard(recorder), "20/15");
  setSoundVolume(1);
  first->stop();
  EXPECT_EQ(heard(recorder), "0/20");
  sound->dispose();
  EXPECT_EQ(heard(recorder), "0/0");
  EXPECT_FALSE(second->isPlaying());
  EXPECT_EQ(SoundChannel::play(sound, {}), nullptr);
}

TEST(Sound, EndsAreToldOnce) {
  SoundRecorder recorder(RATE);
  const auto sound = soundOf(STEADY);
  std::string ended;
  const auto play = [&](char name, const SoundChannel::Options& options) {
    return SoundChannel::play(sound, options, [&ended, name] { ended += name; });
  };
  const auto whole = play('a', {}), looped = play('b', {.loop = true}), stopped = play('c', {});
  // With 40 ms left to play, this one ends within the first 50 ms taken, before all others.
  play('d', {.startMs = 60});
  // A start at the very end leaves nothing to play, so there is no channel and no callback.
  EXPECT_EQ(play('e', {.startMs = 100}), nullptr);
  recorder.take(50 * MS);
  EXPECT_NEAR(whole->positionMs(), 50, 1);
  // A channel that is stopped by hand doesn't tell of an end: 'c' never appears.
  stopped->stop();
  EXPECT_TRUE(turnsUntil([&] { return ended == "d"; }));
  recorder.take(100 * MS);
  EXPECT_TRUE(turnsUntil([&] { return ended == "da"; }));
  recorder.take(20 * MS);
  turnsUntil([&, until = nowMs() + 60] { return nowMs() > until; });
  recorder.take(80 * MS);
  EXPECT_TRUE(turnsUntil([&] { return ended == "dab"; }));  // the loop has come round
  EXPECT_FALSE(whole->isPlaying());
  // 50 + 100 + 20 + 80 = 250 ms have been taken, which is 50 ms into the third lap.
  EXPECT_NEAR(looped->positionMs(), 50, 1);
}

TEST(Sound, OfABatchOnlyTheOutcomeIsHeard) {
  SoundRecorder recorder(RATE);
  const auto sound = soundOf(STEADY);
  kv_Ref<SoundChannel> channel;
  {
    const SoundBatch batch;
    channel = SoundChannel::play(sound, {.startMs = 130, .loop = true});
    EXPECT_EQ(heard(recorder), "0/0");
    // A looped start past the end wraps around: 130 ms in a sound of 100 ms is 30 ms.
    EXPECT_EQ(channel->positionMs(), 30);
    channel->setVolume(0.25);
  }
  // A quarter of 8000 is 2000. A louder sample would mean that the full volume was heard before
  // the batch ended.
  EXPECT_LE(std::ranges::max(recorder.take(50 * MS)), 2050);
  {
    const SoundBatch batch;
    channel->setVolume(1);
    // Still a quarter of 80/40, since the full volume waits for the end of the batch.
    EXPECT_EQ(heard(recorder), "20/10");
    // A volume that is no number counts as silence.
    channel->setVolume(NAN);
  }
  EXPECT_EQ(heard(recorder), "0/0");
}

// This machine may have a sound card or none. The first sound opens the device, on a worker.
TEST(Sound, PlaysWithoutASoundCard) {
  const auto sound = kv_Make<Sound>();
  inBackground<std::shared_ptr<SoundBuffers>>([] { return std::make_shared<SoundBuffers>(STEADY); },
                                              [&](auto& buffers) { sound->load(buffers); });
  ASSERT_TRUE(turnsUntil([&] { return sound->lengthMs() > 0; }));
  bool hasEnded = false;
  const auto channel = SoundChannel::play(sound, {.volume = 0}, [&] { hasEnded = true; });
  ASSERT_TRUE(channel);
  EXPECT_TRUE(turnsUntil([&] { return hasEnded; }));
}

}  // namespace
