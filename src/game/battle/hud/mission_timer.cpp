/*
 * Counts a timed mission down from its limit and stops at 0 or when OnMissionEnd is called. A
 * notice leads to setUp, which fills in the limit and shows the group; a start lets Update add the
 * elapsed time and redraw through showTime and blink. m_bMissionStart and m_bMultiSetting together
 * tell that no further notice needs to set it up.
 */
#include "game/battle/hud/mission_timer.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/battle/hud/mission_doing_info.h"
#include "game/places/step_core_running.h"
#include "game/worldmap/clear_time.h"
#include "player/progress/mission_events.h"
#include "player/user_db.h"

namespace {

constexpr int BLINKS_BELOW = 30000, RED_BELOW = 10000, STEADY_BELOW = 1000;  // ms
constexpr int DARK_TENTHS = 4;                                               // of each blinking second

bool isMulti(const kv_MissionExInfoType& mission) { return mission.m_eMultiPlay == MissionPlayType::Multi; }

std::string clockText(double seconds) { return clearTimeText(std::uint32_t(std::max(kv_ToInt(seconds), 0))); }

}  // namespace

MissionTimer_UI::MissionTimer_UI() { belongToPlace(); }

void MissionTimer_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("group_mission_timer", m_group);
  bind("label_mission_time", m_label);
  kv_UserDB::AddEventListener<&MissionTimer_UI::onNotice>(kv_EventType_Mission::EVENTNOTIFY, this);
  kv_UserDB::AddEventListener<&MissionTimer_UI::onStart>(kv_EventType_Mission::START_MISSION, this);

  // It may be ready only after the start.
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  if (!place || place->GetSceneState() != Step_CoreRunning::STATE_PLAYING) return;
  // The order matters: after onStart a single mission counts as set up, and the notice would do
  // nothing.
  onNotice(place->DoingMissionCID(), 0, 0, 0);
  onStart(place->DoingMissionCID());
}

void MissionTimer_UI::onStart(int missionCid) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (m_bMissionStart || !mission) return;
  m_bMissionStart = true;
  m_bMissionEnd = false;
  // A multi mission is set up once more by the next notice, which then reckons from
  // m_multiStartTick.
  m_bMultiSetting = !isMulti(*mission);
  if (isMulti(*mission)) m_multiStartTick = qd_TimeHelper::GetTickCount();
}

void MissionTimer_UI::onNotice(int missionCid, int, int, int) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  const bool isSetUp = m_bMissionStart && m_bMultiSetting;
  if (mission && !isSetUp && MissionDoingInfo_UI::IsTimerTypeMission(*mission)) setUp(*mission);
}

void MissionTimer_UI::setUp(const kv_MissionExInfoType& mission) {
  m_limitTimeSec = m_remainSec = mission.m_Control.m_nLimit_TimeSec;
  m_elapsedSec = 0;
  m_nSecOld = -1;
  if (isMulti(mission)) {
    m_bMultiSetting = true;
    // Started at tick 5000 and set up at 8000, a mission of 60 s begins with 57 left.
    if (m_multiStartTick > 0) m_elapsedSec = double(qd_TimeHelper::GetTickCount() - m_multiStartTick) / 1000;
  }
  showTime();
  m_group->setVisible(true);
}

void MissionTimer_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (!m_bMissionStart || m_bMissionEnd || !m_group->visible() || m_limitTimeSec <= 0) return;
  m_elapsedSec += elapsed;
  showTime();
}

void MissionTimer_UI::showTime() {
  // Capped so that the remaining time ends at exactly 0, where blink stops the count.
  m_elapsedSec = std::min(m_elapsedSec, m_limitTimeSec);
  const double remaining = m_limitTimeSec - m_elapsedSec;
  const int second = kv_ToInt(remaining + 1);
  // Spares the label a new text in frames where the second has not changed.
  if (second != m_nSecOld || m_remainSec == m_limitTimeSec) {
    m_nSecOld = second;
    m_remainSec = remaining;
    m_label->setText(clockText(remaining));
  }
  blink(kv_ToInt(remaining * 1000));
}

void MissionTimer_UI::blink(int remainingMs) {
  if (remainingMs >= BLINKS_BELOW) return;
  if (remainingMs <= 0) m_bMissionEnd = true;
  // The exchange is reached only inside the red range, so the tint is set once.
  if (remainingMs >= STEADY_BELOW && remainingMs < RED_BELOW && !std::exchange(m_bColorChange, true))
    m_label->setLocalColor(kv_ColorMatrix::tint(1, 0, 0, 1));
  // Tenths 0 to 3 are dark: 12350 ms gives tenth 3 and hides the label, 12400 gives 4 and shows
  // it. Below 1000 it stays visible.
  m_label->SetVisible_NoAnim(remainingMs < STEADY_BELOW || remainingMs / 100 % 10 >= DARK_TENTHS);
}
