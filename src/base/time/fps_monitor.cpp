/*
 * Shows the frame rate about once a second, as text and as a moving graph. Being added to a stage
 * calls begin, note stores the starting point and orders the next measurement, and measure shows
 * the result and calls note again.
 */
#include "base/time/fps_monitor.h"

#include "base/events/event_helper.h"
#include "platform/clock.h"
#include "platform/display/text_field.h"
#include "platform/system/facts.h"

namespace {
constexpr int SIDE = 100;  // of the graph: as many frames a second fit
constexpr std::uint32_t EVEN = 0xFFFFFF, ODD = 0xFF0000, LINE = 0xFFFFFF00;
}  // namespace

kv_FPSMonitor::kv_FPSMonitor(std::uint32_t (*frameCounter)())
    : m_frameCounter(frameCounter),
      m_text(kv_Make<platform::TextField>()),
      m_graph(kv_Make<platform::Bitmap>(SIDE, SIDE, true, 0x99333333)),
      m_color(EVEN) {
  INST = this;
  m_text->setMultiline(true);
  m_text->setAutoSize(true);
  m_text->selectable = false;
  m_text->background = true;
  m_text->backgroundColor = 0x392C31;
  addChild(m_text);
  const auto shown = kv_Make<platform::BitmapView>(m_graph);
  shown->y = 40;
  addChild(shown);
  add<&kv_FPSMonitor::begin>(ADDED_TO_STAGE, this);
}

kv_FPSMonitor::~kv_FPSMonitor() {
  // A newer monitor may have taken the place.
  if (INST == this) INST = nullptr;
}

void kv_FPSMonitor::begin() {
  // Added again, it must not run two chains of measurements.
  qd_EventHelper::CancelEvent(m_next);
  note();
}

void kv_FPSMonitor::note() {
  m_since = platform::nowMs();
  m_countedFrom = m_frameCounter();
  m_next = qd_EventHelper::DispatchEvent(1000, {this, [this] { measure(); }});
}

void kv_FPSMonitor::measure() {
  // Without a parent the chain ends here, and begin starts a new one.
  if (!parent()) return;
  const std::int64_t now = platform::nowMs();
  // Divides by the time that really passed: 66 frames in 1100 ms give 60.
  const int perSecond = int((m_frameCounter() - m_countedFrom) * 1000 / (now - m_since));
  const platform::Facts& facts = platform::facts();
  m_text->setFormat({.font = "_sans", .size = 14, .color = m_color, .bold = true});
  m_text->setText("(" + facts.runtimeKind + ") " + facts.runtimeVersion +
                  " debug:" + (facts.debugging ? "true" : "false") + "\nFPS: " + std::to_string(perSecond) + " ");
  m_graph->scroll(1, 0);
  // Row 0 is at the top, so 60 frames land on row 40.
  m_graph->setPixel(1, SIDE - perSecond, LINE);
  m_color = now % 2 == 0 ? EVEN : ODD;
  note();
}
