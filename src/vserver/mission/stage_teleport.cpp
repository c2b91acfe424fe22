// The stage's way from one sector into another.

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "data/tables/characters/fellow_formation.h"
#include "protocol/messages/mission_messages.h"
#include "vserver/actors/user.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_status_info.h"
#include "vserver/virtual_server.h"

namespace {

// The time between leaving the old sector and arrive(), in which the travellers are in no
// registry.
constexpr int ARRIVAL_DELAY_MS = 100;

// On the side that its user faces, else on the other, else on the user's own place.
kv_Vector3D placeBeside(const vs_User& user, const vs_Fellow& fellow, const vs_World& map) {
  // The facing direction is one of the other two or a third; trying one twice does no harm.
  for (const std::uint32_t dir : {user.DIR(), std::uint32_t(kv_eDIR::LD), std::uint32_t(kv_eDIR::RD)}) {
    const auto place =
        kv_FellowFormationTable::INST().Find(user.CurPos(), int(dir), user.formationType(), fellow.iFormation());
    if (place && map.CheckCollision(*place) == 0) return *place;
  }
  return user.CurPos();
}

void placeParty(vs_User& user, const kv_Vector3D& position, const vs_World& map) {
  user.OnNofity_EnterIn();
  user.ResetPosFromVector3D(position);
  for (const auto& fellow : user.fellows())
    if (!fellow->IsGone()) fellow->ResetPosFromVector3D(placeBeside(user, *fellow, map));
}

}  // namespace

// Moves the party in two steps. This one checks the request, empties the registry and puts the
// users on their new places; arrive() follows after the delay, sets up the monsters and registers
// the travellers again. Until then m_isTeleporting is set and m_travellers holds those who come
// along. Returns 0, or BAD_PORTAL before the party has been touched.
int vs_MissionStage::Teleport(const CPacket_MISSION_PORTAL_EX_REQ& request, CPacket_MISSION_PORTAL_EX_RES& answer) {
  vs_Sector* const target = sectorAt(request.m_sZoneSectorIdx);
  // The target's map must be loaded before its destination can be looked up. The check for a
  // running teleport keeps a second request from overwriting the travellers of the first.
  if (m_isTeleporting || !target || !target->Create()) return vs_Result::BAD_PORTAL;
  const auto position = target->GetMap().FindDestinationPosition(std::uint32_t(request.m_sDestinationIdx), false);
  if (!position) return vs_Result::BAD_PORTAL;

  const vs_VirtualServer& server = vs_VirtualServer::INST();
  m_isTeleporting = true;
  // Collected while the registry still knows them; after Clear there would be nothing to find.
  m_travellers = qdvs_EntityHelper::FindInFactory(qdvs_EntityCompareFunction::IsStayingTeleport);
  std::ranges::copy_if(server.users(), std::back_inserter(m_travellers),  // whoever stands by goes on doing so
                       [&](const auto& user) { return server.EntityFactory()->IsExist(user->ID()); });
  // Running actions are broken off while their actors are still registered.
  for (const auto& traveller : m_travellers)
    if (vs_ActorEntity* const actor = traveller->asServerActor()) actor->breakOff();
  // The travellers are taken out one by one, so that Clear finds only what stays behind.
  for (const auto& traveller : m_travellers) server.EntityFactory()->Remove(traveller->ID(), false);
  server.EntityFactory()->Clear();

  m_sector = target;
  // Forgets which layers were spawned, so that Loaded_Event sets up the monsters again on a return
  // to this sector.
  m_sector->beginVisit();
  // Taken on entry, because the sector may become clear during the visit.
  m_wasClearBefore = m_sector->IsSubMissionClear();
  // The stays belong to links of the sector just left.
  m_portals.forgetStays();
  // This goes over all users, also one that stands by, whose position would otherwise belong to
  // the old map.
  for (const auto& user : server.users()) placeParty(*user, *position, target->GetMap());
  qd_EventHelper::DispatchEvent(ARRIVAL_DELAY_MS, {this, [this] { arrive(); }});

  answer.m_ZoneCID = int(ZoneCId());
  answer.m_sZoneSectorIdx = request.m_sZoneSectorIdx;
  answer.m_sDestinationIdx = request.m_sDestinationIdx;
  answer.m_vDestPos = vs_PointOf(*position);
  return 0;
}

void vs_MissionStage::arrive() {
  // The monsters come first, then the travellers are announced into a sector that is already
  // filled.
  Loaded_Event();
  const auto travellers = std::exchange(m_travellers, {});
  for (const auto& traveller : travellers) vs_VirtualServer::INST().EntityFactory()->Register(traveller, true);
  vs_SkillStatusInfo status;  // once all are announced: a state effect names its caster
  for (const auto& traveller : travellers) {
    vs_ActorEntity* const actor = traveller->asServerActor();
    if (!actor || actor->IsGone()) continue;
    actor->SkillManager().GetSkillStatusData(qd_TimeHelper::GetTickCount(), status);
    qdvs_NetworkHelper::BroadCastSkillStatusNotify(status);
    // The same object serves each traveller, so the last one's effects must not stay in it.
    status.Clear();
  }
  // Reset last: until here the portals stay shut and a further teleport is refused.
  m_isTeleporting = false;
}
