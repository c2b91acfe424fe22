#include "game/login/login_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "measure.h"
#include "support/signing_robot.h"

// The way into the home town, with all of the client behind it.

namespace {

// From the login's last answer until the player stands there. The time that passes is mostly the fades'; what counts is
// the work. Goal: well under a second.
void ArrivingAtHome(benchmark::State& state) {
  SigningRobot robot({.phone = true});
  robot.startAtLogin();
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until(qd_LoginHelper::isLoginUserInfoRecvSucess);
  for (auto _ : state) robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
}
BENCHMARK(ArrivingAtHome)->Unit(benchmark::kMillisecond)->Iterations(1)->MeasureProcessCPUTime();

}  // namespace
