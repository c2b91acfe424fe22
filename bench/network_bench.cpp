#include "measure.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "support/wire.h"

namespace {

// 10,000 move notices from the system's buffer to their hook, with the far end's sending: less than 5 ms, and
// "allocations" must be 0.
void moveNotices(benchmark::State& state) {
  constexpr int COUNT = 10000;
  Wire wire;
  std::string bytes;
  for (int i = 0; i < COUNT; ++i) bytes += framesOf(CPacket_MOVE_NOTIFY{.m_UserUID = std::uint32_t(i)});
  int heard = 0;
  kv_DefClientPacket::INST().onAnswer<CPacket_MOVE_NOTIFY>([&](auto&) { ++heard; });
  double flushes = 0, rounds = 0;
  measure(state, [&] {
    wire.write(bytes);
    heard = 0, ++rounds;
    while (heard < COUNT) kv_NetworkUtil::Flush(), ++flushes;
  });
  state.counters["flushes"] = flushes / rounds;
}
BENCHMARK(moveNotices)->Unit(benchmark::kMillisecond);

// Three times in every frame: less than 10 µs.
void idleFlush(benchmark::State& state) {
  Wire wire;
  measure(state, kv_NetworkUtil::Flush);
}
BENCHMARK(idleFlush)->Unit(benchmark::kMicrosecond);

}  // namespace
