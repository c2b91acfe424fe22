/*
 * Queues twenty pictures at once and checks that they are handed over in the order of the
 * requests, spread over many frames. A damaged file keeps its place and arrives with sizes of
 * zero.
 */
#include "render/picture_loader.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "support/turns.h"

namespace {

using Clock = std::chrono::steady_clock;

std::shared_ptr<const std::string> png(int width, int height) {
  const auto file = platform::encodePng(kv_Make<platform::Bitmap>(width, height)->pixels());
  return std::make_shared<std::string>(file.begin(), file.end());
}

TEST(PictureLoader, HandsOverInOrderAndForAPartOfEachFrame) {
  const auto damaged = std::make_shared<std::string>("no picture");
  const std::shared_ptr<const std::string> files[] = {png(700, 700), png(8, 8), damaged, png(90, 33)};
  std::string taken;
  const auto start = Clock::now();
  for (int i = 0; i < 20; ++i)
    kv_PictureLoader::Decode(files[i % 4], {}, [&](kv_LoadedPicture& picture) {
      // Notes the width in the file and the width after fitting, such as 700>512.
      taken += std::to_string(picture.width) + '>' + std::to_string(picture.texels.width) + ' ';
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    });
  std::string expected;
  for (int i = 0; i < 5; ++i) expected += "700>512 8>8 0>0 90>64 ";
  ASSERT_TRUE(turnsUntil([&] { return taken.size() >= expected.size(); }));
  EXPECT_EQ(taken, expected);
  // Twenty pictures, one to a frame, have 19 gaps of 16 ms between them, so 304 ms at least.
  EXPECT_GT(Clock::now() - start, std::chrono::milliseconds(19 * 16));  // a second one would go past the 3 ms
}

}  // namespace
