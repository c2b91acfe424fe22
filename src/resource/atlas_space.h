#pragma once

#include <string>

#include "render/texture_proxy.h"

class kv_AtlasBuffer;
class kv_NodeAtlas;

// A window of a texture, in fractions of its width and height.
struct kv_UV {
  double u0 = 0, v0 = 0, u1 = 1, v1 = 1;
};

// The place of one picture in a page that many share. Whoever holds it has the place.
class kv_AtlasSpace final : public kv_IBase {
 public:
  kv_AtlasSpace(kv_AtlasBuffer& buffer, kv_NodeAtlas& place, kv_Ref<kv_TextureProxy> page, std::string url);
  void dispose() override;  // gives the place back

  kv_TextureProxy* bufferAtlas() const { return m_page.get(); }  // the page
  const platform::Area& SpaceRect() const { return m_rect; }     // in pixels of the page
  // A window of the picture as one of the page.
  kv_UV atlasUV(const kv_UV& window = {}) const;
  const std::string& sourceURL() const { return m_url; }
  bool isInAtlas() const;  // until it or its atlas is disposed

 private:
  friend class kv_AtlasBuffer;
  ~kv_AtlasSpace() override { dispose(); }

  kv_Weak<kv_AtlasBuffer> m_buffer;
  kv_NodeAtlas* m_node;
  const kv_Ref<kv_TextureProxy> m_page;
  const platform::Area m_rect;
  const std::string m_url;
  std::size_t m_listed = 0;  // its place in the buffer's list
  bool m_isComing = false;   // its file is on the way again after a loss
};
