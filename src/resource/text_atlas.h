#pragma once

#include <map>

#include "render/picture_loader.h"
#include "render/texture_proxy.h"

// Whoever holds something that may be taken away, and then makes it again.
class kv_IValidator {
 public:
  virtual void invalidate() = 0;

 protected:
  ~kv_IValidator() = default;
};

// The textures of rasterised texts, by handle. A text is never scaled: its texture is the next power of two, and only
// the part with the text is drawn. Owners leave the image as it is, since the texture is made from it again after a
// lost context.
class kv_TextAtlasBuffer final : public kv_IBase {
 public:
  void dispose() override;

  // 0 when there is no image, or nothing to draw with.
  int Alloc(const kv_Ref<platform::Bitmap>& image, kv_IValidator* owner,
            int maxSize = qd_ShaderHelper::MAX_TEXTURE_SIDE);
  void Free(int handle);
  bool Refresh(int handle, const kv_Ref<platform::Bitmap>& image);  // another text under the same handle
  bool Has(int handle) const { return m_texts.contains(handle); }
  int Length() const;  // those with a texture
  void Render(kv_IRenderer& renderer, int handle, double x, double y) const;

  void DestoryForce();  // takes them all away and tells their owners

 private:
  struct Text {
    kv_Ref<kv_TextureProxy> texture;  // null when the last refresh failed
    kv_Weak<kv_IValidator> owner;
    int maxSize = 0;
  };
  int nextHandle() const;

  static inline int s_last = -1;  // handles of an emptied store are not given again soon
  std::map<int, Text> m_texts;
};
