/*
 * Runs a Fighter against the sample's server. Every packet taken from the connection goes to the
 * view first and to the fighter second, so that its next decision rests on the state the packet
 * has already changed. What the fighter asks for comes back through a callback, which turns its
 * moves and portal steps into their multiplayer forms; portal answers are turned the other way.
 * load() must come before hear() and act(), as it creates the fighter.
 */
#include "support/fights/fight_peer.h"

#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "server/game/missions/fight.h"
#include "vserver/actors/user.h"
#include "vserver/network/points.h"
#include "vserver/virtual_server.h"

namespace {

// A client takes it from its own map.
kv_Point placeOf(std::uint32_t uid) {
  for (const auto& user : vs_VirtualServer::INST().users())
    if (user->ID() == uid) return vs_PointOf(user->CurPos());
  return {};
}

}  // namespace

FightPeer::FightPeer(SampleServer& server, const std::string& name)
    : Peer(server, name, "veteran"), m_server(server), m_name(name), m_uid(server.account(name).uid()) {}

void FightPeer::load(MissionCID mission) {
  const kv_ZoneExInfoType& zone = *kv_DataFactory::ZoneEx().Get(kv_DataFactory::MissionEx().Get(mission)->m_cidZone);
  // Emptied in place, not replaced: the fighter holds a reference to this very object.
  view = {};
  view.sector = zone.m_nStart_SectorIndex;
  all.clear();
  m_fighter.emplace(partyOf(m_server.account(m_name)), zone, view,
                    [this](kv_MessageView request) { translate(request); });
  send(CPacket_MISSION_START_REQ{mission});
}

void FightPeer::hear() {
  for (kv_NetPacket& packet : takeAll()) {
    // After load() the view is empty, so the player is put back before the first packet is
    // applied.
    if (!view.find(m_uid)) view.addUser(m_uid, placeOf(m_uid));
    // The fighter knows only the single-mission answer, so one is made up and heard just before
    // the real one. It is not kept in the list, so heard() does not return it.
    if (const auto* const way = packet.view().as<CPacket_MISSION_PORTAL_V3_RES>())
      note(CPacket_MISSION_PORTAL_EX_RES{.m_sErrorCode = way->m_sErrorCode,
                                         .m_sZoneSectorIdx = way->m_sZoneSectorIdx,
                                         .m_sDestinationIdx = way->m_sDestinationIdx,
                                         .m_vDestPos = placeOf(m_uid)});
    note(packet.view());
    all.push_back(std::move(packet));
  }
}

void FightPeer::note(kv_MessageView packet) {
  view.hear(packet);
  m_fighter->hear(packet);
  // A player's own sign is passed over: nobody resurrects himself here.
  if (const auto* const sign = packet.as<CPacket_RESURRECTION_SIGN_NOTIFY>(); sign && helps && sign->m_UserUID != m_uid)
    send(CPacket_RESURRECTION_CAST_REQ{sign->m_UserUID});
}

// The fighter speaks as in a single mission.
void FightPeer::translate(kv_MessageView request) {
  if (const auto* const move = request.as<CPacket_MOVE_FOR_READER_REQ>())
    return send(CPacket_MOVE_REQ{m_uid, move->m_vCurPos, move->m_rCurDir, move->m_vDestPos});
  if (const auto* const way = request.as<CPacket_MISSION_PORTAL_EX_REQ>())
    return send(CPacket_MISSION_PORTAL_V3_REQ{way->m_sZoneSectorIdx, way->m_sDestinationIdx});
  send(request);
}
