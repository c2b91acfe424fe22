/*
 * Times two waits of a player against a local web server: installing all patches, and going from
 * the tap to the login screen. Client plays the whole program, and platform::turn() drives its
 * loop until the awaited state is reached. Both benchmarks set their time by hand, so building the
 * client and playing the logos stay out of it.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <chrono>
#include <filesystem>

#include "app/code_tessel.h"
#include "app/launcher/launcher.h"
#include "base/events/event_helper.h"
#include "forge/publishing/install.h"
#include "forge/publishing/publication.h"
#include "forge/publishing/publish.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/startup/logo_helper.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "server/web_server.h"
#include "support/stages/offscreen.h"

// What a player waits for, so these measure real time. Start it in the project's folder.

namespace {

using Clock = std::chrono::steady_clock;
double secondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

// The client as main() runs it, on an empty storage, from the end of its logos.
struct Client {
  explicit Client(const std::string& patchFolder) : web(patchFolder) {
    web.prepareClient(folder.path());
    platform::setAppFolder(folder.path());
    platform::setStorageFolder(folder.path() + "/storage");
    platform::setFrame(60, [this] {
      const auto start = Clock::now();
      stage->frame();
      longestFrame = std::max(longestFrame, secondsSince(start));
    });
    launch();
  }
  // The frame callback uses this and the stage, so it is taken away before the GPU layer is
  // disposed.
  ~Client() { end(), platform::setFrame(0, nullptr), stage->gpuLayer()->dispose(); }

  void launch() {
    stage->addChild(root = kv_Make<code_tessel>());
    while (qd_LogoHelper::isPlaying()) platform::turn(100);
    // Frames during the logos don't count towards the longest one.
    longestFrame = 0;
  }
  void end() { root->dispose(), root->removeFromParent(), root = nullptr, qd_EventHelper::reset(); }
  void patch() {
    while (!root->launcher() || !root->launcher()->isReady()) platform::turn(100);
  }

  // The order of the members matters: the constructor's first lines need folder and web, input is
  // built from stage, and the folder, declared first, is destroyed last.
  const FreshFolder folder;
  WebServer web;
  kv_Ref<platform::Stage> stage =
      kv_Make<platform::Stage>(1136, 640, kv_Make<platform::GpuLayer>(offscreenWindow(1136, 640)));
  platform::Input input{stage};
  kv_Ref<code_tessel> root;
  double longestFrame = 0;
};

void publishManyFiles(const std::string& folder) {
  Publication publication(folder);
  for (int pack = 0; pack < 4; ++pack) {
    // 4 packs of 5,000 files with 10,000 bytes each make the 200 MB. Pack and number are both in
    // the name, so no key occurs twice.
    std::vector<Publication::File> files(5000);
    for (std::size_t i = 0; i < files.size(); ++i) {
      files[i].record.key = fmt::format("media/folder{}/picture{}_{}.png", i % 200, pack, i);
      files[i].content.assign(10'000, 'x');
    }
    publication.addPack(fmt::format("pack{}", pack), pack, pack + 1, std::move(files));
  }
  publication.writeLists();
}

// 200 MB in 20,000 files. The goals: 1.5 times what forge takes from a folder, and no frame much over 150 ms.
void Install(benchmark::State& state) {
  const FreshFolder server, storage;
  publishManyFiles(server.path());
  for (auto _ : state) {
    // Done before the clock starts, so writing out the published files burdens neither of the two
    // times.
    platform::flushWrites(server.path());
    // Only for forge's install. Client sets a storage folder of its own, so neither finds the
    // other's files.
    platform::setStorageFolder(storage.path());
    auto start = Clock::now();
    installPatches(server.path());
    const double forge = secondsSince(start);

    Client client(server.path());
    start = Clock::now();
    client.patch();
    state.SetIterationTime(secondsSince(start));
    // If forge takes 2 s and the client 3 s, this is 1.5.
    state.counters["times_forge"] = secondsSince(start) / forge;
    state.counters["longest_frame_ms"] = client.longestFrame * 1000;
  }
}
// One iteration, because the storage folder is made outside the loop and a second round would find
// it filled.
BENCHMARK(Install)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// A second start of the sample, until the loading screen has gone. The goal: 2 s, of which the fades take one.
void TapToLoginScreen(benchmark::State& state) {
  const FreshFolder server;
  publishContent(forgedSample(), server.path());
  Client client(server.path());
  // This first run installs the content, so the start inside the loop has it already.
  client.patch();
  for (auto _ : state) {
    client.end();
    client.launch();
    client.patch();
    // The clock starts only when the launcher is ready, right before the tap.
    const auto start = Clock::now();
    client.input.press(platform::MouseButton::Left, 10, 10), client.input.release(platform::MouseButton::Left, 10, 10);
    while (!client.root->Running() || qd_LoadingBarHelper::NowLoading()) platform::turn(100);
    state.SetIterationTime(secondsSince(start));
  }
}
BENCHMARK(TapToLoginScreen)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
