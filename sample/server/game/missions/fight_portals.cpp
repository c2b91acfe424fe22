// A fight's way from sector to sector: one member stands on a portal for a while, then all go.

#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/missions/fight.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/results.h"
#include "vserver/virtual_server.h"

namespace {

using Prepared = CPacket_MISSION_PORTAL_PREPARE_RES;

constexpr int COUNTDOWN_MS = 6000;

vs_Portals& portals() { return vs_VirtualServer::INST().MissionStage()->portals(); }

// Who fights for whom, and which runes are lit, holds in the next one too.
bool isOfItsSector(const kv_NetPacket& notice) {
  return !notice.view().as<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>() &&
         !notice.view().as<CPacket_SUMMON_DRAGON_INFO_NOTIFY>();
}

}  // namespace

void Fight::stepOnPortal(Session& session, const CPacket_MISSION_PORTAL_PREPARE_REQ& request) {
  Member* const member = memberOf(session);
  if (!member || !m_run) return;
  const vs_Portals::Link link{request.m_sZoneSectorIdx, request.m_sDestinationIdx};
  // Repeated reports of the same portal keep the first time, so they do not restart the count. A
  // different portal does.
  if (!request.m_bbOnStayed) member->stay.reset();
  else if (!member->stay || member->stay->link != link) member->stay = {link, platform::nowMs()};
  session.send(
      Prepared{0, request.m_bbOnStayed ? Prepared::STAY_NOTED : Prepared::LEFT, link.sector, link.destination});
  // A report of leaving that comes while the member is Loading goes on from here: the portals
  // forget the member and it is caught up. In other states it just ends the stay.
  if (request.m_bbOnStayed || member->state != Member::Loading) return;
  portals().forget(member->uid);
  catchUp(*member);
}

void Fight::watchPortals() {
  for (Member& member : m_members) {
    if (!member.stay) continue;
    // A closed portal moves the start to now at each look. Stepped on at 1000 and last seen closed
    // at 3900, it calls the party at 9900, not at 7000.
    if (!portals().isOpen(member.stay->link)) member.stay->since = platform::nowMs();
    else if (platform::nowMs() - member.stay->since >= COUNTDOWN_MS) return callThrough(member, member.stay->link);
  }
}

// The link is taken by value, because call() resets the stay that it was read from.
void Fight::callThrough(const Member& first, vs_Portals::Link link) {
  for (const auto& user : vs_VirtualServer::INST().users()) user->Resurrection(false, SHARE_OF_THE_FALLEN);
  m_run->help.clear();
  deliver();
  portals().waitFor(first.uid);
  m_run->way = link;
  // Cleared before anybody is called, so that travel can tell the first request from the later
  // ones.
  m_run->isWayTaken = false;
  for (Member& member : m_members)
    if (member.hasBegun) call(member);
}

void Fight::call(Member& member) {
  member.stay.reset();
  member.state = Member::Called;
  send(member, Prepared{0, Prepared::GO, m_run->way->sector, m_run->way->destination});
}

// Only the first one's request moves them. The others find the next sector as it is by then.
void Fight::travel(Session& session, const CPacket_MISSION_PORTAL_V3_REQ& request) {
  Member* const member = memberOf(session);
  const vs_Portals::Link way{request.m_sZoneSectorIdx, request.m_sDestinationIdx};
  if (!member || member->state != Member::Called || m_run->way != way)
    return session.send(CPacket_MISSION_PORTAL_V3_RES{vs_Result::BAD_PORTAL});
  member->state = Member::Loading;
  // The exchange yields the old value: false for the first request, which goes on to teleport, and
  // true for the later ones, which are answered here.
  if (std::exchange(m_run->isWayTaken, true))
    return session.send(CPacket_MISSION_PORTAL_V3_RES{0, way.sector, way.destination});
  // Erased for the whole party before the teleport, so that just the notices of the sector being
  // left are dropped.
  for (Member& other : m_members) std::erase_if(other.waiting, isOfItsSector);
  portals().teleport(member->uid, {way.sector, way.destination});  // it answers
}
