/*
 * Measures the table of localised texts: reading 100,000 of them from one binary body, and looking
 * them up by id. Both benchmarks get their input from bodyOfTexts, which writes the count first
 * and then one record for each text.
 */
#include "base/bytes.h"
#include "data/text_l10n.h"
#include "measure.h"

namespace {

constexpr std::uint32_t FIRST = 7000000, COUNT = 100000;

std::string bodyOfTexts() {
  kv_ByteWriter body;
  body.u32(COUNT);
  for (std::uint32_t id = FIRST; id < FIRST + COUNT; ++id) {
    body.u32(id), body.u32(id);
    body.flag(false);
    body.text("A sentence of usual length, number " + std::to_string(id));
  }
  return body.bytes;
}

void readTexts(benchmark::State& state) {
  const std::string body = bodyOfTexts();
  for (auto _ : state) {
    kv_TextL10N texts;
    benchmark::DoNotOptimize(texts.DeserializeBinarys(body));
  }
}
BENCHMARK(readTexts)->Unit(benchmark::kMillisecond);

// The step of 7919 has no factor in common with COUNT, so the ids jump about, yet each text is
// visited once before any comes again: 100 full rounds in ten million lookups.
void tenMillionTexts(benchmark::State& state) {
  kv_TextL10N texts;
  texts.DeserializeBinarys(bodyOfTexts());
  // Taken after the texts have been read, so the counter shows the allocations of the lookups
  // alone.
  const std::size_t before = allocations;
  for (auto _ : state)
    for (std::uint32_t i = 0, id = 0; i < 10000000; ++i, id = (id + 7919) % COUNT)
      benchmark::DoNotOptimize(texts.Get(FIRST + id).data());
  state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(tenMillionTexts)->Unit(benchmark::kMillisecond);

}  // namespace
