/*
 * Opens the forged sample movie and checks its pictures and sound, first whole and then with bytes
 * cut out or overwritten. next() hands out the pictures in order, takes the earliest time still
 * wanted and gives nothing at the end, so the calls within a test build on each other.
 */
#include <gtest/gtest.h>

#include "forged_sample.h"
#include "platform/files.h"
#include "platform/pictures/movie.h"

using namespace platform;

namespace {

std::shared_ptr<const std::string> sampleMovie() {
  return std::make_shared<const std::string>(
      readFile(forgedSample() + std::string("/media/movie/pvdemo.flv")).value_or(""));
}

TEST(Movie, GivesPicturesInTimeAndItsSound) {
  std::string whyNot;
  const auto movie = openMovie(sampleMovie(), whyNot);
  ASSERT_TRUE(movie) << whyNot;
  const Samples sound = movie->sound();
  EXPECT_NEAR(sound.lengthMs(), 2000, 100);
  EXPECT_GT(std::ranges::max(sound.left), 1000);

  const auto first = movie->next(0);
  ASSERT_TRUE(first);
  EXPECT_EQ(first->atMs, 0);
  EXPECT_EQ(first->pixels.width, 640);
  const auto colourAt = [](const Pixels& pixels, std::size_t x, std::size_t y) {
    const std::uint8_t* const at = pixels.bytes.data() + (y * std::size_t(pixels.width) + x) * 4;
    return std::to_string(at[0] / 16) + " " + std::to_string(at[1] / 16) + " " + std::to_string(at[2] / 16);
  };
  EXPECT_EQ(colourAt(first->pixels, 5, 1), "9 13 14");   // the sky
  EXPECT_EQ(colourAt(first->pixels, 5, 355), "9 11 7");  // and the meadow below

  EXPECT_NEAR(movie->next(0)->atMs, 83, 1);
  EXPECT_NEAR(movie->next(1500)->atMs, 1500, 1);  // what is too old is left out
  // Pictures come every 1000 / 12 ms, about 83, so two seconds hold 24. The one at 1500 ms is
  // number 18 counted from 0, which leaves 19 to 23.
  int rest = 0;
  while (movie->next(0)) ++rest;
  EXPECT_EQ(rest, 5);
}

TEST(Movie, BeginsLateWhenItsFirstPictureIsDamaged) {
  std::string file = *sampleMovie(), whyNot;
  constexpr std::size_t TAG = 13, HEAD = 11, LEFT = 4;  // of the picture
  // The length stands in three bytes, highest first. The casts keep bytes above 127 from turning
  // negative where char is signed.
  const auto size =
      std::size_t(std::uint8_t(file[TAG + 1]) << 16 | std::uint8_t(file[TAG + 2]) << 8 | std::uint8_t(file[TAG + 3]));
  // Only four bytes of the picture's data stay. Both lengths around them are then rewritten, 4 in
  // the tag's head and 11 + 4 = 15 behind the data, so that the next tag is still found.
  file.erase(TAG + HEAD + LEFT, size - LEFT);
  file.replace(TAG + 1, 3, {0, 0, LEFT});
  file.replace(TAG + HEAD + LEFT, 4, {0, 0, 0, HEAD + LEFT});
  const auto movie = openMovie(std::make_shared<const std::string>(file), whyNot);
  ASSERT_TRUE(movie) << whyNot;
  EXPECT_NEAR(movie->next(0)->atMs, 83, 1);
}

// Nothing that a file says is believed: under the sanitizers, whatever is read beyond its end shows.
TEST(Movie, DamagedFilesEndEarlyOrAreRefused) {
  const std::string whole = *sampleMovie();
  const auto play = [](std::string file) {
    std::string whyNot;
    const auto movie = openMovie(std::make_shared<const std::string>(std::move(file)), whyNot);
    EXPECT_EQ(!movie, !whyNot.empty());
    if (!movie) return 0;
    movie->sound();
    // The limit of 100 ends the loop even if a damaged file never stopped giving pictures.
    int pictures = 0;
    while (pictures < 100 && movie->next(0)) ++pictures;
    return pictures;
  };
  EXPECT_EQ(play(""), 0);
  EXPECT_EQ(play("FLV"), 0);
  EXPECT_EQ(play(std::string(5000, 'x')), 0);
  EXPECT_EQ(play("#EXTM3U\n#EXT-X-TARGETDURATION:2\n#EXTINF:2,\nhttp://localhost/movie.ts\n"), 0);
  const int half = play(whole.substr(0, whole.size() / 2));
  EXPECT_GT(half, 5);
  EXPECT_LT(half, 24);
  // Starts behind the 13 bytes before the first tag and spoils one byte in each copy. No count is
  // expected here; play() checks that a refusal and its reason go together.
  for (std::size_t at = 13; at < 400; at += 7) {
    std::string damaged = whole.substr(0, whole.size() / 4);
    damaged[at] = char(0xFF);
    play(std::move(damaged));
  }
}

}  // namespace
