/*
 * Runs a coloured flash as a small state machine: armed, fading in, holding, fading out, ended.
 * Updates move it on and set the alpha, and rendering fills the window with the colour at that
 * alpha.
 */
#include "game/story/portraits/portrait_flash.h"

#include "base/maths/numbers.h"
#include "engine/core_engine.h"
#include "render/renderable.h"

void PortraitFlash::start(const std::vector<double>& values) {
  const auto value = [&](std::size_t place) { return place < values.size() ? values[place] : 0; };
  *this = {};
  m_isOn = !values.empty();
  m_colour = kv_ToUint(value(0)) & 0xFFFFFF;
  m_fadeInTime = value(1), m_holdTime = value(2), m_fadeOutTime = value(3), m_peak = value(4);
}

void PortraitFlash::enter(int state) { m_state = state, m_elapsed = 0; }

void PortraitFlash::update(double elapsed) {
  if (!m_isOn || m_state == FLASH_FADEEND) return;
  // The first update only starts the clock, so its elapsed time is not counted.
  if (m_state == ARMED) return enter(FLASH_FADEIN);
  m_elapsed += elapsed;
  if (m_state == FLASH_FADEIN) {
    // Comparing first keeps a time of 0 from being divided by. With a peak of 0.8 and 0.5 seconds,
    // the alpha is 0.4 after 0.25.
    if (m_elapsed >= m_fadeInTime) m_alpha = m_peak, enter(FLASH_FADEDURATION);
    else m_alpha = m_peak * m_elapsed / m_fadeInTime;
  } else if (m_state == FLASH_FADEDURATION) {
    if (m_elapsed >= m_holdTime) enter(FLASH_FADEOUT);
  } else if (m_elapsed >= m_fadeOutTime) {
    m_alpha = 0, enter(FLASH_FADEEND);
  } else {
    m_alpha = m_peak * (1 - m_elapsed / m_fadeOutTime);
  }
}

void PortraitFlash::render(kv_IRenderer& renderer) const {
  if (!m_isOn || m_state == ARMED || m_state == FLASH_FADEEND) return;
  const kv_Rectangle window = kv_EngineINST->GetOriginalViewPort();
  // The alpha must lie between 0 and 1, as the mask keeps just the low eight bits.
  const std::uint32_t alpha = kv_ToUint(m_alpha * 255) & 0xFF;
  renderer.FillRect(0, 0, kv_ToInt(window.width), kv_ToInt(window.height), alpha << 24 | m_colour);
}
