/*
 * Checks bitmaps from single pixels up to whole picture files. The first tests copy, scroll and
 * draw in memory and compare exact colours, mostly at the edges of an area. The later ones encode
 * or build PNG and JPEG bytes, then decode them whole, cut short or altered, to pin down which
 * files are refused and how much work a small file may cause.
 */
#include "platform/pictures/bitmap.h"

#include <gtest/gtest.h>

#include <thread>

#include "platform/pictures/shape.h"

using namespace platform;

namespace {

// Without its pixels, which are gray then.
std::vector<std::uint8_t> grayJpeg(int width, int height, int scans = 1) {
  // The table's length of 67 counts its own two bytes, the table number and the 64 entries added
  // below.
  std::vector<std::uint8_t> file{0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0};
  const auto add = [&](std::initializer_list<std::uint8_t> bytes) { file.insert(file.end(), bytes); };
  file.insert(file.end(), 64, 1);
  // A progressive frame, which is what permits several scans over the same pixels. Sizes are
  // stored high byte first, so 0xFFFF is the largest that fits.
  add({0xFF, 0xC2, 0, 11, 8, std::uint8_t(height >> 8), std::uint8_t(height)});
  add({std::uint8_t(width >> 8), std::uint8_t(width), 1, 1, 0x11, 0});
  for (const std::uint8_t table : {0x00, 0x10}) {
    add({0xFF, 0xC4, 0, 20, table, 1});
    // Fifteen of these zeros complete the 16 code counts and the last is the only symbol. With the
    // table byte and the length itself that makes 20.
    file.insert(file.end(), 16, 0);
  }
  // The first scan holds only coefficient 0. Each further one covers 1 to 63, so scans = 1 gives
  // this one alone.
  add({0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 0, 0});
  while (--scans > 0) add({0xFF, 0xDA, 0, 8, 1, 1, 0, 1, 63, 0});
  add({0xFF, 0xD9});
  return file;
}

TEST(Bitmap, GivesStraightColoursBack) {
  const auto bitmap = kv_Make<Bitmap>(4, 2, true, 0x80FF8000);
  EXPECT_EQ(bitmap->pixel(3, 1), 0x80FF8000u);
  bitmap->setPixel(1, 0, 0x00FFFFFF);
  // A pixel without alpha keeps no colour: the white that was set reads back as 0.
  EXPECT_EQ(bitmap->pixel(1, 0), 0u);
  bitmap->setPixel(4, 0, 0xFFFFFFFF);  // outside: ignored
  EXPECT_EQ(bitmap->pixel(4, 0), 0u);
  EXPECT_EQ(bitmap->pixel(0, 1), 0x80FF8000u);

  const auto opaque = kv_Make<Bitmap>(2, 2, false, 0x00123456);
  EXPECT_EQ(opaque->pixel(0, 0), 0xFF123456u);
  // The source is half transparent, yet a bitmap made without alpha must stay at 0xFF.
  opaque->copyPixels(*bitmap, {0, 0, 1, 1}, 0, 0);
  EXPECT_EQ(opaque->pixel(0, 0) >> 24, 0xFFu);

  bitmap->dispose();
  EXPECT_THROW(bitmap->width(), std::logic_error);
  EXPECT_THROW(kv_Make<Bitmap>(0, 5), std::invalid_argument);
}

TEST(Bitmap, CopiesOnlyWhatBothBitmapsHave) {
  const auto from = kv_Make<Bitmap>(4, 4, true, 0xFF0000FF);
  from->setPixel(1, 1, 0xFFFF0000);
  const auto to = kv_Make<Bitmap>(4, 4, true, 0xFF000000);
  to->copyPixels(*from, {-1, -1, 3, 3}, 0, 0);  // the part inside is 2 x 2 and lands at (1, 1)
  EXPECT_EQ(to->pixel(0, 0), 0xFF000000u);
  EXPECT_EQ(to->pixel(1, 1), 0xFF0000FFu);
  EXPECT_EQ(to->pixel(2, 2), 0xFFFF0000u);
  EXPECT_EQ(to->pixel(3, 3), 0xFF000000u);
  // Here the target is cut instead: source pixel (1, 1) lands at (0, 0), and the row and column
  // before it are dropped.
  to->copyPixels(*from, {0, 0, 4, 4}, -1, -1);
  EXPECT_EQ(to->pixel(0, 0), 0xFFFF0000u);

  from->scroll(1, 0);
  EXPECT_EQ(from->pixel(2, 1), 0xFFFF0000u);
  EXPECT_EQ(from->pixel(0, 1), 0xFF0000FFu);
}

TEST(Bitmap, DrawsPicturesAndShapesOverWhatIsThere) {
  const auto canvas = kv_Make<Bitmap>(8, 8, true, 0xFFFF0000);
  // Doubled in size and moved by 4, the 2 x 2 picture covers x 4 to 7 and y 0 to 3. Alpha 0x80
  // leaves 0x7F of the red and adds 0x80 of blue.
  canvas->draw(*kv_Make<Bitmap>(2, 2, true, 0x800000FF), {2, 0, 0, 2, 4, 0}, true);
  EXPECT_EQ(canvas->pixel(3, 0), 0xFFFF0000u);
  EXPECT_EQ(canvas->pixel(4, 0), 0xFF7F0080u);
  EXPECT_EQ(canvas->pixel(7, 3), 0xFF7F0080u);

  const auto ring = kv_Make<Shape>();
  ring->rectangle(0, 0, 8, 8);
  // The second rectangle lies inside the first and cuts a hole, x and y from 2 to 5, which neither
  // filling nor erasing touches.
  ring->rectangle(2, 2, 4, 4);
  ring->fill(0xFF00FF00);
  canvas->draw(*ring);
  EXPECT_EQ(canvas->pixel(1, 1), 0xFF00FF00u);
  EXPECT_EQ(canvas->pixel(3, 5), 0xFFFF0000u);
  canvas->draw(*ring, {}, DrawMode::Erase);
  EXPECT_EQ(canvas->pixel(1, 1), 0u);
  EXPECT_EQ(canvas->pixel(3, 5), 0xFFFF0000u);

  const Shape::Point corners[] = {{0, 0}, {8, 0}, {8, 8}, {0, 8}};
  const auto sky = kv_Make<Shape>();
  sky->path(corners, true);
  // The colour runs from black at y = 2 to white at y = 6 and stays constant beyond both. The
  // middle of row 4 is at 4.5, so (4.5 - 2) / 4 = 0.625 of 255, about 0xA0.
  sky->fill(0xFF000000, 0xFFFFFFFF, 2, 6);
  sky->path(std::span(corners).first(2), false);
  sky->stroke(2, 0xFF00FF00, false, true);
  canvas->draw(*sky);
  EXPECT_EQ(canvas->pixel(4, 0), 0xFF00FF00u);
  EXPECT_EQ(canvas->pixel(4, 1), 0xFF000000u);
  EXPECT_NEAR(canvas->pixel(4, 4) & 0xFF, 0xA0, 8);
  EXPECT_EQ(canvas->pixel(4, 7), 0xFFFFFFFFu);
}

TEST(Bitmap, SurvivesAPngOnWorkerThreads) {
  const auto bitmap = kv_Make<Bitmap>(33, 17, true, 0x40FF00FF);
  bitmap->fillRect({5, 5, 3, 3}, 0xFF102030);
  bitmap->fillRect({20, 0, 9, 9}, 0);
  const Pixels& pixels = bitmap->pixels();
  const auto file = encodePng(pixels);
  // Sized beforehand, so each worker writes to its own element and nothing moves while they run.
  std::vector<std::optional<Pixels>> decoded(4);
  std::vector<std::jthread> workers;
  for (auto& to : decoded) workers.emplace_back([&] { to = decodeImage(file); });
  // Destroying the threads joins them. Without this the loop below could read results that are
  // still being written.
  workers.clear();
  for (const auto& copy : decoded) {
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->width, 33);
    EXPECT_EQ(copy->bytes, pixels.bytes);
  }
  EXPECT_EQ(decodeImage(encodePng(pixels, {5, 5, 100, 2}))->height, 2);
  // The area starts at x = 40, beyond the width of 33, so there is nothing to encode.
  EXPECT_TRUE(encodePng(pixels, {40, 0, 5, 5}).empty());
}

TEST(Bitmap, RefusesDamagedPictures) {
  auto file = encodePng(kv_Make<Bitmap>(40, 40, true, 0xFF102030)->pixels());
  EXPECT_FALSE(decodeImage({}));
  for (const std::size_t size : {1u, 20u, 30u, 60u}) EXPECT_FALSE(decodeImage(std::span(file).first(size))) << size;
  auto huge = file;
  // Signature, chunk length and chunk name take 16 bytes, so this is the highest byte of the
  // width.
  huge[16] = 0x7F;  // would ask for terabytes
  EXPECT_FALSE(decodeImage(huge));
  EXPECT_FALSE(decodeImage(grayJpeg(0xFFFF, 0xFFFF)));
}

TEST(Bitmap, SixteenBitsAreAsBrightAsEight) {
  const std::uint8_t gray[] = {0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A, 0,    0,    0,    0x0D, 0x49, 0x48,
                               0x44, 0x52, 0,    0,    0,    1,    0,    0,    0,    1,    0x10, 0,    0,    0,
                               0,    0x6A, 0xEE, 0x47, 0x16, 0,    0,    0,    0x0B, 0x49, 0x44, 0x41, 0x54, 0x78,
                               0xDA, 0x63, 0x68, 0x68, 0,    0,    1,    0x83, 1,    1,    0x8B, 0x91, 0x55, 0xF2,
                               0,    0,    0,    0,    0x49, 0x45, 0x4E, 0x44, 0xAE, 0x42, 0x60, 0x82};
  // Reducing the sample to 8 bits must give middle gray in all three channels, fully opaque.
  EXPECT_EQ(kv_Make<Bitmap>(decodeImage(gray).value())->pixel(0, 0), 0xFF808080u);
}

TEST(Bitmap, ReadsPicturesForPrint) {
  std::vector<std::uint8_t> file{0xFF, 0xD8};
  const auto add = [&](std::initializer_list<std::uint8_t> bytes, std::size_t more = 0, std::uint8_t value = 0) {
    file.insert(file.end(), bytes);
    file.insert(file.end(), more, value);
  };
  add({0xFF, 0xDB, 0, 67, 0}, 64, 8);
  add({0xFF, 0xC0, 0, 20, 8, 0, 8, 0, 8, 4, 1, 0x11, 0, 2, 0x11, 0, 3, 0x11, 0, 4, 0x11, 0});
  // Of the 15 zeros, 14 complete the code counts and the last is the first symbol; 7 is the
  // second. The length is 2 + 1 + 16 + 2 = 21.
  add({0xFF, 0xC4, 0, 21, 0x00, 1, 1}, 15), add({7});
  add({0xFF, 0xC4, 0, 20, 0x10, 1}, 16);
  add({0xFF, 0xDA, 0, 14, 4, 1, 0, 2, 0, 3, 0, 4, 0, 0, 63, 0});
  add({0xBF, 0x88, 0x02, 0xFE, 0xFF, 0xD9});  // 255 of cyan, 128 of magenta, 1 of yellow and 255 of black
  // Decodes anew at each call, so the second check sees the marker inserted in between.
  const auto colour = [&] { return kv_Make<Bitmap>(decodeImage(file).value())->pixel(3, 3); };
  EXPECT_EQ(colour(), 0xFF000000u);
  const std::uint8_t adobe[] = {0xFF, 0xEE, 0, 14, 'A', 'd', 'o', 'b', 'e', 0, 100, 0, 0, 0, 0, 0};
  // Placed right after the two bytes that start the file. With this marker the same values count
  // as inverted inks: 255, 128 and 1 become red, green and blue directly, and 255 of black darkens
  // nothing.
  file.insert(file.begin() + 2, std::begin(adobe), std::end(adobe));
  EXPECT_EQ(colour(), 0xFFFF8001u);
}

TEST(Bitmap, NoFileTakesMoreThanItsSizeTells) {
  const auto with = [](std::vector<std::uint8_t> file, std::ptrdiff_t at, const std::vector<std::uint8_t>& more) {
    file.insert(file.begin() + at, more.begin(), more.end());
    return file;
  };
  const auto jpeg = grayJpeg(40, 30), png = encodePng(kv_Make<Bitmap>(40, 30)->pixels());
  EXPECT_EQ(decodeImage(jpeg)->bytes.size(), 40 * 30 * 4u);
  // One less than the 1200 pixels of the picture, so the limit refuses it.
  EXPECT_FALSE(decodeImage(jpeg, 40 * 30 - 1));
  const Area size{0, 0, 40, 30};
  EXPECT_EQ(imageSize(with(jpeg, 2, {0xFF, 0xD0})), size);  // a restart marker, which has no length
  EXPECT_EQ(imageSize(png), size);
  // This chunk pushes the header back and puts a size of 1 x 1 where width and height normally
  // stand. A size read from a fixed place would be far too small for the real picture.
  EXPECT_FALSE(decodeImage(with(png, 8, {0, 0, 0, 8, 'a', 'b', 'C', 'd', 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0})));

  // Offset 33 is just behind the header chunk: 8 bytes of signature and 25 of chunk.
  EXPECT_FALSE(decodeImage(with(png, 33, {0x5A, 0, 0, 0, 'z', 'T', 'X', 't'})));  // would have 1.5 GB

  // Each text may be unpacked to 8 MB, and each scan goes over all pixels.
  std::vector<std::uint8_t> texts;
  for (int i = 0; i < 9; ++i) texts.insert(texts.end(), {0, 0, 0, 0, 'z', 'T', 'X', 't', 0, 0, 0, 0});
  EXPECT_FALSE(decodeImage(with(png, 33, texts)));
  EXPECT_TRUE(decodeImage(grayJpeg(40, 30, 20)));
  EXPECT_FALSE(decodeImage(grayJpeg(40, 30, 200)));
}

}  // namespace
