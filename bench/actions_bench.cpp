#include "base/events/event_helper.h"
#include "files/domain.h"
#include "files/pack_factory.h"
#include "fresh_folder.h"
#include "gallery/small_game.h"
#include "measure.h"
#include "model/model_file.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "support/stages/doll.h"

// 300 figures that act without a pause, updated but not drawn: under 0.15 ms a frame, and no allocation.

namespace {

constexpr std::uint32_t LEAP = kv_FsmType::MakeAnimationType(kv_FsmType::SKILL_LAUNCH, 1);

// It leaps to and fro, lunges meanwhile, and passes 40 signals in each leap.
struct Acrobat : Doll {
  bool BeginUpdate(double elapsed) override {
    if (Update_Animation(elapsed) < elapsed) leap();
    return true;
  }
  void leap() { act(LEAP, kv_MakeAniSetInfo(*this, LEAP, OrgPos() + kv_Vector3D{way = -way, 0})); }
  double way = 200;
};

// Sounds and reports have benchmarks of their own: here there is no sound manager, and no action key.
std::string busyModel() {
  kv_ModelFile file;
  file.read(kv_PackFactory::INST().OpenFile("media/model/man.bin"));
  auto& leap = *std::ranges::find(file.actions, LEAP, &kv_ModelFile::Action::key);
  leap.mass = {false, {{false, 0, 0.1, 1, 0, 10}, {false, 0.5, 0.1, -1, 0, -10}}};
  leap.signals.clear();
  for (int i = 0; i < 40; ++i) {
    kv_Signal& signal = leap.signals.emplace_back(kv_Signal{i % 4 == 1 ? kv_eDIR::LEFTDOWN : kv_eDIR::ALL});
    signal.OffsetMs = i * leap.blocks.back().m_endMS / 40;
    if (i % 4 == 0) signal.body = kv_Signal_DamageEvent();
  }
  return file.toBinary();
}

void ActingFigures(benchmark::State& state) {
  platform::TestClock clock;
  FreshFolder folder;
  SmallGame game({.folder = folder.path()});
  platform::writeFile(folder.path() + "/busy.bin", busyModel());
  kv_DOMAIN::Refresh();
  game.scene().openEmpty(4096, 4096);

  std::vector<kv_Ref<Acrobat>> figures;
  for (int i = 0; i < 300; ++i) {
    const auto& figure = figures.emplace_back(kv_MakeEntity<Acrobat>());
    figure->Load("busy.bin");
    figure->ResetPos({400.0 + i % 20 * 60, 400.0 + i / 20 * 60});
    figure->SetLockOnTarget(figures.front()->ID());
    game.scene().EntityFactory()->Register(figure, true);
  }
  game.waitForAll();
  for (int frames = 0; const auto& figure : figures) {
    figure->leap();
    for (int i = ++frames % 90; i > 0; --i) figure->Update(1 / 60.0);
  }

  const auto frame = [&] {
    for (const auto& figure : figures) figure->Update(1 / 60.0);
    qd_EventHelper::ForceFlush();
  };
  for (int i = 0; i < 1000; ++i) frame();
  measure(state, frame);
}
BENCHMARK(ActingFigures)->Unit(benchmark::kMicrosecond);

}  // namespace
