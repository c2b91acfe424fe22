#pragma once

#include "base/maths/geometry.h"

class kv_IRenderer;
class kv_Resource_Material;

// The round shadow under a figure: cell 0 of a material, which may be missing or still load. Made for one drawing.
class kv_ShadowBlot {
 public:
  explicit kv_ShadowBlot(const kv_Resource_Material* material);

  bool isReady() const { return m_size.x > 0; }  // ask nothing else of one that is not
  double scaleFor(double radius) const { return 2 * radius / m_size.x; }
  void render(kv_IRenderer& renderer, kv_Point centre, kv_Point scale) const;

 private:
  const kv_Resource_Material* m_material;
  kv_Point m_size;
};
