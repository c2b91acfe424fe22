#include "support/robot/client_rig.h"

#include <random>

#include "app/input_layers.h"
#include "base/event_helper.h"
#include "forged_sample.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/real_work.h"
#include "support/offscreen.h"
#include "ui/ui_mgr.h"

namespace {

using RealClock = std::chrono::steady_clock;
constexpr std::chrono::seconds LONGEST_WORK{40};

std::mt19937_64 dice;

}  // namespace

ClientRig::ClientRig(const RigOptions& options)
    : m_options(options),
      m_server([](auto&) { return HttpServer::Reply{.body = platform::deflate("<config/>")}; }),
      m_stage(kv_Make<platform::Stage>(options.width, options.height,
                                       kv_Make<platform::GpuLayer>(offscreenWindow(options.width, options.height)))),
      m_input(m_stage) {
  platform::setAppFolder(m_folder.path());
  platform::setStorageFolder(m_folder.path() + "/storage");
  platform::writeFile(m_folder.path() + "/config_local.xml", "<kv><core><referencedir path='" + forgedSample() +
                                                                 "'/><remote_config_url>" + m_server.address() +
                                                                 "/</remote_config_url></core></kv>");
  dice.seed(1);
  platform::setRandom([] { return double(dice() >> 11) * 0x1p-53; });
  if (!options.phone) return;
  platform::Facts facts = m_factsBefore;
  facts.runtimeVersion.replace(0, 3, "AND");
  platform::setFacts(facts);
}

ClientRig::~ClientRig() {
  end();
  platform::setRandom(nullptr);
  platform::setFacts(m_factsBefore);
}

// --- Start and end ---

void ClientRig::launch() {
  m_client = kv_Make<code_tessel>();
  m_stage->addChild(m_client);
  platform::application().dispatch(platform::INVOKE, {});
  platform::setActive(true);
}

bool ClientRig::hasStarted() const { return m_client && m_client->initialized() && m_client->FrameCounter() > 0; }

void ClientRig::finishStart() {
  leaveInputLayers(*m_client);
  kv_UIMgr::INST->registerScreens(m_options.screens);
}

// What a new process would not inherit goes too.
void ClientRig::end() {
  if (!m_client) return;
  m_client->dispose();
  m_stage->removeChild(std::exchange(m_client, nullptr).get());
  qd_EventHelper::reset();
  kv_Vars::DefaultFitScreenWidth = kv_Vars::NO_SCALE_SCREEN_WIDTH;
  kv_Vars::DefaultFitScreenHeight = kv_Vars::NO_SCALE_SCREEN_HEIGHT;
  kv_Vars::DefaultAspectRatio = double(kv_Vars::NO_SCALE_SCREEN_WIDTH) / kv_Vars::NO_SCALE_SCREEN_HEIGHT;
}

// --- Frames ---

bool ClientRig::step() {
  if (isPaced) pace();
  if (!finishRealWork()) return false;
  m_clock.advance(FRAME_MS);
  platform::turn(0);
  for (std::size_t i = 0; i < polls.size(); ++i) polls[i]();
  m_stage->frame();
  return true;
}

bool ClientRig::finishRealWork() {
  const auto end = RealClock::now() + LONGEST_WORK;
  while (platform::RealWork::isUnderWay(waitsForNetwork)) {
    if (RealClock::now() > end) return false;
    platform::turn(1);
    for (std::size_t i = 0; i < polls.size(); ++i) polls[i]();
  }
  return true;
}

void ClientRig::pace() {
  while (RealClock::now() < m_lastStep + std::chrono::milliseconds(FRAME_MS)) platform::turn(1);
  m_lastStep = RealClock::now();
}

kv_Ref<platform::Bitmap> ClientRig::draw() {
  const platform::WindowDrawing drawing(true);
  m_stage->frame();
  const auto context = m_stage->gpuLayer()->context();
  return context ? context->readWindow() : nullptr;
}
