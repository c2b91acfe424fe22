#include "vserver/skills/summons.h"

#include "base/events/event_schedule.h"
#include "data/data_factory.h"
#include "rules/battle_refusal.h"
#include "rules/skills/skill_gathering.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/actors/monster.h"
#include "vserver/actors/totem.h"
#include "vserver/actors/tuning.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/map_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/virtual_server.h"
#include "world/entities/server_uid.h"

namespace {

vs_EntityFactory& registry() { return *vs_VirtualServer::INST().EntityFactory(); }

// The direction must have length 1 for SUMMON_DISTANCE to be the real distance. Where no free
// place is found that way, the result is the actor's own position, so callers always get somewhere
// to stand.
kv_Vector3D freePlaceBeside(const vs_ActorEntity& actor, const kv_Vector3D& direction) {
  const kv_Vector3D place =
      qdvs_Helper::Get_WalkablePositionBetween(actor.CurPos(), actor.CurPos() + direction * vs_Tuning::SUMMON_DISTANCE);
  return qdvs_Helper::IsCan_MovePosition(place.x, place.y) ? place : actor.CurPos();
}

void leaveAfter(double seconds, vs_ActorEntity& actor) {
  // The event keeps the id and looks the actor up again when it fires, because the actor may have
  // been destroyed in the meantime. Without a scheduler the delay is dropped and the actor goes to
  // destroyLater at once.
  const std::uint32_t uid = actor.ID();
  if (!kv_EventScheduleMgr::INST) return registry().destroyLater(uid);
  const auto leave = [uid] {
    if (vs_FindActor(uid)) registry().destroy(uid);
  };
  kv_EventScheduleMgr::INST->RegistDuration(seconds, {&actor, leave});
}

int levelOf(const vs_ActorEntity& actor) { return actor.Stats().GetInt(kv_EStatsBasic::LEVEL); }

// The class itself is the mark by which isCalledFriend knows a friend from other users. Its order
// handlers refuse everything, so whatever it does has to be started through its state machine.
class CalledFriend final : public vs_User {
 public:
  CalledFriend(vs_Party party, vs_User& caller) : vs_User(std::move(party)), m_caller(&caller) {}

  vs_User* leader() const override { return m_caller.lock().get(); }  // who gets what it makes drop
  bool isTargetable() const override { return false; }

  int OnMove(const kv_Vector3D&) override { return vs_Result::CANNOT_MOVE; }
  int OnAttack(std::uint32_t, bool) override { return vs_Result::CANNOT_MOVE; }
  int OnActiveSkill(std::uint32_t, int, vs_SkillOrder) override { return kv_BattleRefusal::SKILL_NOT_READY; }

 private:
  // Weak, so that a friend waiting to leave does not keep its caller alive.
  const kv_Weak<vs_User> m_caller;
};

// Gives the friend a fresh uid and raises both levels to at least 1, so a level of 0 or less is
// entered as 1.
vs_Party partyOfFriend(int pcCid, int classCid, int classLevel, int baseLevel) {
  vs_Party party;
  CUserData& user = party.login.m_UserBasicInfo;
  user.m_ActorBasicInfo.m_uid = vs_UIDUtil::NextEmptyUID();
  user.m_ActorBasicInfo.m_cid = pcCid;
  user.m_nClass = classCid;
  user.m_sClassLevel = std::max(classLevel, 1);
  user.m_sLevel = std::max(baseLevel, 1);
  return party;
}

// A skill for friends goes to the caller itself.
const vs_ActorEntity* targetFor(const kv_SkillInfoType& skill, const vs_User& caller) {
  if (skill.m_eAffect_Filter == SkillAffectFilterType::Friend) return &caller;
  const auto isEnemy = [&](const vs_ActorEntity& actor) {
    return actor.IsAlive() && actor.isTargetable() &&
           qd_SkillGatherHelper::admits(SkillAffectFilterType::Enemy, caller, actor);
  };
  // The caller's own choice wins only if it is alive, targetable and an enemy; otherwise it is
  // passed over and the search below decides.
  if (const vs_ActorEntity* const chosen = caller.GetLockOnTargetObject(); chosen && isEnemy(*chosen)) return chosen;
  const auto distanceTo = [&](const vs_ActorEntity& actor) {
    return qd_Vector3DHelper::DistSQ2D(caller.CurPos(), actor.CurPos());
  };
  const vs_ActorEntity* nearest = nullptr;
  registry().forEachActor([&](const vs_ActorEntity& actor) {
    // The comparison is strict, so of two enemies equally far away the one visited first stays.
    // With no enemy at all the result is null, which BeginFriendSkill turns into INVALID_TARGET.
    if (isEnemy(actor) && (!nearest || distanceTo(actor) < distanceTo(*nearest))) nearest = &actor;
  });
  return nearest;
}

}  // namespace

namespace qdvs_SkillHelper {

void summonMonster(const vs_ActorEntity& caster, const vs_ActorEntity& target, int monsterCid) {
  // Room for one more is checked before anything is created. The caller is not told when the
  // monster stays away.
  if (qdvs_Helper::IsLimitMonsterPopulation(1)) return;
  const kv_Vector3D place = freePlaceBeside(target, qd_Vector3DHelper::RandomDir2D());
  const auto monster = qdvs_EntityHelper::CreateMonster(
      caster.ID(), monsterCid, levelOf(caster), caster.Alliance(), 0, MonsterSpawnGradeType::None, kv_ToInt(place.x),
      kv_ToInt(place.y), vs_VirtualServer::INST().MissionStage()->SelectedDifficulty(), 0, 0);
  if (monster) registry().Register(monster, true);
}

void summonTotem(const vs_ActorEntity& caster, const vs_ActorEntity& target, int totemCid) {
  if (caster.EType() == EntityType::TOTEM) return;  // one whose skill sets up its like would never come to an end
  const kv_Vector3D place = freePlaceBeside(target, qd_Vector3DHelper::RandomDir2D());
  // A totem set up on the caster itself aims at what the caster has locked on, and at the caster
  // if that is nothing. Set up on anyone else, it aims at that one.
  const vs_ActorEntity* aim = &target == &caster ? caster.GetLockOnTargetObject() : &target;
  if (!aim) aim = &caster;
  const auto totem = kv_Make<vs_Totem>(vs_UIDUtil::NextEmptyUID(), totemCid, caster.ID(), aim->ID(), levelOf(caster),
                                       place, aim->CurPos());
  if (!totem->Create()) return totem->dispose();
  // The totem is registered before its skill starts, and its time runs from here whatever comes of
  // the launch.
  registry().Register(totem, true);
  totem->LaunchSkill();
  leaveAfter(vs_Tuning::TOTEM_SECONDS, *totem);
}

int BeginFriendSkill(vs_User& caller, int skillCid, int pcCid, int classCid, int classLevel, int baseLevel,
                     std::uint32_t& uid) {
  // Zero is refused by itself, since it would otherwise match a party whose friendSkill is 0. This
  // and the checks below come before anything is created, so a refusal does not use up the one
  // call.
  if (skillCid == 0 || skillCid != caller.party().friendSkill || caller.SkillManager().hasCalledFriend())
    return kv_BattleRefusal::SKILL_NOT_READY;
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  if (!skill) return kv_BattleRefusal::UNKNOWN_SKILL;
  if (!vs_FindActor(caller.ID())) return kv_BattleRefusal::NO_CASTER;
  if (!caller.IsAlive()) return kv_BattleRefusal::CASTER_DEAD;
  // A skill that needs no lock-on is aimed at the caller, so only a lock-on skill can fail for
  // want of a target.
  const vs_ActorEntity* const target =
      qd_SkillHelper::IsLockOnTargetSkill(*skill) ? targetFor(*skill, caller) : &caller;
  if (!target) return kv_BattleRefusal::INVALID_TARGET;

  const auto called = kv_Make<CalledFriend>(partyOfFriend(pcCid, classCid, classLevel, baseLevel), caller);
  if (!called->Create()) {
    called->dispose();
    return kv_BattleRefusal::NO_CASTER;
  }
  const bool isTargetOnLeft = target->CurPos().x < caller.CurPos().x;
  // Invincibility and side are set before registration, so the friend is never on the map without
  // them.
  called->IncrementInvicible();
  called->setAlliance(caller.Alliance());
  // The friend stands on the far side of the caller from the target: with the target at x 300 and
  // the caller at x 500, the direction is +1 and it appears beyond 500. A target at the same x, as
  // when it is the caller, gives -1.
  called->ResetPosFromVector3D(freePlaceBeside(caller, {isTargetOnLeft ? 1.0 : -1.0}));
  registry().Register(called, false);
  // Noted only once the friend exists, so a failed Create leaves the call available.
  caller.SkillManager().noteFriendCalled();

  const auto use = vs_SkillStateSetInfo::fromPool();
  use->Initialize(called->GenMainKey(), target->ID(), skillCid, called->CurPos(), called->CurPos(), target->CurPos(),
                  false, true);
  // OnActiveSkill of a called friend refuses every order, so the skill state is entered directly.
  called->FSM()->TryChangeForce(StateType::SKILL, use);
  uid = called->ID();
  return 0;
}

bool isCalledFriend(const vs_ActorEntity& actor) {
  // Friends share their entity type with ordinary users, so the cast has to decide; the type check
  // spares other kinds that cast.
  return actor.EType() == EntityType::USER && dynamic_cast<const CalledFriend*>(&actor);
}

// Takes any actor and does not ask whether it is a called friend; that is for the one who calls
// it.
void dismissFriend(vs_ActorEntity& actor) { leaveAfter(vs_Tuning::FRIEND_FAREWELL_SECONDS, actor); }

}  // namespace qdvs_SkillHelper
