#pragma once

#include <cstdint>

#include "platform/display/display.h"

namespace platform {
class TextField;
}

// A developer's overlay for the display list: what the client runs on, the frames of the last second, and their graph.
// It measures while it is on a stage.
class kv_FPSMonitor final : public platform::DisplayContainer {
 public:
  static inline kv_FPSMonitor* INST = nullptr;

  explicit kv_FPSMonitor(std::uint32_t (*frameCounter)());

  const platform::TextField& text() const { return *m_text; }
  const platform::Bitmap& graph() const { return *m_graph; }

 private:
  ~kv_FPSMonitor() override;
  void begin();
  void measure();
  void note();

  std::uint32_t (*m_frameCounter)();
  kv_Ref<platform::TextField> m_text;
  kv_Ref<platform::Bitmap> m_graph;
  std::uint32_t m_color;  // of the next text
  std::uint32_t m_countedFrom = 0;
  std::int64_t m_since = 0;
  int m_next = -1;
};
