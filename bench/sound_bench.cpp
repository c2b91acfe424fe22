#include "measure.h"
#include "sound/effect_players.h"
#include "support/stages/sound_stage.h"

// An update of the sound managers with 24 sounds on the map, and music, all under ducking. It should take less than
// 0.1 ms, and "allocations" must be 0. When the camera moves, every sound's pan goes to the device; when it stands and
// the ducking holds, nothing does.

namespace {

void update(benchmark::State& state) {
  SoundStage stage;
  double camera = 0;
  stage.manager->dispose();
  stage.manager = kv_Make<kv_SoundManager>([&](const kv_Vector3D& point) {
    return kv_Point{point.x - camera, point.y};
  });
  stage.preload();
  stage.ducker->SetBGM(stage.manager->PlaySound(SoundStage::TOWN, true));
  for (int i = 0; i < 24; ++i) kv_PlayerWorldSe::Play(SoundStage::NEAR, true, {i * 20.0 - 240, 150});
  stage.ducker->SetDuckingInfo(1);
  kv_SoundDuckingManager::INST_SE->SetDuckingInfo(0, 0.8, 1e9, 1);
  measure(state, [&] {
    camera = std::fmod(camera + double(state.range(0)), 200);
    stage.update(1e-7);
  });
}
BENCHMARK(update)->ArgName("camera")->Arg(0)->Arg(3)->Unit(benchmark::kMicrosecond);

}  // namespace
