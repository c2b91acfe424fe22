/*
 * Moves a clock second by second and checks the text and graph of a frame rate display, on a stage
 * and off it.
 */
#include "base/time/fps_monitor.h"

#include <gtest/gtest.h>

#include "base/events/event_helper.h"
#include "platform/clock.h"
#include "platform/display/text_field.h"

namespace {

// A running total: the monitor has to show the difference, 24 when it goes from 120 to 144.
std::uint32_t frames = 0;

TEST(FPSMonitor, DrawsTheFramesOfEachSecondWhileItIsOnAStage) {
  platform::TestClock clock;
  qd_EventHelper::reset();
  const auto stage = kv_Make<platform::Stage>(400, 300);
  const auto monitor = kv_Make<kv_FPSMonitor>([] { return frames; });
  const auto second = [&](std::uint32_t more) {
    frames += more;
    clock.advance(1000);
    const std::string& text = monitor->text().text();
    // Without a line break find() gives npos, which substr() would reject by throwing; the clamp
    // yields "".
    return text.substr(std::min(text.find('\n'), text.size()));
  };
  EXPECT_EQ(second(60), "");
  stage->addChild(monitor);
  EXPECT_EQ(second(60), "\nFPS: 60 ");
  EXPECT_EQ(second(24), "\nFPS: 24 ");
  // The heights fit 100 minus the rate: 40 for 60 frames, 76 for 24.
  EXPECT_EQ(monitor->graph().pixel(2, 40), 0xFFFFFF00);
  EXPECT_EQ(monitor->graph().pixel(1, 76), 0xFFFFFF00);
  stage->removeChild(monitor.get());
  EXPECT_EQ(second(30), "\nFPS: 24 ");
}

}  // namespace
