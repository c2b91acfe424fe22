#include "game/login/login_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "measure.h"
#include "support/signing_robot.h"

// The way into the home town, with all of the client behind it.

namespace {

// From the login's last answer until the player stands there. The time that passes is mostly the fades'; what counts is
// the work. Goal: well under a second. Alone on the machine it takes 0.22 s; on a busy one several times that, as most of
// it is memory touched for the first time.
void ArrivingAtHome(benchmark::State& state) {
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);  // Mesa's null driver
  SigningRobot robot({.phone = true});
  robot.startAtLogin();
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until(qd_LoginHelper::isLoginUserInfoRecvSucess);
  int frames = 0;  // the fades' too
  for (auto _ : state) robot.until([&] { return ++frames, !qd_LoadingBarHelper::NowLoading(); });
  state.counters["frames"] = frames;
}
BENCHMARK(ArrivingAtHome)->Unit(benchmark::kMillisecond)->Iterations(1)->MeasureProcessCPUTime();

}  // namespace
