/*
 * Declares a page that splits its picture into one function per kind of drawing, all called from
 * draw().
 */
#pragma once

#include "gallery/page.h"
#include "render/context3d_manager.h"

// Everything that the renderer can do with textured quads.
class QuadsPage final : public Page {
 public:
  QuadsPage();
  ~QuadsPage() override;
  void draw(kv_Renderer2D& renderer, double seconds) override;

 private:
  void drawSwarm(kv_Renderer2D& renderer, double seconds);
  void drawPrograms(kv_Renderer2D& renderer);
  void drawBlendModes(kv_Renderer2D& renderer);
  void drawColours(kv_Renderer2D& renderer);
  void drawClipped(kv_Renderer2D& renderer, double seconds);
  void drawTiles(kv_Renderer2D& renderer);
  // Calls itself with depth + 1; the caller pushes the root's place and starts at 0.
  void drawBranch(kv_Renderer2D& renderer, double seconds, int depth);
  void drawShapes(kv_Renderer2D& renderer);

  // Made in the constructor and disposed in the destructor.
  kv_Ref<kv_TextureProxy> m_ball, m_tile;
};
