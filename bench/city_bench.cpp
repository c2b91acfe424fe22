#include "game/battle/players/metropolis/metro_user.h"
#include "game/results/mission_requests.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_metropolis.h"
#include "measure.h"
#include "protocol/messages/entity_messages.h"
#include "render/renderer2d.h"
#include "support/online_robot.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

// A frame of the whole client in Lanternport, among users who walk under their names, with bubbles and the small map.
// Mesa's null driver takes every call and draws nothing. The goals: under 1 ms, and no allocation while nobody enters or
// leaves the view.

namespace {

constexpr int USERS = 50, FRAME_MS = 16;
constexpr int SPEED = 15;  // so slow that all of them walk to the end

void addWalkers(OnlineRobot& robot) {
  const kv_Vector3D middle = Step_MetroPolis::running()->Player()->CurPos();
  for (int i = 0; i < USERS; ++i) {
    const std::uint32_t uid = kv_UID_RANGE::NET_RANGE_START + 0x5000 + std::uint32_t(i);
    const kv_Point place{middle.x - 270 + i % 10 * 50, middle.y - 80 + i / 10 * 30};
    CPacket_USER_NOTIFY notice;
    CUserData& user = notice.m_UserData;
    user.m_ActorBasicInfo = {.m_cid = 1, .m_uid = uid, .m_vPos = place, .m_nMoveSpeed = SPEED};
    user.m_nClass = ClassCID::names().value("swordsman");
    user.m_sLevel = user.m_sClassLevel = user.m_sGender = 1;
    user.m_wstrUserName = "walker " + std::to_string(i);
    robot.push(notice);
    robot.push(CPacket_MOVE_NOTIFY{
        .m_UserUID = uid, .m_vCurPos = place, .m_vDestPos = {place.x + 300, place.y}, .m_nMoveSpeed = SPEED});
  }
}

void FiftyWalkers(benchmark::State& state) {
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  OnlineRobot robot;
  kv_MissionHelper::Send_GotoMetropolis();
  robot.until([&] {
    return Step_MetroPolis::running() && Step_MetroPolis::running()->World() && !qd_LoadingBarHelper::NowLoading() &&
           !robot.client().IsLock_Input();
  });
  addWalkers(robot);
  robot.wait(3000);  // the title goes
  measure(state, [&] { robot.rig().step(FRAME_MS); });

  int walking = 0;
  kv_EntityFactory::Running()->ForEach_Viewport([&](kv_IEntity& entity) {
    const auto* const user = dynamic_cast<Metro_User*>(&entity);
    walking += user && user->IsMoving();
    return true;
  });
  state.counters["walking"] = walking;
  state.counters["map"] = robot.isOpen(UIFileCID::MiniMap);
  state.counters["drawCalls"] = robot.client().Renderer()->DrawingCall();
}
BENCHMARK(FiftyWalkers)->Unit(benchmark::kMillisecond)->Iterations(400);

}  // namespace
