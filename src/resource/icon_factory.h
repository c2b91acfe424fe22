#pragma once

#include <array>
#include <map>
#include <optional>

#include "base/lists/queues.h"
#include "data/enums/screen_types.h"
#include "objects/call.h"
#include "render/renderable.h"
#include "resource/texture.h"

struct kv_ItemBaseInfoType;

// One icon, for whoever draws or takes a picture of things. It names the icon and not its texture, which may come and
// go meanwhile.
class kv_IconRenderable final : public kv_IBase, public kv_IRenderableObject {
 public:
  kv_IconRenderable(int iconType, int index, int size) : m_iconType(iconType), m_index(index), m_size(size) {}
  void dispose() override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int width() const override { return m_size; }
  int height() const override { return m_size; }

 private:
  int m_iconType, m_index, m_size;
};

// The small square pictures of items, skills, fellows and the rest, by IconType and index. A picture is loaded when it
// is first drawn; of more than 1024 the oldest goes.
class kv_IconFactory final : public kv_IBase {
 public:
  static inline kv_IconFactory* INST = nullptr;
  static constexpr int BUFFER_CNT = 1024;
  using Ready = kv_Call<const kv_Ref<kv_IconRenderable>&>;

  kv_IconFactory();
  void dispose() override;

  // Null when there is no such icon. `onReady` gets the same once its picture has loaded, or could not be.
  static kv_Ref<kv_IconRenderable> GetIconAtlas(int iconType, int index, const Ready& onReady = nullptr);
  // At the origin of the current matrix. False when nothing was drawn, also because the picture is still to come.
  static bool RenderIcon(kv_IRenderer& renderer, int iconType, int index, double width, double height);
  static int GetIconSize(int iconType);                     // the edge in pixels, -1 for a type without icons
  static std::string GetIconPath(int iconType, int index);  // of its picture; empty where there can be none
  static int GetIconTypeFromItemInfo(const kv_ItemBaseInfoType* item);  // -1 when it has none

  static void Destory(int iconType);  // the type has no icons any more
  void DestoryForce();                // all pictures and render objects

 private:
  struct Icons {
    std::map<int, kv_Ref<kv_Resource_Texture>> textures;   // by the number of the file
    std::map<int, kv_Ref<kv_IconRenderable>> renderables;  // by the caller's index
  };
  static Icons* iconsOf(int iconType);
  kv_Resource_Texture* texture(int iconType, int index);
  kv_Ref<kv_Resource_Texture> load(const std::string& path);
  kv_Ref<kv_IconRenderable> renderable(int iconType, int index);

  std::array<std::optional<Icons>, IconType::MAX> m_icons;
  kv_CircularQueue<kv_Ref<kv_Resource_Texture>> m_pool{BUFFER_CNT};
};
