/*
 * Counts frames and, about once a second, turns them into a rate and samples memory; the numbers
 * are drawn on each call. Render() measures first, so a fresh result shows in the same frame.
 * Until the first second has gathered, rate and memory read 0.
 */
#include "engine/frame_rate.h"

#include <utility>

#include "base/align_type.h"
#include "engine/render_helper.h"
#include "platform/system/facts.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"

namespace {
void place(double x, double y, double scale) {
  // Both are prepended, so the scale acts on the digits before the shift does: the offset itself
  // is not scaled.
  kv_MatrixStack::Current().prependTranslation(x, y, 0);
  kv_MatrixStack::Current().prependScale(scale, scale, 1);
}
}  // namespace

void kv_FrameRate::Render(kv_Renderer2D& renderer, int elapsedMs) {
  measure(elapsedMs);

  const kv_Pushed pushed;
  kv_MatrixStack::Current().identity();
  qd_RenderHelper::RenderNumber(renderer, int(m_current), kv_EAlignType::LEFT_TOP);

  kv_ColorStack::Current().setHue(0.5);
  place(0, 70, 0.5);
  qd_RenderHelper::RenderNumber(renderer, renderer.DrawingCall(), kv_EAlignType::LEFT_TOP);

  kv_ColorStack::Current().setSaturation(2);
  kv_MatrixStack::Current().identity();
  place(0, 110, 0.5);
  qd_RenderHelper::RenderNumber(renderer, m_memTotal, kv_EAlignType::LEFT_TOP);
  kv_MatrixStack::Current().identity();
  place(100, 110, 0.5);
  qd_RenderHelper::RenderNumber(renderer, m_memPrivate, kv_EAlignType::LEFT_TOP);
}

void kv_FrameRate::measure(int elapsedMs) {
  ++m_frames;
  m_gatheredMs += elapsedMs;
  if (m_gatheredMs < 1000) return;
  // 30 frames in 1020 ms give 29.4, drawn as 29. The 20 ms beyond the second are carried into the
  // next measurement.
  m_current = std::exchange(m_frames, 0) * 1000.0 / m_gatheredMs;
  m_gatheredMs %= 1000;
  const platform::Memory memory = platform::memory();
  m_memPrivate = int(memory.own / 1024 / 1024);
  m_memTotal = int(memory.total / 1024 / 1024);
}
