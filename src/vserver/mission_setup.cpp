// The root's half that brings a mission and its users, and takes them away again.

#include <algorithm>
#include <map>

#include "base/time/time_helper.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_formation.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "objects/result.h"
#include "protocol/sockets/virtual_socket.h"
#include "rules/skills/skill_data_manager.h"
#include "vserver/actors/fellow.h"
#include "vserver/actors/user.h"
#include "vserver/ai/dummy_mission_ai.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/entities/message_dispatcher.h"
#include "vserver/headroom.h"
#include "vserver/mission/map_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/world.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/states/chase_registry.h"
#include "vserver/virtual_server.h"
#include "world/actors/status_helper.h"
#include "world/entities/server_uid.h"

namespace {

constexpr int BEGIN_DELAY_MS = 200, FORCED_END_DELAY_MS = 1000;
constexpr int PASSIVE_SKILLS = vs_SkillManager::SKILL_PASSIVE_SELF | vs_SkillManager::SKILL_PASSIVE_AURA;
constexpr int ALL_SKILLS = vs_SkillManager::SKILL_ACTIVE | PASSIVE_SKILLS;

kv_FellowStanding standingOf(const CFellowData& fellow) { return kv_StandingOf(fellow.m_FellowCID, fellow.m_ClassCID); }

// Sorts the formation's fellows for their places. If a UID occurs twice, the map keeps the first
// record. What goes beyond the number of slots is cut off after the sorting, so the last in the
// order are left out.
std::vector<CFellowData> inMarchingOrder(const std::vector<CFellowData>& formation) {
  std::map<std::uint32_t, CFellowData> byUid;
  for (const CFellowData& fellow : formation) byUid.emplace(fellow.m_FellowUID, fellow);
  auto fellows = kv_FellowFormationTable::GetSortedFellowListFromFormationData(byUid, formation, standingOf);
  if (fellows.size() > kv_FellowFormationTable::SLOTS) fellows.resize(kv_FellowFormationTable::SLOTS);
  return fellows;
}

// The type follows from the user's own position and from how many fellows have the position 0,
// which counts as the front. It must be found from the same list that is placed later.
int formationTypeOf(const vs_User& user, const std::vector<CFellowData>& fellows) {
  const auto inFront =
      std::ranges::count(fellows, 0, [](const auto& fellow) { return standingOf(fellow).setPosition; });
  return kv_FellowFormationTable::FindFormationType(user.ClassInfo()->m_eSet_Position, int(inFront));
}

// If the formation has no place for this index, the user's own is taken. If the place can't be
// walked on, a walkable one between the user and it is used.
kv_Vector3D placeInFormation(const vs_User& user, int index) {
  const kv_Vector3D place = kv_FellowFormationTable::INST()
                                .Find(user.CurPos(), int(user.DIR()), user.formationType(), index)
                                .value_or(user.CurPos());
  if (qdvs_Helper::IsCan_MovePosition(place.x, place.y)) return place;
  return qdvs_Helper::Get_WalkablePositionBetween(user.CurPos(), place);
}

kv_Parameter reinforcementOf(const CFellowData& fellow) {
  kv_Parameter bonus(kv_EStatsFellow::MAX);
  bonus.Set(kv_EStatsFellow::REINFORCE_BONUS_ATK, fellow.m_sBonusStatsATK);
  bonus.Set(kv_EStatsFellow::REINFORCE_BONUS_DEF, fellow.m_sBonusStatsDEF);
  bonus.Set(kv_EStatsFellow::REINFORCE_BONUS_HP, fellow.m_sBonusStatsHP);
  return bonus;
}

void activateSkills(vs_ActorEntity& actor, const kv_ClassInfoType& classInfo, int enableBits) {
  actor.SkillManager().ActivateSkill(classInfo.m_cidKey, actor.Stats().GetInt(kv_EStatsBasic::CLASS_LEVEL), enableBits);
  actor.SkillManager().EnableAuraPump(true);
}

// Sets HP to the present maximum and tells the clients both, so the maximum has to be final by
// now.
void refill(vs_ActorEntity& actor) {
  const int hp = actor.Stats().GetInt(kv_EStatsBasic::MAXHP);
  actor.Stats().Set(kv_EStatsBasic::HP, hp);
  qdvs_NetworkHelper::SendS2CUpdateStatus(actor, UpdateStatusType::MAXHP, vs_Reason::REFILL, 0, hp, hp, 0, 0);
}

std::optional<kv_Vector3D> startOf(const vs_MissionStage& stage) {
  const auto index = std::uint32_t(stage.ZoneExInfo()->m_nStart_DestinationIndex);
  return qdvs_Helper::GetMap().FindDestinationPosition(index, false);
}

}  // namespace

bool vs_VirtualServer::CreateFromMission(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty) {
  return CreateFromMission(missionCid, normalRewards, bossRewards, difficulty, vs_Party::ofPlayer());
}

// Builds the mission from nothing, after taking down the one before. The registry and the skill
// data are made before the stage and the party. If either the stage or the user can't be created,
// everything is taken down again, so a false leaves no half-made mission.
bool vs_VirtualServer::CreateFromMission(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty,
                                         vs_Party party) {
  DestoryMission();
  vs_ReserveHeadroom(*m_socket);
  m_chasers = std::make_unique<vs_ChaseRegistry>();
  m_entities = kv_Make<vs_EntityFactory>();
  m_skillData = kv_Make<vs_SkillDataManager>();
  m_skillData->Init();  // it does without the rows that it cannot use
  m_stage = kv_Make<vs_MissionStage>(missionCid, normalRewards, bossRewards, difficulty);
  if (m_stage->Create() && addUser(std::move(party))) return true;
  DestoryMission();
  return false;
}

void vs_VirtualServer::Loaded_Event() {
  // Works once per mission; DestoryMission resets the flag. Without a stage the flag stays as it
  // is, so a call that comes too early doesn't use it up.
  if (!m_stage || std::exchange(m_isLoaded, true)) return;
  m_stage->Loaded_Event();
  bool areFellowsMade = true;
  // With &= the fellows of each user are still made after one user's have failed; && would skip
  // the rest.
  for (const auto& user : m_users) areFellowsMade &= CreateFellows(*user);
  if (areFellowsMade)
    m_entities->Register(kv_Make<vs_DummyMissionAI>(&m_stage->MissionExInfo()->m_FellowAI_Info), false);
  Stop();
  // Stays set until MissionTimerStart.
  m_isBriefOpen = true;
  m_stage->PostNotifyEvent(MissionNotifyType::Begin, vs_UIDUtil::MISSION_SYSTEM_UID, BEGIN_DELAY_MS);
  // Comes after the fellows are made, because their HP is filled up here, too.
  welcome(m_users);
}

void vs_VirtualServer::MissionTimerStart() {
  forgetTime();
  m_isBriefOpen = false;
  if (m_stage) m_stage->PostNotifyEvent(MissionNotifyType::MissionTimerStart, vs_UIDUtil::MISSION_SYSTEM_UID);
}

void vs_VirtualServer::ForceClearMission() {
  // Takes the usual way through the End notify, so it does nothing if an End has been posted
  // already.
  if (m_stage) vs_MissionStage::ADDNOTIFY_SUCCESS(*m_stage, FORCED_END_DELAY_MS);
}

void vs_VirtualServer::KillAll() {
  if (!m_entities) return;
  const auto isMonster = [](const vs_CoreEntity& entity) { return entity.EType() == EntityType::MONSTER; };
  // FindInFactory hands over a list of its own, so destroying changes nothing that is being walked
  // through. Friendly monsters go as well.
  for (const auto& monster : qdvs_EntityHelper::FindInFactory(isMonster)) m_entities->destroy(monster->ID());
}

// Takes everything down, from any state: CreateFromMission calls it before there is a mission and
// again after a failure. The entities are disposed of first, while the stage and the skill data
// still exist, and the pointers are cleared only when all of that is done.
void vs_VirtualServer::DestoryMission() {
  kv_SafeDispose(m_entities.get());
  for (const auto& user : std::exchange(m_users, {})) {  // in a teleport the registry does not have them
    // Walks through a copy, so that the loop doesn't depend on the user's list staying the same.
    for (const auto& fellow : std::vector(user->fellows())) fellow->dispose();
    user->dispose();
  }
  kv_SafeDispose(m_skillData.get());
  kv_SafeDispose(m_stage.get());
  m_entities = nullptr;
  m_skillData = nullptr;
  m_stage = nullptr;
  m_chasers = nullptr;
  m_isLoaded = m_isBriefOpen = false;
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_StandingFight);
  // Messages still waiting, such as a delayed End, must not reach the next mission.
  m_dispatcher->clear();
  m_socket->clear();
}

// --- Users ---

vs_User* vs_VirtualServer::addUser(vs_Party party) {
  if (!m_stage) return nullptr;
  // Whoever joins later appears beside the player that is there already; the first one appears at
  // the zone's start. Without a start there is no user.
  const std::optional<kv_Vector3D> position = Player() ? Player()->CurPos() : startOf(*m_stage);
  // Marks where the newcomers begin. With 2 users before and a pair joining, welcome gets those at
  // 2 and 3.
  const std::size_t before = m_users.size();
  vs_User* const user = position ? CreatePlayer(std::move(party), *position) : nullptr;
  if (user && user->party().partner) CreatePlayer(user->party().ofPartner(), *position, user);
  // Before the loading, Loaded_Event will do this for all users together.
  if (user && m_isLoaded) {
    CreateFellows(*user);
    welcome(std::span(m_users).subspan(before));
  }
  return user;
}

// Takes three passes on purpose: all skills are activated, then all HP is filled, and only then do
// the partners step aside. standBy has to be last, as awaken switches the aura pump on and standBy
// switches it off again.
void vs_VirtualServer::welcome(std::span<const kv_Ref<vs_User>> users) {
  for (const auto& user : users) awaken(*user);
  for (const auto& user : users) InitHPAll(*user);  // one user's aura may raise another's maximum
  for (const auto& user : users)
    if (user->isPartner()) standBy(*user);
}

// Takes a user out together with its partner and the fellows. The references keep both alive after
// they are erased from m_users.
void vs_VirtualServer::removeUser(std::uint32_t uid) {
  const kv_Ref user = findUser(uid);
  if (!user) return;
  const kv_Ref partner = user->partner();
  // Done first, so that onActorLeft at the end judges only those who remain.
  std::erase_if(m_users, [&](const auto& one) { return one == user || one == partner; });
  const auto leave = [&](vs_ActorEntity& actor) {
    if (partner && !m_entities->IsExist(actor.ID())) actor.OnNofity_LeaveOut();  // who stands by is known, too
    m_entities->Remove(actor.ID(), true);
    actor.dispose();
  };
  for (const auto& fellow : std::vector(user->fellows())) leave(*fellow);
  if (partner) leave(*partner);
  leave(*user);
  // If the server was waiting for this user to load, the wait would otherwise have no end.
  m_stage->portals().forget(uid);
  m_stage->onActorLeft();
}

// Makes a user and registers it. Returns null for a UID of 0, for one that is in use, and when the
// user can't be created; in that last case it is disposed of here.
vs_User* vs_VirtualServer::CreatePlayer(vs_Party party, const kv_Vector3D& position, vs_User* leader) {
  const std::uint32_t uid = party.uid();
  if (uid == 0 || findUser(uid) || m_entities->IsExist(uid)) return nullptr;
  vs_UIDUtil::ReserveUserUID(uid);
  const auto user = kv_Make<vs_User>(std::move(party), leader);
  if (!user->Create()) {
    user->dispose();
    return nullptr;
  }
  kv_Parameter& stats = user->Stats();
  qd_StatusHelper::CopyStatsFrom_LoginUserData(user->party().login, stats);
  user->status().recompute();  // the record has overwritten the maximum and the speed
  // HP is set after the recomputing, else it would be filled to the maximum from the record.
  stats.Set(kv_EStatsBasic::HP, stats.Get(kv_EStatsBasic::MAXHP));
  stats.Set(kv_EStatsUser::LIMIT_POINT, 0);
  m_entities->Register(user, false);
  user->ResetPosFromVector3D(position);
  return m_users.emplace_back(user).get();
}

// True without a formation: a user that brings no fellows is no failure. False as soon as one
// fellow can't be created; those made before it stay with the user.
bool vs_VirtualServer::CreateFellows(vs_User& user) {
  if (!user.party().formation) return true;
  const std::vector<CFellowData> records = inMarchingOrder(*user.party().formation);
  // Must be set before the loop, as placeInFormation reads it from the user.
  user.setFormationType(formationTypeOf(user, records));
  for (int index = 0; const CFellowData& record : records) {
    const auto fellow =
        kv_Make<vs_Fellow>(user, record.m_FellowUID, vs_UIDUtil::NextEmptyUID(), record.m_FellowCID, record.m_ClassCID,
                           record.m_sLevel, record.m_sClassLevel, index, reinforcementOf(record));
    if (!fellow->Create()) {
      fellow->dispose();
      return false;
    }
    // The index moves on only here, so the fellow's own index and its place in the formation are
    // the same number, starting at 0.
    fellow->ResetPosFromVector3D(placeInFormation(user, index++));
    m_entities->Register(fellow, true);
    user.addFellow(fellow);
    activateSkills(*fellow, *fellow->ClassInfo(), ALL_SKILLS);
  }
  return true;
}

// The user leaves the registry but stays in m_users, so that takeTurn can bring it back. Whether
// it is registered is how the rest of the code tells who stands by.
void vs_VirtualServer::standBy(vs_User& user) {
  user.breakOff();
  user.SkillManager().EnableAuraPump(false);
  m_entities->Remove(user.ID(), false);
}

// Swaps a pair: the one who stands by takes the place of its partner. It is refused unless the
// newcomer is alive and the partner is in the field, and also while the partner is a dragon or
// transforming.
bool vs_VirtualServer::takeTurn(std::uint32_t uid) {
  vs_User* const user = findUser(uid);
  const kv_Ref other = user ? user->partner() : nullptr;
  if (!other || !user->IsAlive() || !m_entities->IsExist(other->ID()) || other->isDragon() || other->isTransforming())
    return false;
  // The partner goes first, so the two are never registered together. Its position and direction
  // can still be read afterwards.
  standBy(*other);
  user->ResetPosFromVector3D(other->CurPos());
  user->setDIR(other->DIR());
  // Undoes what standBy switched off; the skills themselves were activated in awaken.
  user->SkillManager().EnableAuraPump(true);
  return m_entities->Register(user, false);
}

// Just the passive skills and auras for a user, while its fellows get their active ones as well.
void vs_VirtualServer::awaken(vs_User& user) { activateSkills(user, *user.ClassInfo(), PASSIVE_SKILLS); }

void vs_VirtualServer::InitHPAll(vs_User& user) {
  user.Stats().Set(kv_EStatsUser::LIMIT_POINT, 0);
  refill(user);
  for (const auto& fellow : user.fellows()) refill(*fellow);
}
