/*
 * Times the event, tween, schedule and quad tree code, first each alone and then together as one
 * frame. The fixtures are built before measure() starts, so their set-up is neither timed nor
 * counted, and each round goes on from the state the last one left. Tweens and one-time calls that
 * end are started again from their own callbacks, which keeps the load level however many rounds
 * are run. Fixtures that use the shared qd_EventHelper flush it before their round returns.
 */
#include <vector>

#include "base/events/event_dispatcher.h"
#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "base/maths/quad_tree.h"
#include "base/time/tween.h"
#include "measure.h"

// What the ground under the game costs a frame. Nothing here may allocate once it is warm; "allocations" must be 0, and
// the whole frame stays under 0.5 ms.

namespace {

struct LateCalls {
  explicit LateCalls(int count) : count(count) {}
  void operator()() {
    // The first argument runs through 0, -19, -38, -57 and so on. Because 7919 and 100 share no
    // factor, every 100 calls in a row use each value from 0 to -99 once, out of order.
    for (int i = 0; i < count; ++i) qd_EventHelper::DispatchEvent(-double(i * 7919 % 100), [this] { ++calls; });
    qd_EventHelper::ForceFlush();
  }
  int count;
  std::size_t calls = 0;
};

const kv_EventType<int> CHANGED{"changed"};

struct Listener : kv_IBase {
  void hear(int value) { sum += value; }
  // One round of eventsNow adds 0 to 99,999, which is 4,999,950,000 and more than 32 bits hold.
  std::int64_t sum = 0;
};

struct Events {
  Events() {
    for (auto& listener : listeners) source->addEventListener<&Listener::hear>(CHANGED, listener.get());
  }
  void now(int count) {
    for (int i = 0; i < count; ++i) source->dispatchEventNow(CHANGED, i);
  }
  void later(int count) {
    for (int i = 0; i < count; ++i) source->dispatchEventWith(CHANGED, i);
    qd_EventHelper::ForceFlush();
  }
  kv_Ref<kv_EventDispatcher> source = kv_Make<kv_EventDispatcher>();
  kv_Ref<Listener> listeners[3] = {kv_Make<Listener>(), kv_Make<Listener>(), kv_Make<Listener>()};
};

struct Sprite : kv_IBase {
  double x() const { return m_x; }
  void setX(double value) { m_x = value; }
  double m_x = 0, y = 0;
};

// About 20 end a frame, and as many new ones follow.
struct Tweens {
  Tweens() {
    // Lengths of 1 to 50 frames, 20 sprites for each, so 20 tweens end in each of the first 50
    // frames. Their successors take 50 frames, which repeats the pattern.
    for (int i = 0; i < 1000; ++i) start(*sprites.emplace_back(kv_Make<Sprite>()), i % 50 + 1);
  }
  ~Tweens() { juggler->dispose(); }
  void start(Sprite& sprite, int frames) {
    // Half a frame short, so that rounding can't shift the end by a frame: 50 frames give 0.825 s,
    // which lies between 49 updates (0.817 s) and 50 (0.833 s).
    auto tween = kv_Tween::fromPool((frames - 0.5) / 60, kv_Transitions::EASE_OUT);
    tween->animate<&Sprite::x, &Sprite::setX>(&sprite, sprite.m_x < 50 ? 100 : 0);
    tween->animate<&Sprite::y>(&sprite, 50);
    // The tween is captured as a plain pointer, since a kv_Ref inside its own callback would keep
    // it alive. The sprite's reference holds because the vector owns it through a kv_Ref and moves
    // only that when it grows.
    tween->onComplete = [this, &sprite, ended = tween.get()] {
      kv_Tween::toPool(ended);
      start(sprite, 50);
    };
    juggler->add(tween);
  }
  void operator()() {
    juggler->Update(1 / 60.0);
    qd_EventHelper::ForceFlush();
  }
  kv_Ref<kv_Juggler> juggler = kv_Make<kv_Juggler>();
  std::vector<kv_Ref<Sprite>> sprites;
};

// Intervals that go on, and calls that come once: 20 of these end a frame and 20 new ones follow.
struct Schedules {
  Schedules() {
    for (int i = 0; i < 800; ++i) manager->RegistInterval(0.1 + i % 10, [this] { ++calls; });
    for (int i = 0; i < 200; ++i) once(i % 10 + 1);
  }
  ~Schedules() { manager->dispose(); }
  void operator()() {
    manager->Update(1 / 60.0);
    qd_EventHelper::ForceFlush();
  }
  void once(int frames) {
    // Registers its own successor ten frames ahead, so the 200 stay spread evenly over ten frames.
    manager->RegistDuration((frames - 0.5) / 60, [this] { once(10), ++calls; });
  }
  kv_Ref<kv_EventScheduleMgr> manager = kv_Make<kv_EventScheduleMgr>();
  std::size_t calls = 0;
};

struct Entity {
  std::uint32_t id;
  kv_Rectangle bounds;
  std::uint32_t ID() const { return id; }
  const kv_Rectangle& Bounds() const { return bounds; }
};

struct Moves {
  Moves() {
    for (std::uint32_t id = 0; id < 2000; ++id) entities.push_back({id, {random(8000), random(4000), 80, 160}});
    for (auto& entity : entities) tree.Insert(entity);
  }
  void operator()() {
    for (int i = 0; i < 500; ++i) {
      Entity& entity = entities[next++ % entities.size()];
      // The bounds change only while the entity is out of the tree, so the tree is not left
      // holding it under an old place.
      tree.Remove(entity.id);
      entity.bounds.x = std::min(std::max(entity.bounds.x + random(40) - 20, 0.0), 8000.0);
      tree.Insert(entity);
    }
    tree.ForEach({random(7000), random(3400), 1136, 640}, [this](Entity&) { return ++found; });
  }
  double random(std::uint32_t below) {
    // Unsigned overflow wraps, and the fixed seed gives the same places in every run. The upper 24
    // bits become a fraction from 0 to just under 1: the first draw is 1015568748, about 0.2365,
    // so random(8000) gives about 1891.6.
    dice = dice * 1664525 + 1013904223;
    return double(dice >> 8) / (1 << 24) * below;
  }
  std::uint32_t dice = 1;
  std::vector<Entity> entities;
  kv_QuadTree<Entity> tree{8, 256, {0, 0, 8000, 4000}};
  std::size_t next = 0, found = 0;
};

void lateCalls(benchmark::State& state) { measure(state, LateCalls(10000)); }
void eventsNow(benchmark::State& state) {
  Events events;
  measure(state, [&] { events.now(100000); });
}
void eventsLater(benchmark::State& state) {
  Events events;
  measure(state, [&] { events.later(100000); });
}
template <class Frame>
void each(benchmark::State& state) {
  Frame frame;
  measure(state, [&] { frame(); });
}

void wholeFrame(benchmark::State& state) {
  LateCalls late(1000);
  Events events;
  Tweens tweens;
  Schedules schedules;
  Moves moves;
  measure(state, [&] {
    late();
    events.later(1000);
    moves();
    tweens();
    schedules();
  });
}

BENCHMARK(lateCalls)->Unit(benchmark::kMicrosecond);
BENCHMARK(eventsNow)->Unit(benchmark::kMicrosecond);
BENCHMARK(eventsLater)->Unit(benchmark::kMicrosecond);
BENCHMARK(each<Tweens>)->Name("tweens")->Unit(benchmark::kMicrosecond);
BENCHMARK(each<Schedules>)->Name("schedules")->Unit(benchmark::kMicrosecond);
BENCHMARK(each<Moves>)->Name("quadTree")->Unit(benchmark::kMicrosecond);
BENCHMARK(wholeFrame)->Unit(benchmark::kMicrosecond);

}  // namespace
