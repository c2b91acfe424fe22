#pragma once

#include <optional>

#include "base/maths/geometry.h"

class kv_IRenderer;

// Clips what is drawn while it lives: to a rectangle under the current matrix, and to what clips already.
//   const kv_PushedScissor clip(renderer, bounds);
//   if (clip.isEmpty()) return;
class kv_PushedScissor {
 public:
  kv_PushedScissor(kv_IRenderer& renderer, const kv_Rectangle& area);
  ~kv_PushedScissor();
  kv_PushedScissor(const kv_PushedScissor&) = delete;
  kv_PushedScissor& operator=(const kv_PushedScissor&) = delete;

  bool isEmpty() const { return !m_area; }  // nothing of it would be seen, so that drawing must be left out

 private:
  kv_IRenderer& m_renderer;
  std::optional<kv_Rectangle> m_before, m_area;
};
