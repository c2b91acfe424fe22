/*
 * Runs one mission from step to step: Create() builds the sectors from the zone's rows and enters
 * the start sector, and Loop() then watches the clock and the current sector while the state is
 * Start. Goals that are reached are posted as notifies with a delay, so the loop goes on between
 * the decision and the end. Sectors belong to the stage, and the current one is a plain pointer
 * into their list. The chain of skills is a separate object that exists from a successful Create()
 * until Destory(), and calls for it do nothing without one.
 */
#include "vserver/mission/mission_stage.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/sector.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_connect.h"

namespace {

constexpr int TIME_OVER_DELAY_MS = 1000;

bool hasNoMonsters() {  // nor corpses, nor places where more may come
  return qdvs_EntityHelper::IsEmptyInFactory([](const vs_CoreEntity& entity) {
    return entity.EType() == EntityType::MONSTER || entity.EType() == EntityType::SPAWN;
  });
}

}  // namespace

// The zone is looked up through m_mission, so m_mission must stay declared before m_zone: members
// are initialized in the order of their declaration.
vs_MissionStage::vs_MissionStage(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty)
    : m_missionCid(missionCid),
      m_mission(kv_DataFactory::MissionEx().Get(int(missionCid))),
      m_zone(m_mission ? kv_DataFactory::ZoneEx().Get(m_mission->m_cidZone) : nullptr),
      m_difficulty(difficulty),
      m_normalBoxes{normalRewards},
      m_bossBoxes{bossRewards} {}

vs_MissionStage::~vs_MissionStage() = default;

bool vs_MissionStage::Create() {
  Destory();
  // A zone implies a mission row, so after a successful Create() the code below may use m_mission
  // without asking.
  if (!m_zone) return false;
  // Ids count up in row order: the sector at index 2 gets MISSION_SECTOR_BEGIN + 2.
  for (std::uint32_t id = vs_UIDUtil::MISSION_SECTOR_BEGIN; const kv_ZoneSectorExType& row : m_zone->m_vecZoneSector)
    m_sectors.push_back(std::make_unique<vs_Sector>(id++, row));
  registerConditions();
  m_sector = sectorAt(m_zone->m_nStart_SectorIndex);
  // A failure here leaves the sectors and conditions in place until the next Destory(), but no
  // chain.
  if (!m_sector || !m_sector->Create()) return false;
  m_state = MissionStateType::Create;
  m_chain = std::make_unique<vs_MissionSkillConnect>();
  return true;
}

void vs_MissionStage::Destory() {
  // Travellers are out of the registry, so the stage has to dispose them itself. The member is
  // emptied first: whatever a dispose() sets off finds no travellers left.
  for (const auto& traveller : std::exchange(m_travellers, {})) traveller->dispose();
  m_isTeleporting = false;
  m_chain = nullptr;
  // Points into m_sectors, so it must be cleared before they are destroyed.
  m_sector = nullptr;
  m_sectors.clear();
  m_conditions.clear();
}

void vs_MissionStage::dispose() {
  Destory();
  kv_IBase::dispose();
}

void vs_MissionStage::Loop() {
  if (m_state == MissionStateType::Start) {
    watchTime();
    watchSector();
    m_portals.sendThrough();
  }
  // The chain ticks in every state, not just while the mission runs.
  if (m_chain) m_chain->OnTick(qd_TimeHelper::GetTickCount());
}

std::uint32_t vs_MissionStage::ZoneCId() const { return m_mission ? std::uint32_t(m_mission->m_cidZone) : 0; }
int vs_MissionStage::GetMissionType() const { return m_mission ? int(m_mission->m_eMissionType) : 0; }

bool vs_MissionStage::takeRewardBox(bool isNormal) {
  RewardBoxes& boxes = isNormal ? m_normalBoxes : m_bossBoxes;
  if (boxes.taken >= boxes.count) return false;
  ++boxes.taken;
  return true;
}

// --- How it stands ---

void vs_MissionStage::SetState(int state) {
  // The new state is stored before the clients are told, and setting the same state again sends
  // nothing.
  if (std::exchange(m_state, state) != state) qdvs_NetworkHelper::BroadCastMissionStateInfo(int(m_missionCid), state);
}

bool vs_MissionStage::IsClear() const {
  if (!m_mission) return false;
  const kv_MissionClearControlType& control = m_mission->m_Control;
  // The value is an index into the sectors, not an id. It has this meaning for TargetSectorClear
  // alone; for other types the pointer is not used.
  const vs_Sector* const target = sectorAt(control.m_nClear_TargetValue);
  switch (control.m_eClear_Type) {
    case MissionClearType::TargetSectorClear:
      return target && target->IsSubMissionClear();
    case MissionClearType::AllSectorClear:
      // Sectors not in use don't hold up the win.
      return std::ranges::all_of(m_sectors,
                                 [](const auto& sector) { return !sector->isUsed() || sector->IsSubMissionClear(); });
    case MissionClearType::TimerWin:
      return IsTimeOver(vs_TimeLimitMs(control));
    default:
      return false;
  }
}

void vs_MissionStage::MissionTimerStart() {
  m_startTick = qd_TimeHelper::GetTickCount();
  m_isTimeOverPosted = false;
}

bool vs_MissionStage::IsTimeOver(std::int64_t limitMs) const {
  // Without a started timer no time is over, whatever the limit. Reaching the limit is enough: a
  // start at tick 1000 with a limit of 60000 is over from tick 61000 on.
  return m_startTick && qd_TimeHelper::GetTickCount() - *m_startTick >= limitMs;
}

bool vs_MissionStage::IsTimerTypeMission(const kv_MissionExInfoType& mission) {
  return mission.m_Control.m_eClear_Type == MissionClearType::TimerWin ||
         mission.m_Control.m_eFail_Type == MissionFailType::TimeLose;
}

void vs_MissionStage::watchTime() {
  // The time stays over once it is, so the flag keeps each later step from posting again.
  // MissionTimerStart() resets it.
  if (m_isTimeOverPosted || !IsTimerTypeMission(*m_mission) || !IsTimeOver(vs_TimeLimitMs(m_mission->m_Control)))
    return;
  m_isTimeOverPosted = true;
  PostNotifyEvent(MissionNotifyType::TimeOver, vs_UIDUtil::MISSION_SYSTEM_UID, TIME_OVER_DELAY_MS);
}

void vs_MissionStage::SetZoneCount(int count) {
  // The count is stored first, because the notify is handled at once and its handler may ask for
  // it. An unchanged count posts nothing.
  if (std::exchange(m_zoneCount, count) != count)
    PostNotifyEventImmedietly(MissionNotifyType::StageObject, vs_UIDUtil::MISSION_SYSTEM_UID);
}

void vs_MissionStage::OnCheatShowStatus() const {
  if (!m_sector) return;
  const auto say = [](const std::string& line) { qdvs_NetworkHelper::sendChat(0, "system", line); };
  say("[ " + std::string(MissionClearType::names().name(m_mission->m_Control.m_eClear_Type)) + " ]");
  say(" ZC " + std::to_string(m_zoneCount) + "\tSC " + std::to_string(m_sector->GetSectorCount()));
  // Shows the conditions of the whole mission, which have sector 0, and those of the current
  // sector.
  for (const auto& [key, condition] : m_conditions)
    if (condition.GetSectorUID() == 0 || condition.GetSectorUID() == m_sector->GetID())
      say("\r\n" + condition.toString());
}

// --- Sectors ---

vs_Sector* vs_MissionStage::sectorAt(int index) const {
  // Takes any index from the data, negative or too large, and gives null for it.
  return index >= 0 && index < std::ssize(m_sectors) ? m_sectors[std::size_t(index)].get() : nullptr;
}

vs_Sector* vs_MissionStage::FindSector(std::uint32_t id) const {
  const auto found = std::ranges::find(m_sectors, id, &vs_Sector::GetID);
  return found == m_sectors.end() ? nullptr : found->get();
}

bool vs_MissionStage::SetSectorClear(std::uint32_t id) {
  qdvs_NetworkHelper::BroadCastMissionEventNotify(*this, MissionNotifyType::SectorClear);
  vs_Sector* const sector = FindSector(id);
  if (sector) sector->SetSubMissionClear();
  return sector != nullptr;
}

void vs_MissionStage::clearSector(std::uint32_t id) {
  vs_Sector* const sector = FindSector(id);
  // A sector other than the current one is marked without a broadcast.
  if (sector && sector != m_sector) sector->SetSubMissionClear();  // the clients would take it for theirs
  else if (sector && !sector->IsSubMissionClear()) SetSectorClear(id);
  // Asked even if the sector was clear already or was not found, since IsClear() looks at the
  // mission as a whole.
  if (IsClear()) ADDNOTIFY_SUCCESS(*this, TIME_DELAY_SUCCESS);
}

// For what no notify tells. A sector without a rule is clear as soon as the party is in it, but that wins nothing while
// there are monsters, or an AI of the mission's own that may bring some: they have the last word.
void vs_MissionStage::watchSector() {
  // Tells the clients again, on the first step after arriving, that this sector is clear. The
  // exchange makes it happen once; for a sector that is always open the flag is dropped without a
  // message.
  if (std::exchange(m_wasClearBefore, false) && !m_sector->isAlwaysOpen()) SetSectorClear(m_sector->GetID());
  if (!m_sector->IsSubMissionClear()) {
    const int rule = m_sector->row().m_eSectorClearCondition_Type;
    // The sector's timer rule has no limit of its own: it uses the mission's, counted from the
    // mission's start.
    const bool isTimeUp = rule == SectorClearType::TimerWin && IsTimeOver(vs_TimeLimitMs(m_mission->m_Control));
    const bool isCountedOut = rule == SectorClearType::ZoneCount && m_zoneCount <= 0;
    // Goes through clearSector(), which may win the mission. The two branches below, for sectors
    // without a rule, just mark the sector and leave the win to the check at the end.
    if (isTimeUp || isCountedOut) clearSector(m_sector->GetID());
    else if (!m_sector->hasRule() && m_sector->isAlwaysOpen()) m_sector->SetSubMissionClear();  // the clients know
    else if (!m_sector->hasRule()) SetSectorClear(m_sector->GetID());
  }
  if (std::exchange(m_cameWithoutEnemies, false)) postIfAllKilled();
  const bool hasOwnAi = m_mission->m_FellowAI_Info.m_cidAIEventGroupID != 0;
  // While a posted success waits out its delay, isDecided() keeps the following steps from posting
  // another. hasNoMonsters() comes last because it has to search the entities, and the cheaper
  // tests mostly spare that.
  if (!m_sector->hasRule() && !hasOwnAi && !isDecided() && IsClear() && hasNoMonsters())
    ADDNOTIFY_SUCCESS(*this, TIME_DELAY_SUCCESS);
}

// --- The chain of skills ---

void vs_MissionStage::SkillConnect_Init() {
  const kv_ConstantTable& constants = kv_ConstantTable::INST();
  // Limits for the length and the time of a chain come from the constant table and are handed over
  // at each Init.
  if (m_chain) m_chain->Init(*this, constants.m_nSkillConnectCountMax, constants.m_nSkillConnectTime);
}

void vs_MissionStage::SkillConnect_Connect(vs_ActorEntity* actor, int skillCid, int actionKey) {
  if (m_chain) m_chain->DoConnect(actor, skillCid, actionKey);
}

void vs_MissionStage::SkillConnect_Pause(vs_ActorEntity* actor) {
  if (m_chain) m_chain->DoPause(actor);
}

void vs_MissionStage::SkillConnect_Resume(vs_ActorEntity* actor, bool force) {
  if (m_chain) m_chain->DoResume(actor, force);
}

void vs_MissionStage::SkillConnect_SendNotify(vs_ActorEntity* actor) {
  if (m_chain) m_chain->SendConnectNotify(actor);
}

// Without a chain the answers are those of an idle one: not connected, not paused, a count of 0.
bool vs_MissionStage::SkillConnect_IsConnected() const { return m_chain && m_chain->IsConnected(); }
bool vs_MissionStage::SkillConnect_IsPaused() const { return m_chain && m_chain->IsPaused(); }
int vs_MissionStage::SkillConnect_GetCount() const { return m_chain ? m_chain->ConnectCount() : 0; }
