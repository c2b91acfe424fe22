/*
 * Plays a fixed script on a test clock and writes down what happens, so that the order of late
 * calls, events, schedules and tweens can be read from the text. begin sets everything up, and run
 * then moves the clock on and calls frame, which brings the late calls, the tweens and the
 * schedules up to date. All of them report through say, which puts the time since the start before
 * each line.
 */
#include "timeline/script.h"

#include <fmt/format.h>

#include <stdexcept>

#include "base/event_helper.h"
#include "base/event_schedule.h"
#include "base/time_helper.h"
#include "base/tween.h"
#include "platform/clock.h"

namespace {

constexpr int FRAME = 125;  // its seconds add up without rounding

const kv_EventType<int> LEVEL_UP{"levelup"};

class Play : public kv_IBase {
 public:
  std::string run();

 private:
  void say(std::string_view what) { m_text += fmt::format("{:5} {}\n", platform::nowMs() - m_start, what); }
  void onLevelUp(int level) { say(fmt::format("event: level {}", level)); }
  void begin();
  void frame();

  // Must stand before m_start: members are initialised in this order, and m_start reads the time
  // from this clock.
  platform::TestClock m_clock{10000};
  std::int64_t m_start = platform::nowMs();
  std::int64_t m_lastTick = 0;
  std::string m_text;
  kv_Ref<kv_EventDispatcher> m_player = kv_Make<kv_EventDispatcher>();
  kv_Ref<kv_Juggler> m_juggler = kv_Make<kv_Juggler>();
  kv_Ref<kv_EventScheduleMgr> m_schedules = kv_Make<kv_EventScheduleMgr>();
  struct Sprite : kv_IBase {
    double x = 0;
  };
  kv_Ref<Sprite> m_ball = kv_Make<Sprite>(), m_light = kv_Make<Sprite>();
};

void Play::begin() {
  using qd_EventHelper::DispatchEvent;
  // Frames come every 125 ms, so this call and the next are both due by the frame at 250. Their
  // lines show that the due time decides, not the order of asking.
  DispatchEvent(250, [this] { say("late call, asked for first and due second"); });
  DispatchEvent(150, [this] {
    say("late call, due first");
    m_player->dispatchEventWith(LEVEL_UP, 2);
    m_player->dispatchEventWith(LEVEL_UP, 3);
    say("late call ends, and then its events arrive");
  });
  // Both calls at 350 fall into the frame at 375, so the second shows that an error doesn't take
  // the rest down with it.
  DispatchEvent(350, [] { throw std::runtime_error("a late call that fails"); });
  DispatchEvent(350, [this] { say("late call after one that failed"); });

  m_player->addEventListener<&Play::onLevelUp>(LEVEL_UP, this);
  m_schedules->RegistInterval(0.5, [this] { say("schedule: every half second of the game"); });
  m_schedules->RegistDuration(1, [this] { say("schedule: once after a second of the game"); });

  auto ball = kv_Tween::fromPool(1, kv_Transitions::EASE_OUT);
  ball->animate<&Sprite::x>(m_ball.get(), 100);
  // Two runs, the second reversed: out to 100 in one second of the game and back in another.
  ball->repeatCount = 2;
  ball->reverse = true;
  ball->onRepeat = [this] { say("tween: the ball turns round"); };
  ball->onComplete = [this] { say("tween: the ball is back"); };
  m_juggler->add(ball);

  auto light = kv_Tween::fromPool(1);
  light->animate<&Sprite::x>(m_light.get(), 1);
  light->useRealTime = true;
  light->onComplete = [this] { say("tween: the light is on, in real time"); };
  m_juggler->add(light);

  // Takes effect in the frame at 625, the first after it is due. The pause is ended by a late call
  // too, so late calls must go on while the game stands still.
  DispatchEvent(620, [this] { say("pause"), qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information); });
  DispatchEvent(1220, [this] { say("the pause ends"), qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information); });
  DispatchEvent(1560, [this] { say("doubled speed"), qd_TimeHelper::SetTimeScale(2); });
}

void Play::frame() {
  // Comes before the tick is read, so that a pause or a new speed is set before this frame is
  // measured.
  qd_EventHelper::ForceFlush();
  const std::int64_t tick = qd_TimeHelper::GetTickCount();
  // The exchange stores the new tick and gives back the old one. The difference is in
  // milliseconds, while tweens and schedules count in seconds.
  const double elapsed = double(tick - std::exchange(m_lastTick, tick)) / 1000;
  m_juggler->Update(elapsed);
  m_schedules->Update(elapsed);
  say(fmt::format("frame: game {:4} ms, ball {:5.1f}, light {:.1f}", tick - m_start, m_ball->x, m_light->x));
  qd_EventHelper::ForceFlush();
}

std::string Play::run() {
  // The helpers keep their state outside this object, so what an earlier play left must go before
  // the first tick is read.
  qd_EventHelper::reset();
  qd_TimeHelper::reset();
  m_lastTick = qd_TimeHelper::GetTickCount();
  begin();
  // 20 frames of 125 ms make 2500 ms, which is past the last late call at 1560.
  for (int i = 0; i < 20; ++i) {
    m_clock.advance(FRAME);
    frame();
  }
  // Their callbacks hold a plain pointer to this object, so they are let go before it is.
  m_schedules->dispose();
  m_juggler->dispose();
  return m_text;
}

}  // namespace

std::string playTimeline() { return kv_Make<Play>()->run(); }
