/*
 * Holds the one server instance and drives its steps. A step serves the requests first; then the
 * stage, the users and the remaining entities move in this order, the entities all by the same
 * elapsed time, and the factory is swept last. Further down, requests are matched with the actors
 * of their sender. The chase calls pass on to a registry and do nothing while there is none.
 */
#include "vserver/virtual_server.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/tables/characters/fellow_formation.h"
#include "engine/guarded_turn.h"
#include "protocol/network_util.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/message_dispatcher.h"
#include "vserver/entities/model_head.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/packet_table.h"
#include "vserver/network/socket_manager.h"
#include "vserver/states/chase_registry.h"
#include "vserver/vars.h"

namespace {

constexpr int LONGEST_STEP_MS = 10000;  // of a longer one only the remainder counts

// The reference itself is never freed, so no destructor touches the server when the process exits.
kv_Ref<vs_VirtualServer>& instance = *new kv_Ref<vs_VirtualServer>;

}  // namespace

vs_VirtualServer& vs_VirtualServer::INST() {
  if (!instance) instance = kv_Make<vs_VirtualServer>();
  return *instance;
}

void vs_VirtualServer::reset() {
  if (instance) instance->dispose();  // its entities still ask for it
  instance = nullptr;
  vs_ModelHead::forgetAll();
  vs_Vars::BuilderCommands = vs_Vars::FeverUnlimited = false;
}

vs_VirtualServer::vs_VirtualServer()
    : m_socket(&kv_NetworkUtil::VirtualServerSocket()),
      m_socketManager(kv_Make<vs_VSocketManager>(*m_socket, vs_DefVServerPacket::INST().TableC2S(),
                                                 vs_DefVServerPacket::INST().TableS2C())),
      m_dispatcher(kv_Make<vs_MessageDispatcher>()),
      m_previousTick(qd_TimeHelper::GetTickCount()) {}

vs_VirtualServer::~vs_VirtualServer() = default;

void vs_VirtualServer::dispose() {
  // A second call does nothing. The mission ends first because that also empties the socket, whose
  // manager is disposed next.
  if (IsGone()) return;
  DestoryMission();
  m_socketManager->dispose();
  m_dispatcher->dispose();
  vs_DefVServerPacket::INST().dispose();
  kv_IBase::dispose();
}

kv_PSocketManager& vs_VirtualServer::PhysicalSocket() { return kv_NetworkUtil::PhysicalSocket(); }

void vs_VirtualServer::Loop() {
  m_socketManager->Flush();
  if (!m_entities || m_isPaused) return;
  // Waiting moves the previous tick along, so its time is lost. A stop has returned one line
  // earlier and leaves the tick as it was, so that time still counts in the next step.
  if (isWaiting()) return forgetTime();
  const double elapsed = takeStepTime();
  // Holds the factory until the sweep, even if something in this step resets m_entities.
  const kv_Ref<vs_EntityFactory> entities = m_entities;
  kv_GuardedTurn([&] { m_stage->Loop(); });
  const auto loop = [elapsed](vs_CoreEntity& entity) { kv_GuardedTurn([&] { entity.Loop(elapsed); }); };
  // Goes by index and holds its own reference, since a turn may add or remove users: an iterator
  // could become invalid, and the user at work could be freed.
  for (std::size_t i = 0; i < m_users.size(); ++i) loop(*kv_Ref(m_users[i]));
  entities->forEach([&](vs_CoreEntity& entity) {
    // Users from the list have had their turn above; a user entity that is not in it takes its
    // turn here.
    const bool hasLooped = entity.EType() == EntityType::USER &&
                           std::ranges::any_of(m_users, [&](const auto& user) { return user.get() == &entity; });
    if (!hasLooped) loop(entity);
  });
  entities->sweep();
}

void vs_VirtualServer::loopWithClock() {
  Loop();
  // Asked after the step, since the requests served in it may have stopped or resumed the fight.
  if (standsStill()) qd_TimeHelper::PauseTick(qd_TimeHelper::Key_StandingFight);
  else qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_StandingFight);
}

bool vs_VirtualServer::IsPause() const { return m_isPaused || isWaiting(); }
// m_stage is read without a null check, so m_isLoaded may be true only while there is a stage.
bool vs_VirtualServer::standsStill() const { return m_isLoaded && !m_isBriefOpen && !m_stage->isOver() && IsPause(); }
bool vs_VirtualServer::isWaiting() const { return m_isBriefOpen || (m_stage && m_stage->portals().isWaiting()); }

void vs_VirtualServer::forgetTime() { m_previousTick = qd_TimeHelper::GetTickCount(); }

double vs_VirtualServer::takeStepTime() {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // The exchange stores the new tick and yields the old one. A gap of 12500 ms counts as 2500, and
  // one of exactly 10000 as 0.
  const std::int64_t ms = (now - std::exchange(m_previousTick, now)) % LONGEST_STEP_MS;
  return qd_TimeHelper::IsPaused() ? 0 : double(ms) * 0.001;
}

std::span<const kv_Ref<vs_Fellow>> vs_VirtualServer::FellowList() const {
  if (!Player()) return {};
  return Player()->fellows();
}

int vs_VirtualServer::CurrentFellowFormationType() const {
  return Player() ? Player()->formationType() : int(kv_FellowFormationType::NONE);
}

vs_User* vs_VirtualServer::findUser(std::uint32_t uid) const {
  const auto found = std::ranges::find_if(m_users, [&](const auto& user) { return user->ID() == uid; });
  return found == m_users.end() ? nullptr : found->get();
}

vs_User* vs_VirtualServer::sender() const {
  const std::uint32_t uid = m_socketManager->sender();
  // FIRST_USER means whoever is first in the list at the moment, so it is not looked up as an id.
  return uid == vs_Socket::FIRST_USER ? Player() : findUser(uid);
}

vs_ActorEntity* vs_VirtualServer::actorOfSender(std::uint32_t uid) const {
  vs_ActorEntity* const actor = vs_FindActor(uid);
  const vs_User* const user = sender();
  // The comparison of leaders keeps a client from giving orders to the actors of another party.
  return actor && user && actor->leader() == user ? actor : nullptr;
}

void vs_VirtualServer::RegistChasePawn(vs_ActorEntity* actor, int chaseType, vs_ActorEntity* target, int skillCid) {
  if (m_chasers) m_chasers->Regist(actor, chaseType, target, skillCid);
}

void vs_VirtualServer::ReleaseChasePawn(vs_ActorEntity* actor, vs_ActorEntity* target) {
  if (m_chasers) m_chasers->Release(actor, target);
}

int vs_VirtualServer::GetValidChaseOffset_Y(const vs_ActorEntity& actor, const vs_ActorEntity& target, int) const {
  return m_chasers ? m_chasers->offsetY(actor, target) : 0;
}
