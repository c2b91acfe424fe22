#pragma once

#include <memory>
#include <string>

#include "objects/call.h"
#include "platform/pictures/bitmap.h"
#include "render/shader_helper.h"

// How a picture fits into a texture: a set of qd_ShaderHelper::TextureSizeOption and the largest side.
struct kv_TextureFit {
  std::uint32_t options = qd_ShaderHelper::DEFAULT;
  int maxSide = qd_ShaderHelper::MAX_TEXTURE_SIDE;
  std::int64_t mostPixels = platform::MOST_PIXELS;  // a larger picture is none
};

struct kv_LoadedPicture {
  int width = 0, height = 0;  // of the picture; 0 when there is none or it is damaged
  platform::Pixels texels;    // as its texture will hold it; none when a texture cannot have its size
  platform::Pixels original;  // only for those who ask
  std::string container;      // instead of all this when the file is a texture itself

  explicit operator bool() const { return width > 0 || !container.empty(); }
};

// Pictures on their way from a file into a texture. They are decoded, scaled and padded on worker threads and handed
// over in the order in which they were asked for, each once: so many a frame that uploading them takes 3 ms.
namespace kv_PictureLoader {

using Take = kv_Call<kv_LoadedPicture&>;

void Decode(const std::shared_ptr<const std::string>& file, const kv_TextureFit& fit, Take take,
            bool withOriginal = false);
void Load(const std::string& key, const kv_TextureFit& fit, const Take& take);

}  // namespace kv_PictureLoader

// On any thread. Empty when a texture cannot have the picture's size.
platform::Pixels kv_FitIntoTexture(platform::Pixels picture, const kv_TextureFit& fit);
