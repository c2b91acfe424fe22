#include "data/enums/screen_ids.h"
#include "game/results/pages/result_pages.h"
#include "measure.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "render/renderer2d.h"
#include "rules/stats/old_values.h"
#include "support/journeys/online_robot.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

// A frame of the whole client on a page of a won mission's results, while its bars run. Mesa's null driver takes every
// call and draws nothing. The goals: under 1 ms, and no allocation but for the picture of the sum, whose text is
// another one in each frame: without it there is none.

namespace {

constexpr int FRAME_MS = 16;
constexpr auto PAGE = UIFileCID::RewardResult_Exp;
constexpr const char* SUM = "txt_total_exp_value";

void ExperienceFlows(benchmark::State& state) {
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  OnlineRobot robot;
  kv_NetworkUtil::SwitchVirtualServer();
  CLoginUserData login = kv_UserDB::UserStatusModel().userData();
  login.m_UserBasicInfo.m_sLevel = 48, login.m_UserBasicInfo.m_nExp = 350620;  // the next level takes 22660
  kv_UserDB::UserStatusModel().UpdateLevelUp(login);
  qd_CharStatsHelper::storeOldValues();
  kv_UIMgr::INST->ckey_active<ExpResultPage>(PAGE, &robot.client(), [](ExpResultPage& page) {
    page.BackupBeforeStat(0, 0, 0);
    page.RecvMissionExp(20000, 0, 0, 0);
    page.ShowUI(true);
  });
  robot.wait(3000);  // until all is there
  const auto sum = [&] { return std::stoi(dynamic_cast<kv_TextLabel&>(robot.control({PAGE, SUM})).text()); };
  robot.control({PAGE, SUM}).setVisible(state.range(0) != 0);
  const int before = sum();
  measure(state, [&] { robot.rig().step(FRAME_MS); });
  state.counters["shared"] = before - sum();
  state.counters["drawCalls"] = robot.client().Renderer()->DrawingCall();
}
BENCHMARK(ExperienceFlows)->Unit(benchmark::kMillisecond)->ArgName("sum")->Arg(0)->Arg(1)->Iterations(400);

}  // namespace
