/*
 * Measures frames of the world map's screen, with the camera gliding and at rest. Both benchmarks
 * share one stage, which is built on first use. It enlarges the spot table before the screen is
 * made, then loads the screen's resources and has it reload its spots.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/worldmap_tables.h"
#include "files/csv.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/worldmap/worldmap_screen.h"
#include "sample_bench_stage.h"

// The world map with 60 spots. The goals: a frame under 1 ms while the camera moves, up to the renderer's batches, and
// no allocation in a frame in which nothing is touched.

namespace {

constexpr int SPOTS = 60;

// The sample's spots again and again, all over the map.
void addSpots() {
  auto& table = const_cast<kv_Table<kv_WorldmapSpotInfoType>&>(kv_DataFactory::WorldmapSpotInfo());
  // Taken before any row is added, so that copies are made of the sample's own spots only.
  const std::vector<int> own = table.Keys();
  auto& names = const_cast<kv_Names&>(WorldmapSpotCID::names());
  std::string csv = table.writeCsv();
  std::vector<std::string> lines;
  // Each line keeps its line break and can be appended as it is.
  for (std::size_t at = 0, end; (end = csv.find('\n', at)) != csv.npos; at = end + 1)
    lines.push_back(csv.substr(at, end - at + 1));
  for (int i = table.Count(); i < SPOTS; ++i) {
    const std::string before(names.name(own[std::size_t(i) % own.size()])), name = "spot_" + std::to_string(i);
    names.add(name, 1000 + i);
    // The line is a copy, as replace changes it. Only a name that begins within the first six
    // characters counts, so rows that mention the spot further on are not copied.
    for (std::string line : lines)
      if (const auto key = line.find(before); key != line.npos && key < 6)
        csv += line.replace(key, before.size(), name);
  }
  kv_CSV source(csv);
  table.readCsv(source);
  // Ten to a row: spot 23 stands at 100 + 3 * 200 = 700 and 100 + 2 * 160 = 420.
  for (int i = 0; i < table.Count(); ++i) {
    auto& spot = const_cast<kv_WorldmapSpotInfoType&>(*table.Get(table.Keys()[std::size_t(i)]));
    spot.m_nSpotPos_X = 100 + i % 10 * 200, spot.m_nSpotPos_Y = 100 + i / 10 * 160;
    spot.m_eOpenConditionTypeA = MissionConditionType::BaseLv, spot.m_OpenConditionA = "0";
  }
}

struct Map : SampleBenchStage {
  Map() {
    addSpots();
    ui->ckey_registCid(UIFileCID::Worldmap, makeScreen<Worldmap_UI>, "None", UILayerGroup::NORMAL);
    ui->ckey_active(UIFileCID::Worldmap);
    awaitResources();
    map().ReloadSpot();
    awaitResources();
  }

  Worldmap_UI& map() const { return *ui->ckey_find<Worldmap_UI>(UIFileCID::Worldmap); }
};

// The stage is never deleted, so no engine is taken down during the program's exit.
const Map& theMap() {
  static const Map& map = *new Map;
  return map;
}

void whileTheCameraMoves(benchmark::State& state) {
  const Map& stage = theMap();
  int glides = 0;
  measure(state, [&] {
    // A new glide starts as soon as the last one ends, to alternating sides and scales, so the
    // camera hardly rests.
    if (!stage.map().view().isCameraMoving()) {
      const bool isOdd = ++glides % 2;
      stage.map().SetCameraEvent({isOdd ? 700.0 : 1300.0, 500}, isOdd ? 0.8 : 1.4);
    }
    stage.frame();
  });
  state.counters["quads"] = stage.engine->Renderer()->RenderCount();
}
BENCHMARK(whileTheCameraMoves)->Unit(benchmark::kMicrosecond);

// The other benchmark may leave a glide under way on the shared stage, so it is played out before
// measuring.
void atRest(benchmark::State& state) {
  const Map& stage = theMap();
  while (stage.map().view().isCameraMoving()) stage.frame();
  measure(state, [&] { stage.frame(); });
}
BENCHMARK(atRest)->Unit(benchmark::kMicrosecond);

}  // namespace
