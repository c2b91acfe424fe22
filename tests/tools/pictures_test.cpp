#include <gtest/gtest.h>

#include "base/bitmap_helper.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "support/offscreen.h"

namespace {

// In steps of 0 to 255, over all channels of the colours as they are seen.
double meanDifference(const platform::Bitmap& a, const platform::Bitmap& b) {
  const auto &left = a.pixels().bytes, &right = b.pixels().bytes;
  double sum = 0;
  for (std::size_t i = 0; i < left.size(); ++i) sum += std::abs(left[i] - right[i]);
  return sum / double(left.size());
}

kv_Ref<platform::Bitmap> pictureIn(const std::string& path) {
  const std::string file = platform::readFile(path).value();
  return kv_Make<platform::Bitmap>(
      *platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}));
}

TEST(Forge, TextureFilesShowTheirPictures) {
  const FreshFolder folder;
  Offscreen screen(8, 8);
  forgeFolder("sample/asset/media/pictures", folder.path());
  const auto shown = [&](const char* name) {
    const auto texture = screen.manager->CreateFromAtfURL(folder.path() + "/" + name);
    return screen.proxy->DbgTextureToBitmapData(*texture);
  };
  const auto source = [&](const std::string& name) { return pictureIn(folder.path() + "/" + name); };
  EXPECT_LT(meanDifference(*shown("badge.atf"), *source("badge.png")), 5);
  EXPECT_LT(meanDifference(*shown("landscape.atf"), *source("landscape.jpg")), 4);

  // Beside what is seen the colour goes on, on its right as on its left.
  const auto raw = kv_Make<kv_AtfFormat>(*platform::readFile(folder.path() + "/badge_raw.atf"));
  const auto isSeen = [&](std::size_t texel) { return raw->texels()[4 * texel + 3] != 0; };
  const auto isBlack = [&](std::size_t texel) { return raw->texels().substr(4 * texel, 4) == std::string(4, '\0'); };
  int dark = 0;
  for (std::size_t i = 1; i < raw->texels().size() / 4; ++i)
    dark += (isSeen(i - 1) && isBlack(i)) || (isBlack(i - 1) && isSeen(i));
  EXPECT_EQ(dark, 0);
}

TEST(Forge, TilesContinueEachOther) {
  const FreshFolder folder;
  platform::writeFile(folder.path() + "/source/map.tiles.xml",
                      "<tiles size='8' columns='2' rows='2'><palette red='#FF0000'/>"
                      "<thing name='dot'><blob points='-1,-1! 1,-1! 1,1! -1,1!' fill='red' line='none' flat='true'/>"
                      "</thing><put thing='dot' at='4,2 6,6'/></tiles>");
  forgeFolder(folder.path() + "/source", folder.path());
  const auto pixel = [&](const std::string& name, int x, int y) {
    return pictureIn(folder.path() + "/" + name)->pixel(x, y);
  };
  constexpr std::uint32_t RED = 0xFFFF0000, WHITE = 0xFFFFFFFF;
  EXPECT_EQ(pixel("map_1.png", 7, 4), RED);  // half of the first dot
  EXPECT_EQ(pixel("map_2.png", 0, 4), RED);
  EXPECT_EQ(pixel("map_2.png", 2, 4), WHITE);
  EXPECT_EQ(pixel("map_3.png", 4, 4), WHITE);
  EXPECT_EQ(pixel("map_4.png", 4, 4), RED);
}

}  // namespace
