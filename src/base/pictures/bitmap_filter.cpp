/*
 * Makes filters by type number; the one for gray overwrites the pixels of the bitmap that its view
 * shows, so SetImage has to come before Process.
 */
#include "base/pictures/bitmap_filter.h"

#include "platform/display/display.h"
#include "platform/pictures/bitmap.h"

namespace {

class GrayFilter final : public kv_IBitmapFilter {
 public:
  void SetImage(kv_Ref<platform::BitmapView> image) override { m_image = std::move(image); }

  bool Process() override {
    if (!m_image || !m_image->bitmap || m_image->bitmap->IsGone()) return false;
    const std::span<std::uint8_t> bytes = m_image->bitmap->bytes();
    for (std::size_t i = 0; i < bytes.size(); i += 4) {
      // The weights add up to 256, so white stays 255 and nothing overflows a byte. The fourth
      // byte of a pixel is left alone.
      const int light = (77 * bytes[i] + 150 * bytes[i + 1] + 29 * bytes[i + 2]) / 256;
      bytes[i] = bytes[i + 1] = bytes[i + 2] = std::uint8_t(light);
    }
    return true;
  }

 private:
  kv_Ref<platform::BitmapView> m_image;
};

}  // namespace

std::unique_ptr<kv_IBitmapFilter> kv_BitmapFilterFactory::Create(int type) {
  return type == kv_BitmapFilterType::GRAY ? std::make_unique<GrayFilter>() : nullptr;
}
