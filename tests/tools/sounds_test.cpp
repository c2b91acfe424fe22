/*
 * Forges sounds from short texts and checks the decoded samples for length, loudness and a smooth
 * seam, and the errors for the place they name. forged() does the whole way from text to MP3 for a
 * sound called "a", so its sources must use that name. The last test listens to the forged
 * sample's own sounds instead.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "forge/format.h"
#include "forge/io.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/sound.h"

namespace {

// The file of the source's sound "a".
std::string forged(const std::string& text) {
  const FreshFolder folder;
  writeOrThrow(folder.path() + "/sounds.txt", text);
  forgeSounds(folder.path() + "/sounds.txt", folder.path());
  return readOrThrow(folder.path() + "/a.mp3");
}

// The root of the mean square. Samples become double before they are squared, and there must be at
// least one, or the division has no meaning.
double loudness(std::span<const std::int16_t> samples) {
  double sum = 0;
  for (const double sample : samples) sum += sample * sample;
  return std::sqrt(sum / double(samples.size()));
}

TEST(ForgedSounds, ALoopHasItsExactLengthAndNeitherGapNorJumpAtItsSeam) {
  // Two bars of four beats at 240 a minute last 8 * 0.25 = 2 seconds, which is 64000 samples at
  // 32000 a second. The bell strikes on the last beat, so its sound and echo have to run across
  // the seam.
  const std::string source = "piece a tempo=240 echo=0.3\n pad | C3+G3 | E3 - |\n bell | . . . C4 |";
  const std::string file = forged(source);
  EXPECT_EQ(forged(source), file);
  const auto samples = platform::decodeMp3(file).left;
  ASSERT_EQ(samples.size(), 2 * 32000u);
  int steepest = 0;
  // The steepest step well inside the sound is the measure for the seam, where the last sample is
  // followed by the first. The ends are left out so that a jump there can't raise its own limit.
  for (std::size_t i = 1000; i < samples.size() - 1000; ++i)
    steepest = std::max(steepest, std::abs(samples[i] - samples[i - 1]));
  EXPECT_LE(std::abs(samples.front() - samples.back()), steepest);
  EXPECT_NEAR(loudness(std::span(samples).first(1000)) / loudness(std::span(samples).last(1000)), 1, 0.4);
}

TEST(ForgedSounds, MistakesAreToldWithTheirPlace) {
  // Mistakes in a line carry its number, and empty lines count. What is wrong with a sound as a
  // whole is told with its name instead.
  const std::pair<const char*, const char*> cases[] = {
      {"sine 440", ":1: "},
      {"effect a\n square 440", ":2: "},
      {"effect a\n\n sine H4", ":3: "},
      {"effect a : sine 440 lenght=1", ":1: "},
      {"effect a : sine 440 at=-1", ":1: "},
      {"ambience a : noise 440", ":1: "},
      {"piece a\n flute | C4 |\n | C4 X |", ":3: "},
      {"piece a\n flute", ":2: "},
      {"piece a\n flute | C4 | D4 | E4 |\n pad | C3 | G3 |", "a: a voice has 2 of its 3 bars"},
      {"effect a", "a: it has no tones"}};
  // The try is the body of the loop, so the cases after a failed one still run.
  for (const auto& [source, place] : cases) try {
      forged(source);
      ADD_FAILURE() << source;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(place), std::string::npos) << error.what();
    }
}

TEST(ForgedSounds, NoneOfTheSampleIsSilentOrClips) {
  const std::string folder = forgedSample() + "/media/sound/";
  const auto files = platform::listFolder(folder);
  // Without files the loop below would pass without checking anything.
  ASSERT_FALSE(files.empty());
  for (const auto& file : files) {
    const auto [lowest, highest] = std::ranges::minmax(platform::decodeMp3(readOrThrow(folder + file.name)).left);
    EXPECT_GT(highest, 1000) << file.name;
    // The samples widen to int here, so even -(-32768) fits.
    EXPECT_LT(std::max<int>(highest, -lowest), 31000) << file.name;
  }
}

}  // namespace
