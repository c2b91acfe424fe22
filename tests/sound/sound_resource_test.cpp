/*
 * Small MP3 files are made in a temporary folder, decoded, and checked for length and loudness.
 * The first tests call the decoder directly, with sound switched on and off, and the last goes
 * through the resource factory, where paths that differ only in case share one player.
 */
#include "sound/sound_resource.h"

#include <gtest/gtest.h>

#include "files/domain.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "platform/sound_switch.h"
#include "resource/resource_factory.h"
#include "support/turns.h"

namespace {

TEST(SoundResource, Mp3IsDecodedToItsSamples) {
  const FreshFolder folder;
  forgeSounds("tests/sound/tones.sounds.txt", folder.path());
  const platform::Samples tones = platform::decodeMp3(platform::readFile(folder.path() + "/tones.mp3").value());
  EXPECT_EQ(tones.rate, 44100);
  // 8820 samples at 44100 a second are 200 ms.
  EXPECT_EQ(tones.left.size(), 8820u);
  EXPECT_EQ(tones.right.size(), 8820u);
  EXPECT_NEAR(*std::ranges::max_element(tones.left), 16000, 800);
  EXPECT_NEAR(*std::ranges::max_element(tones.right), 8000, 800);
  // Nothing at all, some other format, and a frame header that breaks off after three of its four
  // bytes.
  for (const std::string_view damaged : {"", "RIFF and no MP3", "\xFF\xFB\x90"})
    EXPECT_EQ(platform::decodeMp3(damaged).rate, 0);
}

TEST(SoundDecoder, WhatNobodyHearsIsAsLongAndSilent) {
  const FreshFolder folder;
  forgeSounds("tests/sound/tones.sounds.txt", folder.path());
  const std::string file = platform::readFile(folder.path() + "/tones.mp3").value();
  platform::soundsAreHeard = false;
  const platform::Samples silence = platform::decodeMp3(file);
  // When nobody listens there is one sample for each millisecond, and all of them are zero.
  EXPECT_EQ(std::ranges::count(silence.left, 0), silence.lengthMs());
  EXPECT_EQ(platform::decodeMp3("no sound at all").rate, 0);
  const platform::SoundRecorder recorder(8000);
  EXPECT_EQ(platform::decodeMp3(file).lengthMs(), silence.lengthMs());
  // The switch is global, so it has to be put back for the tests that follow.
  platform::soundsAreHeard = true;
}

TEST(SoundDecoder, HoursOfSilenceAreCut) {
  const std::string frame = "\xFF\xE3\x18\xC0" + std::string(68, '\0');  // 72 ms
  std::string file;
  // Eleven minutes of frames, one more than the ten that are kept.
  for (int frames = 0; frames < 11 * 60 * 1000 / 72; ++frames) file += frame;
  for (const bool isHeard : {true, false}) {
    platform::soundsAreHeard = isHeard;
    EXPECT_NEAR(platform::decodeMp3(file).lengthMs(), 10 * 60 * 1000, 2000);
  }
  platform::soundsAreHeard = true;
}

TEST(SoundResource, AFileHasOnePlayer) {
  const FreshFolder folder;
  kv_DOMAIN::SetFolders(folder.path() + "/", "");
  forgeSounds("tests/sound/tones.sounds.txt", folder.path());
  platform::writeFile(folder.path() + "/noise.mp3", "no sound at all");
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::SOUND] = kv_KindOf<kv_Resource_CoreSound, kv_Resource_Sound>();
  kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);
  platform::SoundRecorder recorder(44100);

  const auto ask = [](const char* path) {
    return kv_ResourceFactory::Create<kv_Resource_Sound>(path, kv_ResourceType::SOUND);
  };
  const auto first = ask("tones.mp3"), noise = ask("noise.mp3"), second = ask("Tones.MP3");
  // Creating only queues the files, and the cores below are used without a check, so the test
  // can't go on before the queue is empty.
  ASSERT_TRUE(turnsUntil([] { return kv_ResourceFactory::IsEmpty(); }));
  EXPECT_EQ(first->Core()->SoundCore(), second->Core()->SoundCore());
  // The keys count up by one for each new player, and a file that can't be decoded gets one too,
  // with a sound of no length.
  EXPECT_EQ(noise->Core()->SoundCore()->Key(), first->Core()->SoundCore()->Key() + 1);
  EXPECT_EQ(noise->Core()->GetLastError(), kv_ResourceError::Decode);
  EXPECT_EQ(noise->Core()->SoundCore()->Sound()->lengthMs(), 0);

  const auto sound = first->Core()->SoundCore()->Sound();
  EXPECT_EQ(sound->lengthMs(), 200);
  const auto channel = platform::SoundChannel::play(sound, {});
  ASSERT_TRUE(channel);
  kv_ResourceFactory::disposeAll();  // what plays goes with its file
  EXPECT_FALSE(channel->isPlaying());
}

}  // namespace
