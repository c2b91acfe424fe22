#include <gtest/gtest.h>

#include "base/bitmap_helper.h"
#include "forge/format.h"
#include "platform/files.h"
#include "support/fresh_folder.h"
#include "support/offscreen.h"

namespace {

// In steps of 0 to 255, over all channels of the colours as they are seen.
double meanDifference(const platform::Bitmap& a, const platform::Bitmap& b) {
  const auto &left = a.pixels().bytes, &right = b.pixels().bytes;
  double sum = 0;
  for (std::size_t i = 0; i < left.size(); ++i) sum += std::abs(left[i] - right[i]);
  return sum / double(left.size());
}

TEST(Forge, TextureFilesShowTheirPictures) {
  const FreshFolder folder;
  Offscreen screen(8, 8);
  forgeFolder("sample/asset/media/pictures", folder.path());
  const auto shown = [&](const char* name) {
    const auto texture = screen.manager->CreateFromAtfURL(folder.path() + "/" + name);
    return screen.proxy->DbgTextureToBitmapData(*texture);
  };
  const auto source = [&](const char* name) {
    const std::string file = *platform::readFile(folder.path() + "/" + name);
    return kv_Make<platform::Bitmap>(
        *platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}));
  };
  EXPECT_LT(meanDifference(*shown("badge.atf"), *source("badge.png")), 5);
  EXPECT_LT(meanDifference(*shown("landscape.atf"), *source("landscape.jpg")), 4);
}

}  // namespace
