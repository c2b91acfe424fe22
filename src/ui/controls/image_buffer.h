#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "objects/ref.h"

class kv_IRenderableObject;
class kv_IRenderer;
class kv_Resource_Inst;
class kv_Resource_Texture;
class kv_TextureProxy;

// Where a picture goes, from the origin of the current matrix on.
struct kv_PictureBox {
  double width = 0, height = 0;
  bool flip_h = false, flip_v = false;
  bool boundfit = false;   // stretched to the box, unless one of the next two says how; else at its own size
  bool keepratio = false;  // all of it inside, centred; wins over the next
  bool cropratio = false;  // it fills the box, centred; nothing clips what is beyond
};

// The textures of the pictures that controls load by their paths, by handle; 0 is none. It evicts nothing. A handle is
// never given twice, so one that it no longer holds is harmless.
class kv_ImageInstantBuffer final : public kv_IBase {
 public:
  explicit kv_ImageInstantBuffer(int capacity) : capacity(capacity) {}
  void dispose() override;

  int Alloc(std::string_view path);  // a new handle at each call, while the picture may still load; 0 without a file
  // The picture stays in memory until the next late calls, so one that is asked for again at once does not blink.
  void Free(int handle);
  bool Has(int handle) const { return m_textures.contains(handle); }
  bool IsReady(int handle) const;  // its picture shows
  int Length() const { return int(m_textures.size()); }
  void DestoryForce();  // frees all

  // A picture is as large as its file says, whatever became of it in its texture. Flipped, it stays in its place.
  void Render(kv_IRenderer& renderer, int handle, const kv_PictureBox& box) const;
  static void Renderimage(kv_IRenderer& renderer, kv_TextureProxy* texture, const kv_PictureBox& box);
  // What is no texture is flipped about the box's left or top edge.
  static void RenderObject(kv_IRenderer& renderer, kv_IRenderableObject* object, const kv_PictureBox& box);

  const int capacity;  // sets no limit

 private:
  std::map<int, kv_Ref<kv_Resource_Texture>> m_textures;
  std::vector<kv_Ref<kv_Resource_Inst>> m_lingering;
};
