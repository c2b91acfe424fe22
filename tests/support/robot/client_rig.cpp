/*
 * Runs a real client inside a test process and takes it down again. The constructor points
 * process-wide platform settings at fresh folders, seeded dice and a made-up network interface,
 * and the destructor ends the client before it resets them. In between, time moves through step():
 * real work is finished, the clock advances, the work that its timers began is finished too, then
 * the polls and the frame run.
 */
#include "support/robot/client_rig.h"

#include <cstdlib>
#include <random>

#include "app/launcher/launcher.h"
#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "files/patch_records.h"
#include "forged_sample.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/files.h"
#include "platform/real_work.h"
#include "platform/sound_switch.h"
#include "platform/system/browser_invocation.h"
#include "platform/system/secrets.h"
#include "support/stages/offscreen.h"

namespace {

using RealClock = std::chrono::steady_clock;
constexpr std::chrono::minutes LONGEST_WORK{2};

// Shared by the process, because the function given to setRandom() captures nothing. Each rig
// seeds it anew, so the draws of an earlier test do not shift those of the next.
std::mt19937_64 dice;

// One that is up, whatever the machine has.
platform::NetworkWatch watchNetwork() {
  platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{{"eth0", true}});
  return {};
}

}  // namespace

// The members are built in the order of their declaration: the facts are read before anything
// changes them, and m_blind is in force before m_stage makes its GpuLayer.
ClientRig::ClientRig(const RigOptions& options)
    : m_options(options),
      m_blind(options.isSeen || !std::getenv("NO_PICTURES") ? std::nullopt
                                                            : std::optional<platform::BlindGpu>(std::in_place)),
      m_network(watchNetwork()),
      m_web(options.patchFolder),
      m_stage(kv_Make<platform::Stage>(options.width, options.height,
                                       kv_Make<platform::GpuLayer>(offscreenWindow(options.width, options.height)))),
      m_input(m_stage) {
  platform::soundsAreHeard = !isBlind();
  platform::setAppFolder(m_folder.path());
  platform::setStorageFolder(m_folder.path() + "/storage");
  m_web.prepareClient(m_folder.path(), options.patchFolder.empty() ? forgedSample() : "");
  if (options.patchFolder.empty())  // and the version is 0 on both sides
    for (const char* system : options.phone ? std::vector{"_and", "_ios"} : std::vector{""})
      platform::writeFile(std::string("app-storage:/sample") + system + "/filehistory.lst._gz",
                          kv_FileHistory().write());
  dice.seed(1);
  // The upper 53 bits, as many as a double holds exactly, give a value from 0 up to but not
  // including 1: a draw of 2^63 becomes 2^52 * 2^-53 = 0.5.
  platform::setRandom([] { return double(dice() >> 11) * 0x1p-53; });
  if (!options.phone) return;
  platform::Facts facts = m_factsBefore;
  facts.runtimeVersion.replace(0, 3, "AND");
  platform::setFacts(facts);
}

ClientRig::~ClientRig() {
  end();
  kv_Debugger::reset();  // it counts the reports of a run
  platform::soundsAreHeard = true;
  platform::setRandom(nullptr);
  platform::setFacts(m_factsBefore);
  platform::setNetworkInterfaces(std::nullopt);
  platform::setSecrets(kv_Make<platform::MemorySecrets>());
}

// --- Start and end ---

void ClientRig::launch() {
  m_client = kv_Make<code_tessel>();
  m_client->extraScreens = m_options.screens;
  m_stage->addChild(m_client);
  platform::invoke(arguments);
  platform::setActive(true);
}

bool ClientRig::awaitsTap() const { return m_client && m_client->launcher() && m_client->launcher()->isReady(); }

bool ClientRig::hasStarted() const {
  return m_client && m_client->Running() && m_client->FrameCounter() > 0 && !qd_LoadingBarHelper::NowLoading();
}

std::optional<int> ClientRig::exitCode() {
  return platform::isExiting() ? std::optional(platform::run()) : std::nullopt;
}

// What a new process would not inherit goes too.
void ClientRig::end() {
  if (!m_client) return;
  m_client->dispose();
  // The member is null before the stage lets go, while the temporary reference keeps the client
  // alive until removeChild() returns.
  m_stage->removeChild(std::exchange(m_client, nullptr).get());
  qd_EventHelper::reset(), qd_TimeHelper::reset();
  if (platform::isExiting()) platform::run();  // which fulfils the wish at once
}

// --- Frames ---

bool ClientRig::step(int ms) {
  while (mayPass && !mayPass(ms)) poll();
  // False here leaves the clock unmoved; false from the second wait leaves it advanced, with no
  // frame run.
  if (!finishRealWork()) return false;
  m_clock.advance(ms);
  platform::turn(0);
  if (!finishRealWork()) return false;  // of the timers: whether a worker is done before the frame must not be chance
  for (std::size_t i = 0; i < polls.size(); ++i) polls[i]();
  m_stage->frame();
  return true;
}

bool ClientRig::finishRealWork() {
  // Measured in real time, since the test clock stands still during the wait.
  const auto end = RealClock::now() + LONGEST_WORK;
  while (true) {
    m_clock.advance(0);  // the late calls of the results, which may ask for more
    if (!platform::RealWork::isUnderWay(waitsForNetwork)) return true;
    if (RealClock::now() > end) return false;
    poll();
  }
}

void ClientRig::poll() {
  platform::turn(1);
  for (std::size_t i = 0; i < polls.size(); ++i) polls[i]();
}

kv_Ref<platform::Bitmap> ClientRig::draw() {
  // Overrides m_noDrawing until the function returns, so the window is read back before that.
  const platform::WindowDrawing drawing(true);
  m_stage->frame();
  const auto context = m_stage->gpuLayer()->context();
  return context ? context->readWindow() : nullptr;
}
