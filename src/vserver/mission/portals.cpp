/*
 * Answers the clients' portal messages and decides when users may pass. A stay on a link of the
 * current sector is kept in m_stays until sendThrough finds the way open and answers GO. The
 * teleport itself is the stage's work; when it succeeds, its user is kept in m_loadingUser until
 * stepOff or forget lets go of it.
 */
#include "vserver/mission/portals.h"

#include <algorithm>
#include <ranges>

#include "protocol/messages/mission_messages.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/network/sending.h"

namespace {

using Prepared = CPacket_MISSION_PORTAL_PREPARE_RES;

void answer(std::uint32_t user, int status, vs_Portals::Link link) {
  vs_AnswerTo(user, Prepared{0, status, link.sector, link.destination});
}

// A layer's portals count from 0. The row's list is filled up with links that no portal has.
std::ptrdiff_t linkCount(const kv_MapEntityLayerPack& layers) {
  const auto portals = [](const kv_MapEntityLayer& layer) {
    return std::ranges::count(layer.m_list, EntityType::PORTAL, [](const auto& entry) { return entry->m_eEntityType; });
  };
  // The layer with the most portals decides: with 3 in one layer and 1 in another, the row's first
  // 3 links count.
  return std::ranges::max(layers.Layers() | std::views::transform(portals));
}

bool hasLink(vs_Sector& sector, vs_Portals::Link link) {
  const auto links = sector.row().m_vecPortalLinker | std::views::take(linkCount(sector.GetMap().EntityLayers()));
  return std::ranges::any_of(links, [&](const kv_SectorLinkerType& linker) {
    return linker.m_nTarget_SectorIndex == link.sector && linker.m_nTarget_DestinationIndex == link.destination;
  });
}

}  // namespace

void vs_Portals::stepOn(std::uint32_t user, Link link) {
  // The old stay goes first, so that a link unknown to this sector leaves the user with no stay at
  // all.
  m_stays.erase(user);
  if (hasLink(*m_stage.CurrentSector(), link)) m_stays[user] = link;
  answer(user, Prepared::STAY_NOTED, link);
  // Comes after the answer above, so that the user hears STAY_NOTED before a GO.
  sendThrough();
}

void vs_Portals::stepOff(std::uint32_t user, Link link) {
  answer(user, Prepared::LEFT, link);
  forget(user);
}

void vs_Portals::forget(std::uint32_t user) {
  m_stays.erase(user);
  // Another user's departure must not end the wait for the one that is loading.
  if (m_loadingUser == user) m_loadingUser.reset();
}

bool vs_Portals::isWaiting() const { return m_loadingUser || m_stage.isTeleporting(); }

bool vs_Portals::isWayOpen() const {
  const vs_Sector& sector = *m_stage.CurrentSector();
  return !m_stage.isDecided() && !m_stage.isTeleporting() && (sector.isAlwaysOpen() || sector.IsSubMissionClear());
}

bool vs_Portals::isOpen(Link link) const { return hasLink(*m_stage.CurrentSector(), link) && isWayOpen(); }

void vs_Portals::sendThrough() {
  if (m_stays.empty() || !isWayOpen()) return;
  // The list is emptied before the answers go out, so each stay gets one GO.
  for (const auto& [user, link] : std::exchange(m_stays, {})) answer(user, Prepared::GO, link);
}

void vs_Portals::teleport(std::uint32_t user, const CPacket_MISSION_PORTAL_EX_REQ& request) {
  CPacket_MISSION_PORTAL_EX_RES result;
  result.m_sErrorCode = m_stage.Teleport(request, result);
  vs_AnswerTo(user, result);
  if (result.m_sErrorCode == 0) waitFor(user);
}
