#pragma once

#include <vector>

#include "render/picture_loader.h"
#include "resource/atlas_space.h"
#include "resource/node_atlas.h"

class kv_AtfFormat;

// Pictures that are drawn together, in a few large textures, so that many of them take one draw call. After a lost
// context each is read from its file again.
class kv_AtlasBuffer final : public kv_IBase {
 public:
  static constexpr int MOST_PAGES = 5, PAGE_SIDE = 2048;

  void dispose() override;

  // Null when there is no room, or when a side of the picture is no power of two.
  kv_Ref<kv_AtlasSpace> AllocBitmapData(const kv_LoadedPicture& picture, const std::string& url);
  kv_Ref<kv_AtlasSpace> AllocAtf(const kv_Ref<kv_AtfFormat>& container, const std::string& url);
  void Free(kv_AtlasSpace& space);

  // Whether nothing was added since the last flush.
  bool IsValid() const { return !m_isChanged; }
  void Flush() { m_isChanged = false; }

 private:
  struct Page {
    kv_Ref<kv_TextureProxy> texture;
    std::unique_ptr<kv_NodeAtlas> root;
  };
  kv_Ref<kv_AtlasSpace> alloc(int width, int height, const std::string& url);
  bool addPage();
  void restore(int page);
  void takeBack(kv_AtlasSpace& space, const kv_LoadedPicture& picture);

  std::vector<Page> m_pages;
  std::vector<kv_AtlasSpace*> m_spaces;
  int m_coming = 0;  // files on their way after a loss
  bool m_isChanged = false;
};
