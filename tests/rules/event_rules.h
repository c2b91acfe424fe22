/*
 * Sets a test at a fixed second of server time and feeds game events to the player's model as one
 * notice. Expiry dates are counted from NOW, so advancing the clock lets an event run out.
 */
#pragma once

#include "base/time/time_helper.h"
#include "data/enums/world_types.h"
#include "objects/client_state.h"
#include "platform/clock.h"
#include "player/progress/game_event_model.h"
#include "protocol/messages/login_messages.h"
#include "rules/sample_rules.h"

// The server announces events, and the test's clock ends them.
struct EventRules : SampleRules {
  static constexpr int NOW = 1800000000;
  static constexpr int SINGLE = GameEventType::SINGLE_MISSION, MULTI = GameEventType::MULTI_MISSION,
                       NPC = GameEventType::NPC;

  EventRules() {
    changePlayer();
    // The clock is a member and so already in place here; the time answer has to follow its
    // request.
    qd_TimeHelper::ReqServerTimeStamp();
    qd_TimeHelper::RecvServerTimeStamp(NOW);
  }
  ~EventRules() override { kv_RenewClientStates(), qd_TimeHelper::reset(); }

  // A negative secondsLeft makes an event that has already ended.
  static CGameEventData event(int type, int cid, int secondsLeft = 600, bool isEmergency = false) {
    CGameEventData data;
    data.m_sEventType = type, data.m_EventCID = cid, data.m_nExpiredDate = NOW + secondsLeft;
    data.m_bIsEmergency = isEmergency;
    return data;
  }
  // Their numbers count from 1.
  static void announce(std::vector<CGameEventData> events) {
    CPacket_GAME_EVENT_NOTIFY notice;
    for (CGameEventData& data : events) {
      // The numbering restarts with each notice, so a second one reuses the numbers of the first.
      data.m_unEventDBID = std::uint32_t(notice.m_GameEventDataListVec.size()) + 1;
      notice.m_GameEventDataListVec.push_back(data);
    }
    kv_UserDB::GameEventModel().UpdateGameEvent(notice);
  }

  platform::TestClock clock;
  const int moon = id<MissionCID>("wolf_moon");
};
