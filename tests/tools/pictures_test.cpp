/*
 * Forges pictures, textures, portraits and map tiles into fresh folders and compares the results
 * pixel by pixel. Textures take the longer way, through an offscreen screen's texture manager and
 * back into a bitmap, while the other pictures are decoded straight from their files. The drawings
 * are flat and without outlines where exact colours are expected, and lossy textures are compared
 * by their mean difference instead.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "support/stages/offscreen.h"

namespace {

// In steps of 0 to 255, over all channels of the colours as they are seen.
double meanDifference(const platform::Bitmap& a, const platform::Bitmap& b) {
  // The left picture sets the number of bytes, so the right one must have at least as many. The
  // bytes widen to int before the subtraction, so a negative difference doesn't wrap around.
  const auto &left = a.pixels().bytes, &right = b.pixels().bytes;
  double sum = 0;
  for (std::size_t i = 0; i < left.size(); ++i) sum += std::abs(left[i] - right[i]);
  return sum / double(left.size());
}

kv_Ref<platform::Bitmap> pictureIn(const std::string& path) {
  // The decoder gets a view of these bytes, so the string has to stay alive until it is done.
  const std::string file = platform::readFile(path).value();
  return kv_Make<platform::Bitmap>(
      *platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}));
}

TEST(Forge, PassesOverAFolderWhoseLastFileWasRemovedButNotOverAWrongSource) {
  const FreshFolder folder;
  const std::string source = folder.path() + "/source", target = folder.path() + "/target";
  // Nothing has been written yet, so the source folder doesn't exist, and that has to be an error
  // and not an empty result.
  EXPECT_THROW(forgeFolder(source, target), std::runtime_error);
  platform::writeFile(source + "/emptied/last.txt", "a"), platform::writeFile(source + "/kept.txt", "b");
  platform::removeFile(source + "/emptied/last.txt");
  forgeFolder(source, target);
  EXPECT_EQ(platform::readFile(target + "/kept.txt"), "b");
}

TEST(Forge, TextureFilesShowTheirPictures) {
  const FreshFolder folder;
  Offscreen screen(8, 8);
  forgeFolder("sample/asset/media/pictures", folder.path());
  // The texture is read back from the screen, so the comparison covers loading it as well as
  // forging it.
  const auto shown = [&](const char* name) {
    const auto texture = screen.manager->CreateFromAtfURL(folder.path() + "/" + name);
    return screen.proxy->DbgTextureToBitmapData(*texture);
  };
  const auto source = [&](const std::string& name) { return pictureIn(folder.path() + "/" + name); };
  EXPECT_LT(meanDifference(*shown("badge.atf"), *source("badge.png")), 5);
  EXPECT_LT(meanDifference(*shown("landscape.atf"), *source("landscape.jpg")), 4);

  // Beside what is seen the colour goes on, on its right as on its left.
  const auto raw = kv_Make<kv_AtfFormat>(*platform::readFile(folder.path() + "/badge_raw.atf"));
  // Four bytes make a texel and the last is its alpha, so the alpha of texel 2 is byte 4 * 2 + 3 =
  // 11.
  const auto isSeen = [&](std::size_t texel) { return raw->texels()[4 * texel + 3] != 0; };
  const auto isBlack = [&](std::size_t texel) { return raw->texels().substr(4 * texel, 4) == std::string(4, '\0'); };
  int dark = 0;
  // Counts the places where a visible texel has a wholly zero one beside it. Smooth scaling would
  // mix such a texel into the edge and darken it. The index runs on from one row into the next, so
  // the ends of rows are compared too.
  for (std::size_t i = 1; i < raw->texels().size() / 4; ++i)
    dark += (isSeen(i - 1) && isBlack(i)) || (isBlack(i - 1) && isSeen(i));
  EXPECT_EQ(dark, 0);
}

TEST(Forge, APortraitWearsItsClothesInTheirTintAndOrder) {
  const FreshFolder folder;
  const auto disc = [](const char* fill, int radius) {
    return fmt::format("<ellipse at='0,0' size='{0},{0}' fill='{1}' flat='true' line='none'/>", radius, fill);
  };
  platform::writeFile(
      folder.path() + "/people.xml",
      fmt::format("<figures><part name='head'>{}</part><figure name='man' portrait='0,-50'/>"
                  "<rig><bone name='neck' at='0,-50'/><bone name='hat' on='neck' at='0,-20' depth='2' slot='hat' "
                  "entry='1'/><bone name='head' on='neck' depth='1' show='head'/><action id='IDLE_000' ms='100'/></rig>"
                  "<clothes name='cap'><wear slot='hat'><part/><part>{}</part></wear></clothes>"
                  "<clothes name='blue_cap'><use name='cap' tint='#0000FF'/></clothes></figures>",
                  disc("#FF0000", 25), disc("#FFFFFF", 10)));
  // Writes the list anew for each call, so a portrait line is forged alone.
  const auto forge = [&](const std::string& line) {
    platform::writeFile(folder.path() + "/portraits.txt", "from people.xml\n" + line);
    forgePortraits(folder.path() + "/portraits.txt", folder.path());
  };
  forge("man.png head 70 man blue_cap");
  const auto head = pictureIn(folder.path() + "/man.png");
  // The portrait's centre 0,-50 is also where the neck is, so the head's middle falls on 35,35 of
  // the 70 pixels.
  EXPECT_EQ(head->pixel(35, 35), 0xFFFF0000);
  // The hat sits 20 above the neck, at 35 - 20 = 15. Blue there shows that the white disc took the
  // tint, that its greater depth put it before the red head, and that entry 1 is the second part,
  // since the first is empty.
  EXPECT_EQ(head->pixel(35, 15), 0xFF0000FF);
  // The corner lies outside both discs and stays fully transparent.
  EXPECT_EQ(head->pixel(2, 2), 0u);
  EXPECT_THROW(forge("man.png head 70 man crown"), std::runtime_error);
}

TEST(Forge, TilesContinueEachOther) {
  const FreshFolder folder;
  platform::writeFile(folder.path() + "/source/map.tiles.xml",
                      "<tiles size='8' columns='2' rows='2'><palette red='#FF0000'/>"
                      "<thing name='dot'><blob points='-1,-1! 1,-1! 1,1! -1,1!' fill='red' line='none' flat='true'/>"
                      "</thing><put thing='dot' at='4,2 6,6'/></tiles>");
  forgeFolder(folder.path() + "/source", folder.path());
  // The four tiles are numbered row by row, so 3 is below 1. The first dot's middle is at pixel
  // 8,4 of the whole map, on the seam of tiles 1 and 2, and the second's at 12,12, which is 4,4 in
  // tile 4.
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
