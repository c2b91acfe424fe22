/*
 * Opens and closes the portals of the present sector, remembers cleared sectors so that a return
 * opens them again, and counts down in system messages.
 */
#include "game/battle/mission/sector_portals.h"

#include "base/events/event_schedule.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/actors/entities/portal_manager.h"
#include "game/battle/step_mission_play.h"
#include "game/scenes/ticker/system_messages.h"

// Those of a party have a look of their own, and each call for them says anew that they have opened.
void SectorPortals::open(bool isOpen) {
  // In multi mode an existing party portal stands for open, so a call that would change nothing is
  // left out.
  if (!m_scene.GetMultiMode()) PortalManager::SetEnableAll(isOpen);
  else if (isOpen != (PortalManager::GetMultiPortal() != nullptr)) PortalManager::SetMultiEnableAll(isOpen);
}

void SectorPortals::onSectorClear() {
  m_clearSectors.insert(m_scene.DoingSectorIndex());
  open(true);
}

void SectorPortals::onSectorLoaded() {
  if (m_clearSectors.contains(m_scene.DoingSectorIndex())) open(true);
}

void SectorPortals::startCountdown() {
  stopCountdown();
  // The messages are scheduled one second apart: passed 0 shows 6, passed 5 shows 1.
  for (int passed = 0; passed < m_stateMOVETIME; ++passed)
    m_arrEventSchedule.push_back(kv_EventScheduleMgr::INST->RegistDuration(
        passed, {&m_scene, [left = m_stateMOVETIME - passed] {
                   EtcHelper::PrintSystemMessage(kv_TextL10N::INST().Get(kv_ConstTIDs::CORERUNNING_TELEPORT_DISCOUNT) +
                                                 std::to_string(left));
                 }}));
}

void SectorPortals::stopCountdown() {
  // The member list is emptied before the first removal, and without a schedule manager nothing is
  // removed.
  for (const auto& schedule : std::exchange(m_arrEventSchedule, {}))
    if (kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(schedule);
  EtcHelper::_PrintSystemMessageDeactive();
}
