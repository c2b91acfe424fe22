#pragma once

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/empty_scene.h"
#include "platform/trace.h"
#include "protocol/network_util.h"
#include "protocol/sockets/virtual_socket.h"
#include "support/robot/robot.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

// The real client with stand-ins for the screens that hooks call. The test is its server, at the far end of the virtual
// socket. What stand-ins note and what the client traces goes into one log.
class AnswerStage : public testing::Test {
 public:
  static constexpr int REFUSED = -29970;

  template <class... Values>
  static void note(std::string_view call, const Values&... values) {
    log += fmt::format("{}({}) ", call, fmt::join(std::vector<int>{int(values)...}, ","));
  }

 protected:
  explicit AnswerStage(std::span<const ScreenDef> standIns = {}) : robot({.screens = standIns}) {
    robot.start();
    kv_NetworkUtil::SwitchVirtualServer();
    platform::setTrace([](std::string_view line) {
      if (!line.starts_with('[')) log += std::string(line) + ' ';  // the UI manager's begin so
    });
    log.clear();
  }

  bool send(kv_MessageView request) {
    kv_NetPacket copy(request);
    return kv_NetworkUtil::CurrentSocket().Send(copy.ref());
  }
  // Gives the log since the last answer.
  std::string answer(kv_MessageView message) {
    kv_NetworkUtil::VirtualServerSocket().SendS2C(message);
    robot.step();
    return std::exchange(log, {});
  }
  bool confirmRefusal() {  // false when the popup for REFUSED is not there
    robot.wait(500);
    if (!robot.sees("You do not have enough coins.")) return false;
    robot.back();
    return true;
  }

  static inline std::string log;
  Robot robot;
};

// A running scene with a registry of entities and nothing else.
struct BareScene : kv_EmptySceneOf<kv_IRunningScene> {
  BareScene() { entities->Reset(1000, 1000); }
  void dispose() override { entities->dispose(), kv_EmptySceneOf::dispose(); }

  void setSceneScale(double) override {}
  double SceneScale() const override { return 1; }
  double GetSceneScaling() const override { return 1; }
  kv_Rectangle GetSceneViewPort() const override { return {0, 0, 1000, 1000}; }
  kv_IMap* World() const override { return nullptr; }
  kv_EntityFactory* EntityFactory() const override { return entities.get(); }
  kv_CoreEntity* Player() const override { return nullptr; }
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return kv_ReturnCodeType::S_OK_CONTINUE; }

  kv_Ref<kv_EntityFactory> entities = kv_Make<kv_EntityFactory>();
};
