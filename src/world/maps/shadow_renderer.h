#pragma once

#include "render/renderable.h"

class kv_EntityFactory;
class kv_Renderer2D;

// Draws the shadows of the entities in view, below all of them. In the simple mode each entity draws its blot onto the
// screen. In the real mode, at the highest rendering quality, each draws its shape in grey into one texture, which
// then darkens the screen at once: shadows that overlap are no darker than one.
class kv_ShadowRenderer final : public kv_IBase {
 public:
  enum : int { MODE_SIMPLE, MODE_REAL };
  static inline kv_ShadowRenderer* INST = nullptr;
  static int Mode() { return s_mode; }  // of the last Render

  kv_ShadowRenderer();  // the engine must have its GPU context
  void dispose() override;

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr);

 private:
  ~kv_ShadowRenderer() override;

  void drawShapes(kv_EntityFactory& entities);
  void darken(kv_IRenderer& renderer, const kv_Rectangle& view) const;

  static inline int s_mode = MODE_SIMPLE;
  kv_Ref<kv_TextureProxy> m_texture;
  kv_Ref<kv_Renderer2D> m_renderer;
};
