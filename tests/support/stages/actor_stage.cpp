/*
 * Builds a client scene on a mission's map and moves it on in frames of frameMs, fed with messages
 * either by the test or by the virtual server. open() has to come first, because player() and at()
 * rest on the scene and the start point it stores; begin() calls it and then starts the server's
 * mission. run(), runUntil() and lossesOf() pass time through frame(), which notes the damage
 * numbers on show after the step. lossesOf() sets the sum of those numbers against the hit points,
 * and differences() compares the entity registries of both sides.
 */
#include "support/stages/actor_stage.h"

#include <fmt/format.h>

#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/places/step_core_online.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "protocol/sockets/virtual_socket.h"
#include "resource/resource_factory.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/virtual_server.h"
#include "world/action_events/battle_event_factory.h"
#include "world/entities/entity_factory.h"
#include "world/states/core_fsm_mgr.h"

namespace {

// Throws for an unknown key, so callers can use the reference without a check.
const kv_MissionExInfoType& missionOf(std::string_view key) {
  const kv_MissionExInfoType* row = kv_DataFactory::MissionEx().Get(MissionCID::names().value(key));
  if (!row) throw std::logic_error("the sample has no mission " + std::string(key));
  return *row;
}

void forEachOnClient(auto visit) {
  kv_EntityFactory::Running()->ForEach_All([&](kv_IEntity& entity) {
    if (const auto* actor = dynamic_cast<const Net_CoreEntity*>(&entity)) visit(*actor);
    return true;
  });
}

void forEachOnServer(auto visit) {
  vs_VirtualServer::INST().EntityFactory()->forEach([&](vs_CoreEntity& entity) {
    if (const vs_ActorEntity* actor = entity.asServerActor()) visit(*actor);
  });
}

}  // namespace

// The counter is static and outlives a stage. Zeroing it here makes the destructor's check count
// this stage's events alone.
ActorStage::ActorStage(const RigOptions& options) : OnlineRobot(options) { kv_BattleEventFactory::rescuedEvents = 0; }

ActorStage::~ActorStage() {
  EXPECT_EQ(kv_BattleEventFactory::rescuedEvents, 0) << "nobody ended an action";
  // open() and fightByItself() change this global mode, so it goes back to what it was when the
  // stage was built, even if there is no client to close.
  kv_Vars::AutoBattleMode = m_autoBattleBefore;
  if (!rig().client()) return;
  // The client leaves its scene before the server's mission is taken down.
  client().LeaveRunning();
  vs_VirtualServer::INST().DestoryMission();
}

void ActorStage::open(std::string_view mission) {
  kv_Vars::AutoBattleMode = 0;
  kv_NetworkUtil::SwitchVirtualServer();
  kv_UserDB::MissionModel().BeginMission(missionOf(mission).m_cidKey);
  m_scene = kv_Make<Step_CoreOnline>();
  if (!m_scene->CreateFromMission(missionOf(mission).m_cidKey)) fail("the scene cannot be built");
  client().EnterRunning(m_scene, true);
  // The start point is read after loading has ended and the player has its model; at() measures
  // its offsets from there.
  until([this] { return kv_ResourceFactory::IsEmpty() && player().IsModelReady(); });
  m_start = {player().CurPos().x, player().CurPos().y};
  step();
}

// The server's mission is made once the client's scene is running. Ten frames pass between the
// loaded event and the start, whatever frameMs is.
void ActorStage::begin(std::string_view mission) {
  open(mission);
  vs_VirtualServer& server = vs_VirtualServer::INST();
  const kv_MissionExInfoType& row = missionOf(mission);
  if (!server.CreateFromMission(std::uint32_t(int(row.m_cidKey)), 0, 0, row.m_eDifficulty))
    fail("the virtual server cannot create the mission");
  server.Loaded_Event();
  run(10 * frameMs);
  server.MissionTimerStart();
  server.Start();
}

// Call it after open(), which sets the mode back to 0 and creates the player that is needed here.
void ActorStage::fightByItself() {
  kv_Vars::AutoBattleMode = 2;
  player().ActivateBattleController(true);
}

Net_Player& ActorStage::player() const { return dynamic_cast<Net_Player&>(*m_scene->Player()); }

// --- The test as the server ---

void ActorStage::tell(kv_MessageView notice) {
  kv_NetworkUtil::VirtualServerSocket().SendS2C(notice);
  kv_NetworkUtil::Flush();
  // The message's hook may have raised a number already, so it is noted now and not a frame later.
  noteNumbers();
}

// Uids count up from FIRST_MONSTER: 0x12000001, then 0x12000002. The maximum stays FULL_HP, so an
// hp of 300 gives a monster with 300 of 1000.
Net_Monster& ActorStage::addMonster(std::string_view key, kv_Point offset, int hp) {
  const std::uint32_t uid = m_nextMonster++;
  tell(CPacket_MONSTER_NOTIFY{{.m_ActorBasicInfo = {.m_cid = MonsterCID::names().value(key),
                                                    .m_uid = uid,
                                                    .m_nMaxHp = FULL_HP,
                                                    .m_nHp = hp,
                                                    .m_vPos = at(offset)},
                               .m_sAlliance = AllianceType::Red,
                               .m_sLevel = 1,
                               .m_sGrade = MonsterSpawnGradeType::Normal}});
  // tell() has handled the notice by now, so the monster can be looked up at once. The cast gives
  // null both for a missing actor and for one of another kind.
  auto* monster = dynamic_cast<Net_Monster*>(actor(uid));
  if (!monster) fail("there is no monster " + std::string(key));
  // runUntil() tests before it lets time pass. Without this frame its first test would come before
  // the monster's first update.
  frame();
  if (!runUntil([&] { return kv_ResourceFactory::IsEmpty() && monster->IsModelReady() && monster->isIdle(); }))
    fail("the monster never stands ready");
  return *monster;
}

// Builds the notice and sends nothing; it takes effect when it is passed to tell().
CPacket_ATTACK_BEGIN_NOTIFY ActorStage::attack(const kv_CoreEntity& attacker, const kv_CoreEntity& target,
                                               int actionKey) {
  return {.m_UserUID = attacker.ID(),
          .m_TargetUID = target.ID(),
          .m_bIsHit = true,
          .m_nActionKey = actionKey,
          .m_vUserCurPos = {attacker.OrgPos().x, attacker.OrgPos().y}};
}

// Counts down from HP_SERVER, not from the HP that hpOf() reads. With HP_SERVER at 200, an amount
// of 300 leaves 0, while m_nParam3 still says 300.
CPacket_UPDATE_STATUS ActorStage::damage(const kv_CoreEntity& target, std::uint32_t causerId, int actionKey, int amount,
                                         int reason) {
  return {.m_UserUID = target.ID(),
          .m_ReasonerUID = causerId,
          .m_usType = UpdateStatusType::HP,
          .m_usReason = std::uint32_t(reason),
          .m_nParam1 = std::max(target.Stats().GetInt(kv_EStatsBasic::HP_SERVER) - amount, 0),
          .m_nParam2 = target.Stats().GetInt(kv_EStatsBasic::MAXHP),
          .m_nParam3 = amount,
          .m_nParam4 = actionKey};
}

// --- Time ---

void ActorStage::frame() {
  if (!rig().step(frameMs)) fail("real work never ends");
  noteNumbers();
}

// Time passes in whole frames, so it is rounded up: with a frameMs of 16, 50 ms take four frames,
// or 64 ms.
void ActorStage::run(int ms) {
  for (; ms > 0; ms -= frameMs) frame();
}

// The condition is tested before each frame and once more at the end, so one that comes true in
// the last frame still counts. It should have no side effects, as it is called again after it has
// held.
bool ActorStage::runUntil(const std::function<bool()>& isSo, int limitMs) {
  for (; limitMs > 0 && !isSo(); limitMs -= frameMs) frame();
  return isSo();
}

std::string ActorStage::lossesOf(const kv_IEntity& target, int ms, const std::function<void(int)>& at) {
  // The hit points as if no number had risen yet. With 970 left and 30 shown this is 1000; after a
  // blow of 33 the gauge has 937, and 1000 - 937 equals the new sum of 63.
  const int before = hpOf(target) + sumOfNumbers(target.ID());
  std::string losses;
  // Both ends are included: 100 ms in frames of 20 give six rounds, from 0 to 100. Numbers from
  // before the call are in shown already and are not listed.
  for (int now = 0, shown = sumOfNumbers(target.ID()); now <= ms; now += frameMs, frame()) {
    // Called ahead of the measurement, so a number raised through tell() in here is listed under
    // this very time.
    at(now);
    const int sum = sumOfNumbers(target.ID());
    EXPECT_NEAR(before - hpOf(target), sum, 1) << "the gauge, at " << now;
    // Numbers that rise within one round are listed as one sum.
    if (sum != shown) losses += fmt::format("{}{}:{}", losses.empty() ? "" : " ", now, sum - shown);
    shown = sum;
  }
  return losses;
}

// Numbers stay up for several frames, so those seen at the last look must not be added again.
// m_rising holds what that look found.
void ActorStage::noteNumbers() {
  std::vector<DamageEntity::Shown> before = std::exchange(m_rising, {});
  if (!kv_EntityFactory::Running()) return;
  kv_EntityFactory::Running()->ForEach_All([&](kv_IEntity& entity) {
    const auto* number = dynamic_cast<const DamageEntity*>(&entity);
    if (!number) return true;
    m_rising.push_back(number->shown());
    // Each match uses up one entry. If one 33 was up before and two are up now, the first is known
    // and the second is added.
    if (const auto known = std::ranges::find(before, number->shown()); known != before.end()) before.erase(known);
    else numbers.push_back(number->shown());
    return true;
  });
}

// Sums what has risen since the stage was built, including numbers that have left the screen.
int ActorStage::sumOfNumbers(std::uint32_t targetId) const {
  int sum = 0;
  for (const DamageEntity::Shown& number : numbers) sum += number.targetId == targetId ? number.value : 0;
  return sum;
}

// --- Beside the virtual server ---

bool ActorStage::isQuiet() const {
  // A message the client has yet to read can still set something moving.
  bool isQuiet = kv_NetworkUtil::VirtualServerSocket().AvailableS2C() == 0;
  forEachOnClient([&](const Net_CoreEntity& actor) {
    // A dead actor stays in DIE and does not become idle, so that state counts as rest too.
    const bool rests = actor.isIdle() || actor.FSM()->IsIn(kv_FsmType::DIE);
    isQuiet &= rests && !actor.FSM()->Pending() && !actor.isLeaving();
  });
  forEachOnServer([&](const vs_ActorEntity& actor) { isQuiet &= !actor.movement().IsMoving() && !actor.IsInCombat(); });
  return isQuiet;
}

std::string ActorStage::differences(double toleratedDrift) const {
  std::string lines;
  const auto note = [&](const kv_IEntity& who, std::string_view what) {
    lines += fmt::format("{:x} (row {}): {}\n", who.ID(), who.CID(), what);
  };
  forEachOnServer([&](const vs_ActorEntity& real) {
    // Actors are paired by uid. Without a partner there is nothing further to compare, so the
    // visit ends with that one line.
    const Net_CoreEntity* seen = actor(real.ID());
    if (!seen) return note(real, "the client lacks it");
    if (seen->IsAlive() != real.IsAlive()) note(real, real.IsAlive() ? "seems dead" : "seems alive");
    if (hpOf(*seen) != hpOf(real)) note(real, fmt::format("shows {} hit points of {}", hpOf(*seen), hpOf(real)));
    if (const auto blow = seen->pendingHits().lastBlow())
      note(real, fmt::format("waits for the action {:x} of {:x}", blow->actionKey, blow->causerId));
    const double drift = (seen->OrgPos() - real.CurPos()).length();
    // The place of the dead is not compared.
    if (real.IsAlive() && drift > toleratedDrift) note(real, fmt::format("stands {:.0f} off", drift));
  });
  // The first pass starts from the server's actors, so those that exist on the client alone need
  // this second one.
  forEachOnClient([&](const Net_CoreEntity& seen) {
    if (!vs_VirtualServer::INST().EntityFactory()->Get(seen.ID())) note(seen, "the server lacks it");
  });
  return lines;
}
