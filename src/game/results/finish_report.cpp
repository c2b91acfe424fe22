/*
 * Keeps one pending mission in a shared state and sends its reward request on a repeating timer.
 * begin() fills the state and starts the chain; settle() empties it, so that the next timer call
 * ends the chain.
 */
#include "game/results/finish_report.h"

#include "base/events/event_schedule.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "objects/client_state.h"
#include "protocol/network_util.h"
#include "rules/stats/old_values.h"

namespace FinishReport {
namespace {

constexpr double AGAIN_AFTER = 5;  // real seconds, for which the request is locked

struct State {
  kv_Weak<Step_MissionPlay> run;
  std::optional<int> mission;  // until it is answered
};
State& state = kv_ClientState<State>();

void report(Step_MissionPlay* run) {
  if (!state.mission || !state.run.refersTo(run)) return;
  // Without a connection nothing is sent, but the timer below still runs, so a later round can
  // send it.
  if (kv_NetworkUtil::PhysicalSocket().Connected()) kv_MissionHelper::Send_RewardReq(std::uint32_t(*state.mission));
  kv_EventScheduleMgr::INST->RegistDuration(AGAIN_AFTER, {run, [run] { report(run); }})->SetUseRealTick(true);
}

}  // namespace

void begin(Step_MissionPlay& run) {
  if (state.run.refersTo(&run)) return;
  // Must be set before report(), which returns at once when no mission is pending.
  state = {&run, run.DoingMissionCID()};
  qd_CharStatsHelper::storeOldValues();
  report(&run);
}

std::optional<int> settle() { return std::exchange(state.mission, std::nullopt); }

}  // namespace FinishReport
