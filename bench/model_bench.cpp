/*
 * Measures decoding, loading, dressing and drawing of models made up by the code itself. Cast
 * writes a material, clothes and one model in both binary and XML to a fresh folder, then starts
 * the resource factory, renderer and wardrobe on them. Models are requested first and can be used
 * after wait() has turned the loop until the factory calls back. The benchmarks share these
 * helpers, and the argument picks the file format or whether the actors are dressed.
 */
#include "base/pictures/bitmap_helper.h"
#include "files/content.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "measure.h"
#include "model/equip_manager.h"
#include "model/model.h"
#include "platform/files.h"
#include "render/camera.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "resource/resource_factory.h"
#include "support/stages/offscreen.h"
#include "world/resource_kinds.h"

// Models of 120 animations with 20 frames of 25 parts, 8 of which can be dressed. A frame with 60 actors must stay
// under 1 ms and may not allocate. Mesa's null driver takes every call and draws nothing.

namespace {

constexpr int WIDTH = 1136, HEIGHT = 640, ANIMATIONS = 120, FRAMES = 20, PARTS = 25, CLOTHES = 8;

// Spreads the 120 actions over six types of 20: number 47 becomes IDLE + 2 with 7.
std::uint32_t actionKey(int i) {
  return kv_FsmType::MakeAnimationType(kv_FsmType::IDLE + std::uint32_t(i / 20), i % 20);
}

kv_MeshAniFile animationFile() {
  kv_MeshAniFile file;
  auto& tree = file.trees.emplace_back(0);
  // The second number runs -1, -1, 0, 0, 1, 1 up to 11 for node 24, so it refers to an earlier
  // node or to none. Only the first eight nodes get a name, the one that the clothes use as their
  // part.
  for (int i = 0; i < PARTS; ++i) tree.nodes.push_back({i, i / 2 - 1, i < CLOTHES ? "part" + std::to_string(i) : ""});
  for (int frame = 0; frame < FRAMES; ++frame) {
    // This reference is good only until the next emplace_back, which may move the frames.
    auto& poses = file.frames.emplace_back(50, 0, "parts.mat").poses;
    // Since 7 and 25 share no factor, each depth from 0 to 24 occurs once, but not in the order of
    // the nodes: 0, 7, 14, 21, 3.
    for (int i = 0; i < PARTS; ++i)
      poses.push_back({.node = i,
                       .cell = i % 4,
                       .entry = i < CLOTHES ? 0 : -1,
                       .pivot = {4, 4},
                       .at = {0.98, 0.2, -0.2, 0.98, 3.5 + frame, 7.25},
                       .depth = i * 7 % PARTS});
  }
  // Has to agree with the 50 given to each frame above: 20 of them make 1,000.
  file.total = FRAMES * 50;
  return file;
}

struct Cast {
  Cast() {
    kv_DOMAIN::SetFolders(folder.path() + "/", "");
    qd_BitmapHelper::SaveToFile(*kv_Make<platform::Bitmap>(64, 64), folder.path() + "/parts.png");
    kv_MaterialFile material;
    material.texture = "parts.png", material.width = material.height = 64;
    // Four cells side by side at x 0, 16, 32 and 48, which are the cells 0 to 3 that the poses ask
    // for.
    for (int i = 0; i < 4; ++i) material.add(i * 16, 0, 16, 16);
    write("parts.mat", material.toBinary());
    std::string slots;
    for (int i = 0; i < CLOTHES; ++i) {
      const std::string name = "part" + std::to_string(i);
      slots += name + ",None\r\n";
      kv_MaterialSetFile set;
      set.material = "parts.mat", set.entries = {{0.5, 0.5, 1}};
      write(name + ".set", set.toBinary());
      kv_EquipFile equip;
      equip.parts = {{name, name + ".set", {}, ""}};
      write(name + ".equip", equip.toBinary());
    }
    write("data_csv/partsslottable.csv", slots);
    // Each model names animations of its own format, so loading "model.bin.xml" reads XML
    // throughout.
    for (const std::string end : {"", ".xml"}) {
      const auto bytes = [&](const auto& file) { return end.empty() ? file.toBinary() : file.toXml(); };
      kv_ModelFile model;
      for (int i = 0; i < ANIMATIONS; ++i) {
        const std::string name = "a" + std::to_string(i) + ".ani" + end;
        write(name, bytes(animationFile()));
        model.actions.push_back({actionKey(i), {{kv_eDIR::LEFTDOWN, name, false, {}}}});
      }
      write("model.bin" + end, bytes(model));
    }
    // The folder was still empty when it was set, so the domain has to look again now that the
    // files are there.
    kv_DOMAIN::Refresh();

    kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
    renderer->Create(offscreen.proxy, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}),
                     WIDTH, HEIGHT);
    wardrobe = kv_Make<kv_EquipManager>();
  }
  ~Cast() {
    wardrobe->dispose();
    kv_ResourceFactory::disposeAll();
    renderer->dispose();
  }
  void write(const std::string& name, const std::string& bytes) const {
    platform::writeFile(folder.path() + "/" + name, bytes);
  }
  static void wait() {
    bool isDone = false;
    // The callback holds a reference to a local, so the loop below must not be left before it has
    // run.
    kv_ResourceFactory::ReserveEvent([&] { isDone = true; });
    while (!isDone) platform::turn(0);
  }
  static kv_Ref<kv_Resource_Model> model(const std::string& end = "") {
    return kv_ResourceFactory::Create<kv_Resource_Model>("model.bin" + end, kv_ResourceType::MODEL);
  }
  kv_Ref<kv_EquipArgs> dressed() const {
    const auto clothes = wardrobe->CreateEquip();
    for (int i = 0; i < CLOTHES; ++i)
      wardrobe->TryToEquip(clothes->GetEquipID(), "part" + std::to_string(i) + ".equip", nullptr);
    return clothes;
  }

  // Members are initialised in the order of their declaration, so this stands above offscreen to
  // set the variables before the context is made. The sum is only a way to run both calls there.
  const int isNull = setenv("GALLIUM_NOOP", "true", 0) + setenv("GALLIUM_THREAD", "0", 0);
  FreshFolder folder;
  Offscreen offscreen{WIDTH, HEIGHT};
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();
  kv_Ref<kv_EquipManager> wardrobe;
};

// 0: binary, 1: XML.
void decodeAnimations(benchmark::State& state) {
  std::string message;
  for (auto _ : state)
    for (int i = 0; i < ANIMATIONS; ++i) {
      // Building and encoding the file is not timed. For XML the parsing of the text is, as it is
      // part of what a load costs.
      state.PauseTiming();
      const kv_MeshAniFile file = animationFile();
      kv_Content content;
      std::string xml = state.range() ? file.toXml() : "";
      if (!state.range()) content.bytes = std::make_shared<std::string>(file.toBinary());
      state.ResumeTiming();
      if (state.range()) content.xml = kv_ParseXml(std::move(xml), message);
      kv_MeshAniFile read;
      benchmark::DoNotOptimize(read.read(content));
    }
}
BENCHMARK(decodeAnimations)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void loadModel(benchmark::State& state) {
  const Cast cast;
  for (auto _ : state) {
    cast.model(state.range() ? ".xml" : "");
    const auto model = cast.model(state.range() ? ".xml" : "");
    cast.wait();
    // Asks for the last action, so a model that came without its animations fails the run.
    if (!model->Has(actionKey(ANIMATIONS - 1), kv_eDIR::LEFTDOWN)) state.SkipWithError("not loaded");
  }
}
// CPU time of the whole process, so work done on other threads is counted too.
BENCHMARK(loadModel)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void createDressAndDispose100(benchmark::State& state) {
  const Cast cast;
  // This model and these clothes outlive all rounds, so the hundred actors of a round are not the
  // first to use the files.
  const auto keeper = cast.model();
  const auto clothes = cast.dressed();
  cast.wait();
  for (auto _ : state) {
    std::vector<std::pair<kv_Ref<kv_Resource_Model>, kv_Ref<kv_EquipArgs>>> actors;
    for (int i = 0; i < 100; ++i) actors.emplace_back(cast.model(), cast.dressed());
    cast.wait();
    for (const auto& [model, dress] : actors) {
      benchmark::DoNotOptimize(model->Get(actionKey(0), kv_eDIR::LEFTDOWN));
      cast.wardrobe->RemoveEquip(dress->GetEquipID());
      model->dispose();
    }
  }
}
BENCHMARK(createDressAndDispose100)->Unit(benchmark::kMillisecond);

// 0: plain, 1: dressed.
void draw60Actors(benchmark::State& state) {
  const Cast cast;
  const auto clothes = cast.dressed();
  std::vector<kv_Ref<kv_Resource_Model>> models;
  for (int i = 0; i < 60; ++i) models.push_back(cast.model());
  cast.wait();
  measure(state, [&] {
    for (int i = 0; i < 60; ++i) {
      // Each actor plays another action, so 60 different animations are drawn in a frame.
      auto& animation = *models[std::size_t(i)]->Get(actionKey(i), kv_eDIR::LEFTDOWN);
      // Without repeating, an animation could reach its end during a long run and the later rounds
      // would measure something else.
      animation.TimeController().setIsRepeat(true);
      animation.TimeController().Update(0.016);
      // Needs a name: a temporary would be gone before Render() is called. The remainders keep
      // actors on the screen, so number 31 stands at x 1147 - 1136 = 11.
      const kv_Pushed pushed(kv_Matrix3D::translation(i * 37 % WIDTH, i * 17 % HEIGHT), {});
      animation.Render(*cast.renderer, state.range() ? clothes.get() : nullptr);
    }
    cast.renderer->Flush();
  });
  state.counters["drawCalls"] = cast.renderer->DrawingCall();
}
BENCHMARK(draw60Actors)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
