#pragma once

#include "gallery/content.h"
#include "gallery/page.h"
#include "model/material_set.h"
#include "model/shared_resource.h"

// The cells of the number font with their numbers, what is written with them, and cells held by their pivots.
class MaterialsPage final : public Page {
 public:
  MaterialsPage() { load(); }
  ~MaterialsPage() override { m_shared->dispose(); }
  void draw(kv_Renderer2D& renderer, double seconds) override;
  void changeScene() override;

 private:
  void load();
  void drawCells(kv_Renderer2D& renderer);
  void drawNumbers(kv_Renderer2D& renderer, double seconds);
  void drawTransformed(kv_Renderer2D& renderer);
  void drawHeld(kv_Renderer2D& renderer, double seconds);

  Content m_content{Content::sampleAtlases()};
  kv_Ref<qd_SharedResource> m_shared = kv_Make<qd_SharedResource>();
  kv_Ref<kv_Resource_MaterialSet> m_held;
};
