/*
 * Opens and starts single missions and decides who may enter a mission. A run lives in the
 * account: openRun checks the entry, replaces the old run and takes the energy, and startRun then
 * sets the date from which the clear time is counted. A start date of 0 therefore marks a run that
 * is paid for but has not begun. Members of a running fight are passed on to it by startRun.
 */
#include "server/game/missions/missions.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/mission_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/energy.h"
#include "server/game/features.h"
#include "server/game/metropolis.h"
#include "server/game/missions/fight.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

constexpr int LENDERS_REST = 10 * 60;  // seconds

void listClearedMissions(Session& session, const CPacket_MISSION_HISTORY_REQ&) {
  session.send(CPacket_MISSION_HISTORY_RES{.m_HistoryVec = session.account().m_vecClearedMission});
}

bool hasEvent(GameServer& server, MissionCID mission) {
  return std::ranges::any_of(server.world().m_vecGameEvent, [&](const CGameEventData& event) {
    const int type = event.m_sEventType;
    return (type == GameEventType::SINGLE_MISSION || type == GameEventType::MULTI_MISSION) &&
           event.m_EventCID == mission && !event.m_bIsClosed && event.m_nExpiredDate > server.settings().date();
  });
}

void checkMission(Session& session, const CPacket_CHECK_REQUIRE_MISSION_EX_REQ& request) {
  session.send(CPacket_CHECK_REQUIRE_MISSION_EX_RES{checkEntry(session, request.m_Mission), request.m_Mission,
                                                    request.m_bbMulti});
}

// Nobody tells of a single mission that was given up, so a new run drops the old one. One that has not begun is paid
// for: whoever lost the answer asks again.
void openRun(Session& session, const CPacket_CREATE_MISSION_SINGLE_REQ& request) {
  const MissionRun& before = session.account().m_Run;
  // The helper must be the same too. The entry is not checked again, since the energy already
  // spent could make it fail, and nothing is charged a second time.
  if (request.m_Mission != 0 && before.m_Mission == request.m_Mission && before.m_nStartDate == 0 &&
      before.m_strFriendName == request.m_wstrFriendName) {
    movePlayer(session, Place::Mission);
    return session.send(CPacket_CREATE_MISSION_SINGLE_RES{});
  }
  if (const int code = checkEntry(session, request.m_Mission))
    return session.send(CPacket_CREATE_MISSION_SINGLE_RES{code});
  Account& account = session.account();
  // Replaces the run as a whole, so no start date, win or reward of the old one is carried over.
  account.m_Run = {.m_Mission = request.m_Mission, .m_strFriendName = request.m_wstrFriendName};
  // A helper who is not among the friends is given no rest.
  if (Friendship* const lender =
          kv_FirstWith(account.m_Contacts.m_vecFriend, &Friendship::m_strName, request.m_wstrFriendName))
    lender->m_nLendsFrom = session.server().settings().date() + LENDERS_REST;
  movePlayer(session, Place::Mission);
  // checkEntry has already shown that the mission exists and that the energy covers its cost.
  changeEnergy(session, -kv_DataFactory::MissionEx().Get(request.m_Mission)->m_Condition.m_nEntering_Ap);
  session.send(CPacket_CREATE_MISSION_SINGLE_RES{});
}

void startRun(Session& session, const CPacket_MISSION_START_REQ& request) {
  MissionRun& run = session.account().m_Run;
  const bool isOpen = run.m_Mission != 0 && run.m_Mission == request.m_Mission;
  // Set just once: a repeated start keeps the first date, so it cannot shorten the clear time.
  if (isOpen && run.m_nStartDate == 0) run.m_nStartDate = session.server().settings().date();
  // For a member of the fight load takes over, and the plain answer below is not sent.
  if (session.server().fight->has(session)) return session.server().fight->load(session);
  session.send(CPacket_MISSION_START_RES{isOpen ? 0 : int(NO_OPEN_RUN)});
}

}  // namespace

int checkEntry(Session& session, MissionCID cid) {
  const auto* mission = kv_DataFactory::MissionEx().Get(cid);
  if (!mission) return NO_SUCH_MISSION;
  const Account& account = session.account();
  const kv_MissionOpenConditionType& needs = mission->m_Condition;
  // A scheduled mission needs an event that is still on, and the two opening conditions and the
  // entering condition must hold as well.
  if ((needs.m_eRepeatable_Type == MissionRepeatableType::Schedule && !hasEvent(session.server(), cid)) ||
      !meets(account, needs.m_eOpen_Condition_TypeA, needs.m_Open_Condition_StrA, needs.m_nOpen_Condition_ValueA) ||
      !meets(account, needs.m_eOpen_Condition_TypeB, needs.m_Open_Condition_StrB, needs.m_nOpen_Condition_ValueB) ||
      !meets(account, needs.m_eEntering_Condition_Type, needs.m_Entering_Condition_Str,
             needs.m_nEntering_Condition_Value))
    return MISSION_CLOSED;
  // Energy equal to the cost is enough.
  return account.m_User.m_StatusInfo.m_sEnergy < needs.m_nEntering_Ap ? TOO_LITTLE_ENERGY : 0;
}

void serveMissions(GameServer& server) { server.on(listClearedMissions, checkMission, openRun, startRun); }
