/*
 * Checks the picture helpers on small bitmaps made on the spot, mostly by reading single pixels on
 * either side of where a shape or picture should end. Colours are written as 0xAARRGGBB.
 */
#include "base/pictures/bitmap_helper.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/pictures/bitmap_filter.h"
#include "platform/display/display.h"
#include "platform/files.h"

using namespace qd_BitmapHelper;
using platform::Bitmap;

namespace {

TEST(BitmapHelper, ValidMeansAliveAndWiderThanAPixel) {
  const Image image = kv_Make<Bitmap>(2, 2);
  EXPECT_TRUE(IsValid(image.get()));
  EXPECT_FALSE(IsValid(kv_Make<Bitmap>(1, 100).get()));
  EXPECT_FALSE(IsValid(nullptr));
  image->dispose();
  EXPECT_FALSE(IsValid(image.get()));
}

TEST(BitmapHelper, SavesPicturesAndHitMasks) {
  const std::string folder = testing::TempDir() + "bitmap_helper_test/";
  const Image image = kv_Make<Bitmap>(3, 3, true, 0);
  image->setPixel(0, 0, 0x01FF0000);
  image->setPixel(2, 2, 0xFF00FF00);
  ASSERT_TRUE(SaveToRawFile(*image, folder + "a.raw"));
  // Width and height take four little-endian bytes each, then comes a bit per pixel, lowest first.
  // The two corners are pixels 0 and 8, so each sets bit 0 of its own byte, even at an alpha of 1.
  EXPECT_EQ(platform::readFile(folder + "a.raw"), std::string("\3\0\0\0\3\0\0\0\1\1", 10));

  ASSERT_TRUE(SaveToFile(*image, folder + "a.png"));
  const std::string file = *platform::readFile(folder + "a.png");
  const auto pixels = platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
  EXPECT_EQ(kv_Make<Bitmap>(*pixels)->pixel(2, 2), 0xFF00FF00u);
  EXPECT_FALSE(SaveToFile(*image, folder + "a.png/b.png"));
  std::filesystem::remove_all(folder);
}

TEST(BitmapHelper, ComparesWithTolerance) {
  const Image a = kv_Make<Bitmap>(20, 2, true, 0xFF808080), b = kv_Make<Bitmap>(20, 2, true, 0xFF818181);
  EXPECT_TRUE(CompareBitmapDataDirty(a.get(), b.get()));
  b->fillRect({0, 0, 10, 1}, 0xFFFF0000);
  EXPECT_TRUE(CompareBitmapDataDirty(a.get(), b.get()));
  // Of 40 pixels, 10 may differ clearly, and this eleventh is too many. A difference of one level
  // per channel does not count.
  b->setPixel(0, 1, 0xFFFF0000);
  EXPECT_FALSE(CompareBitmapDataDirty(a.get(), b.get()));
  EXPECT_FALSE(CompareBitmapDataDirty(a.get(), kv_Make<Bitmap>(20, 3, true, 0xFF808080).get()));
}

TEST(BitmapHelper, MakesPictures) {
  // Alpha 0x80 is about half, so FF, 80 and 40 become 80, 40 and 20.
  EXPECT_EQ(Convert_PremultipliedAlpha(*kv_Make<Bitmap>(1, 1, true, 0x80FF8040))->pixel(0, 0), 0x80804020u);

  const Image thumbnail = CreateThumnail(*kv_Make<Bitmap>(200, 100, true, 0xFF0000FF), 50, 50);
  // 200 by 100 shrinks to 50 by 25 and is centred, from 12.5 to 37.5, so row 11 lies above the
  // picture.
  EXPECT_EQ(thumbnail->pixel(25, 11), 0xFFFF0000u);
  EXPECT_EQ(thumbnail->pixel(0, 13), 0xFF0000FFu);
  EXPECT_EQ(thumbnail->pixel(49, 36), 0xFF0000FFu);

  const Image pattern = CreateThumnailBlankLayer(*kv_Make<Bitmap>(2, 2, true, 0), 30, 20);
  EXPECT_EQ(pattern->pixel(12, 2), 0xFFFFFFFFu);
  EXPECT_EQ(pattern->pixel(17, 2), 0xFFCCCCCCu);

  const Image crossed = CreateEmpty(9, 7);
  EXPECT_EQ(crossed->pixel(0, 3), 0xFFFF0000u);
  EXPECT_EQ(crossed->pixel(8, 6), 0xFFFF0000u);
  EXPECT_EQ(crossed->pixel(4, 3), 0xFFFF0000u);
  EXPECT_EQ(crossed->pixel(4, 1), 0xFFFFFFFFu);

  const Image disc = kv_Make<Bitmap>(20, 30, true, 0xFF00FF00);
  MaskingCircle(disc.get());
  EXPECT_EQ(disc->pixel(0, 0), 0u);
  EXPECT_EQ(disc->pixel(10, 10), 0xFF00FF00u);
  // The circle has the width of 20 as its diameter, so this row below it stays as it was.
  EXPECT_EQ(disc->pixel(0, 25), 0xFF00FF00u);
}

TEST(BitmapHelper, FiltersChangeThePictureThatIsShown) {
  const auto view = kv_Make<platform::BitmapView>();
  EXPECT_FALSE(ProcessingFilter(*view, kv_BitmapFilterType::GRAY));
  view->bitmap = kv_Make<Bitmap>(2, 2, true, 0xFF00FF00);
  EXPECT_FALSE(ProcessingFilter(*view, 99));
  EXPECT_TRUE(ProcessingFilter(*view, kv_BitmapFilterType::GRAY));
  // Green weighs 0.587 in the grey value, and 0.587 * 255 is 149.7, cut to 149 or 0x95.
  EXPECT_EQ(view->bitmap->pixel(1, 1), 0xFF959595);
}

}  // namespace
