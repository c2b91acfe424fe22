// 10,000 resources with 5 shared dependencies each, their data in memory.
#include <benchmark/benchmark.h>

#include <vector>

#include "base/events/event_helper.h"
#include "files/content.h"
#include "resource/resource_factory.h"

namespace {

using Answer = kv_Call<int, const kv_Content&>;
// Takes the place of a disk: a request for a file only leaves its callback here, and the loop in
// loadAndLetGo answers it later.
std::vector<Answer> opened;

class Core : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  // Lets go of the dependencies first. As long as a core holds them, their own cores cannot go,
  // and the wait at the end of loadAndLetGo would not come to its end.
  void dispose() override {
    m_needed.clear();
    kv_Resource_Core::dispose();
  }

 protected:
  bool Deserialize(const kv_Content&) override {
    if (GetURL()[0] == 'c') {
      // Only names with a 'c' have dependencies; those with a 'd' have none, which ends the chain.
      // c1234 belongs to group 12 and asks for d12-0 to d12-4, as do all from c1200 to c1299. So
      // 10,000 resources share 500 dependencies.
      const int group = std::stoi(GetURL().substr(1)) / 100;
      for (int i = 0; i < 5; ++i)
        m_needed.push_back(
            kv_ResourceFactory::Create("d" + std::to_string(group) + "-" + std::to_string(i), kv_ResourceType::BITMAP));
    }
    OnDecorded(0);
    return true;
  }

 private:
  std::vector<kv_Ref<kv_Resource_Inst>> m_needed;
};

void loadAndLetGo(benchmark::State& state) {
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::BITMAP] = kv_KindOf<Core, kv_Resource_Inst>();
  const kv_ResourceFiles files{[](std::string_view) { return true; },
                               [](const std::string&, Answer answer) { opened.push_back(std::move(answer)); }};
  for (auto _ : state) {
    kv_ResourceFactory::init(kinds, files);
    std::vector<kv_Ref<kv_Resource_Inst>> held;
    for (int i = 0; i < state.range(0); ++i)
      held.push_back(kv_ResourceFactory::Create("c" + std::to_string(i), kv_ResourceType::BITMAP));
    bool done = false;
    // Reserved after all resources have been asked for, so that it waits for the whole load.
    kv_ResourceFactory::ReserveEvent([&] { done = true; });
    while (!done) {
      // The list is emptied before the answers run, because an answer can create dependencies,
      // whose requests are added to opened meanwhile. Going through opened itself would break when
      // it grows; the new requests are answered in the next round.
      for (const auto& answer : std::exchange(opened, {})) answer(0, {});
      qd_EventHelper::ForceFlush();
    }
    // The release is measured too, and the next run calls init only after the last core has gone.
    held.clear();
    while (kv_ResourceFactory::count().cores > 0) qd_EventHelper::ForceFlush();
  }
}
BENCHMARK(loadAndLetGo)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace
