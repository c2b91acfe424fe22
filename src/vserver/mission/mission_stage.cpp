#include "vserver/mission/mission_stage.h"

#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "vserver/mission/sector.h"
#include "world/entities/server_uid.h"

vs_MissionStage::vs_MissionStage(std::uint32_t missionCid, int, int, int difficulty)
    : m_mission(kv_DataFactory::MissionEx().Get(int(missionCid))),
      m_zone(m_mission ? kv_DataFactory::ZoneEx().Get(m_mission->m_cidZone) : nullptr),
      m_difficulty(difficulty) {}

vs_MissionStage::~vs_MissionStage() = default;

bool vs_MissionStage::Create() {
  if (!m_zone) return false;
  const auto index = std::uint32_t(m_zone->m_nStart_SectorIndex);
  m_sector = std::make_unique<vs_Sector>(vs_UIDUtil::MISSION_SECTOR_BEGIN + index, m_zone->m_vecZoneSector[index]);
  m_state = MissionStateType::Create;
  return m_sector->Create();
}

void vs_MissionStage::PostNotifyEvent(int type, std::uint32_t, int, int, int) {
  if (type == MissionNotifyType::MissionTimerStart) m_state = MissionStateType::Start;
}
