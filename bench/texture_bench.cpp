// Pictures from files to textures, and places in an atlas. The software renderer keeps textures in memory that it gets
// anew from the system, which may take longer than all the rest. With the environment of the tests, look at the second
// run: MALLOC_TOP_PAD_=268435456 MALLOC_TRIM_THRESHOLD_=4073741824 MALLOC_MMAP_THRESHOLD_=1073741824
#include <benchmark/benchmark.h>

#include <random>

#include "base/pictures/bitmap_helper.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "resource/atlas_factory.h"
#include "resource/texture.h"
#include "support/stages/offscreen.h"
#include "world/resource_kinds.h"

namespace {

// What this thread has worked, whatever else the machine does.
double workedMs() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Soft shapes with some noise, as painted pictures have.
void paint(const std::string& path, int side, unsigned seed) {
  std::mt19937 dice(seed);
  const auto picture = kv_Make<platform::Bitmap>(side, side);
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x)
      picture->setPixel(x, y, 0xFF000000 | unsigned(x * 255 / side) << 16 | unsigned(y * 255 / side) << 8 | dice() % 8);
  qd_BitmapHelper::SaveToFile(*picture, path);
}

// 500 PNG files, and the longest turn of the main loop meanwhile.
void load(benchmark::State& state) {
  constexpr int PICTURES = 500;
  const int side = int(state.range(0));
  const FreshFolder folder;
  for (int i = 0; i < 10; ++i) paint(folder.path() + "/" + std::to_string(i) + ".png", side, unsigned(i));
  for (int i = 10; i < PICTURES; ++i)
    std::filesystem::copy(folder.path() + "/" + std::to_string(i % 10) + ".png",
                          folder.path() + "/" + std::to_string(i) + ".png");
  Offscreen screen(64, 64);
  kv_DOMAIN::SetFolders(folder.path() + "/", "");
  double longest = 0;
  int slow = 0;
  for (auto _ : state) {
    kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
    std::vector<kv_Ref<kv_Resource_Inst>> held;
    held.reserve(PICTURES);
    for (int i = 0; i < PICTURES; ++i)
      held.push_back(kv_ResourceFactory::Create(std::to_string(i) + ".png", kv_ResourceType::TEXTURE));
    bool isDone = false;
    kv_ResourceFactory::ReserveEvent([&] { isDone = true; });
    longest = slow = 0;
    while (!isDone) {
      const double start = workedMs();
      platform::turn(1);
      const double worked = workedMs() - start;
      longest = std::max(longest, worked);
      slow += worked > 4;
    }
    state.PauseTiming();
    held.clear();
    kv_ResourceFactory::disposeAll();
    state.ResumeTiming();
  }
  state.counters["longest turn, ms"] = longest;
  state.counters["turns over 4 ms"] = slow;
}
BENCHMARK(load)->Arg(640)->Arg(512)->Arg(64)->Unit(benchmark::kMillisecond)->UseRealTime();

void placeAndFree(benchmark::State& state) {
  constexpr int PLACES = 5000;
  Offscreen screen(64, 64);
  const auto factory = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
  const kv_LoadedPicture picture{64, 64, kv_Make<platform::Bitmap>(64, 64)->pixels(), {}, {}};
  std::mt19937 dice(1);
  for (auto _ : state) {
    std::vector<kv_Ref<kv_AtlasSpace>> spaces;
    for (int i = 0; i < PLACES; ++i) {
      spaces.push_back(kv_AtlasFactory::AllocBitmapData(1, picture, "icon.png"));
      if (spaces.size() < 2000) continue;
      std::swap(spaces[dice() % spaces.size()], spaces.back());
      spaces.pop_back();
    }
  }
  factory->dispose();
}
BENCHMARK(placeAndFree)->Unit(benchmark::kMillisecond);

}  // namespace
