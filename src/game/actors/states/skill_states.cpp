/*
 * Runs a skill use from the order to its end. begin stores a SkillUse as the requested one,
 * takeUse makes it the current one on Enter, and Casting hands a copy on to Launch when its time
 * is up. Both can finish through playOut, which ends the action at once and lets a last animation
 * run. The action key travels with the use, so that casting and launch count as one action.
 */
#include "game/actors/states/skill_states.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/skills/skill_manager.h"
#include "rules/skills/skill_kinds.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actions/state_ani_set_info.h"
#include "world/entities/entity_helper.h"
#include "world/states/fsm_message.h"

namespace {

constexpr std::uint32_t IDLE = kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0);

// A skill without a presentation row gets an empty one, so callers need no null check. It is never
// freed and stays valid up to the end of the program.
const kv_VskillInfoType& looksOf(int skillCid) {
  static const kv_VskillInfoType& none = *new kv_VskillInfoType;
  const auto* const row = kv_DataFactory::VskillInfo().Get(skillCid);
  return row ? *row : none;
}

kv_Vector3D placeOf(kv_Point point) { return {point.x, point.y}; }

}  // namespace

// --- Both ---

void State_Skill::beginIn(State_Skill* state, Actor_CoreEntity& actor, const SkillUse& use) {
  // An actor without the state cannot show the skill, so its action ends here. Otherwise the use
  // is kept apart from m_use, which a skill still running in the same state goes on reading until
  // takeUse.
  if (!state) kv_BattleEventHelper::EndAction(&actor, use.actionKey);
  else if (state->request(actor, use.actionKey)) state->m_requestedUse = use;
}

Actor_CoreEntity* State_Skill::takeUse(fsm_IEntity& entity) {
  takeRequestedKey(actorOf(entity));
  m_use = m_requestedUse;
  m_isPlayingOut = false;
  auto* const actor = dynamic_cast<Actor_CoreEntity*>(&actorOf(entity));
  const auto* const skill = kv_DataFactory::Skill().Get(m_use.skillCid);
  if (!actor || !skill) return nullptr;

  // The server's place comes first, since the turn below is measured from OrgPos. A zero point
  // stands for none given.
  if (m_use.casterPos != kv_Point()) actor->VerifiedActorPosFromServer(m_use.casterPos.x, m_use.casterPos.y);
  standStill(*actor);
  if (m_use.targetId != 0 && skill->m_eAffect_Filter == SkillAffectFilterType::Enemy)
    actor->SetLockOnTarget(m_use.targetId);
  const kv_Vector3D aim = placeOf(m_use.guidePos);
  if (m_use.guidePos != kv_Point() && aim != actor->OrgPos())
    actor->setDIR(qd_EntityHelper::ConvDirDef_FromTo(actor->OrgPos(), aim));
  return actor;
}

bool State_Skill::playOut(Actor_CoreEntity& actor, std::string_view animation) {
  const std::uint32_t type = kv_FsmType::AnimationStringToType(animation);
  if (type == kv_FsmType::UNKNOWN || !has(actor, type)) return false;
  // From here Execute does no more than advance this animation, and OnMessage ignores a cancel.
  m_isPlayingOut = true;
  m_show.end();
  m_animationType = type;
  playOnce(actor);
  kv_BattleEventHelper::EndAction(&actor, releaseKey(actor));
  return true;
}

void State_Skill::Leave(fsm_IEntity& entity) {
  m_show.end();
  State_Action::Leave(entity);
}

bool State_Skill::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  if (message.id != StateMessage::SKILL_CANCELLED) return false;
  auto* const actor = dynamic_cast<Actor_CoreEntity*>(&actorOf(entity));
  // An order that has been accepted but not entered yet comes before the running use: the cancel
  // is checked against its skill and key.
  const bool isWaiting = requestedKey() != 0;
  const SkillUse& use = isWaiting ? m_requestedUse : m_use;
  if (!actor || m_isPlayingOut || !actor->SkillManager().isCancelled(use.skillCid, use.actionKey)) return true;
  if (nextStateType(entity) != m_stateType) return true;  // it is leaving anyhow
  // A waiting use has nothing on show yet and goes straight to IDLE, as does a row without a
  // usable cancel animation.
  if (isWaiting || !playOut(*actor, looksOf(use.skillCid).m_Cancel_Animation))
    actor->FSM()->TryChangeState(kv_FsmType::IDLE);
  return true;
}

// --- Casting ---

bool State_Skill_Casting::Enter(fsm_IEntity& entity, kv_IBase*) {
  Actor_CoreEntity* const actor = takeUse(entity);
  if (!actor) return false;
  m_secondsLeft = m_use.castingSeconds;
  m_animationType = kv_FsmType::UNKNOWN;
  actor->SetCurStateType(TYPE, IDLE);

  m_show.play(*actor, m_use.skillCid, VSkillVeffType::CastingBegin);
  m_show.play(*actor, m_use.skillCid, VSkillVeffType::CastingProcessing);
  m_show.markRange(*actor, m_use);
  SkillShow::playOnScreen(*actor, m_use.skillCid, SkillDisplayEffectTimeType::CastingBegin);
  auto* const driven = dynamic_cast<Net_CoreEntity*>(actor);
  if (driven && looksOf(m_use.skillCid).m_CastingGauge) driven->GetHeadNumObj().ShowCasting(m_secondsLeft);
  return true;
}

// First the animation of the beginning, then in a loop the one of what follows. A model that has neither stands.
void State_Skill_Casting::animate(Actor_CoreEntity& actor, double elapsed) {
  const kv_VskillInfoType& looks = looksOf(m_use.skillCid);
  if (m_animationType == kv_FsmType::UNKNOWN && actor.IsModelReady()) {
    const std::uint32_t first = kv_FsmType::AnimationStringToType(looks.m_Casting_Begin_Animation);
    if (first != kv_FsmType::UNKNOWN && has(actor, first)) {
      m_animationType = first;
      playOnce(actor);
    }
  }
  // m_animationType also records how far the casting is: UNKNOWN, then the beginning, then the
  // loop.
  const std::uint32_t begun = m_animationType;
  const bool isBeginning =
      begun != kv_FsmType::UNKNOWN && begun == kv_FsmType::AnimationStringToType(looks.m_Casting_Begin_Animation);
  if (isBeginning && advance(actor, elapsed, nullptr) == STATE_CONTINUE) return;
  // Entered when the beginning is over or the model has none. The loop is the row's animation,
  // else the model's first casting one, else IDLE.
  if (isBeginning || (begun == kv_FsmType::UNKNOWN && actor.IsModelReady())) {
    const std::uint32_t loop = kv_FsmType::AnimationStringToType(looks.m_Casting_Animation);
    m_animationType = loop != kv_FsmType::UNKNOWN && has(actor, loop) ? loop
                      : has(actor, firstAnimationOf(TYPE))            ? firstAnimationOf(TYPE)
                                                                      : IDLE;
    actor.SetCurStateType(TYPE, m_animationType);
    actor.Reset_Animation(m_animationType, 1, true);
  }
  actor.loopAnimation(elapsed);
}

bool State_Skill_Casting::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  auto& actor = static_cast<Actor_CoreEntity&>(actorOf(entity));
  if (m_isPlayingOut) return advance(actor, elapsed, remainder);
  m_secondsLeft -= elapsed;
  animate(actor, elapsed);
  // What the frame has beyond the casting goes on as the remainder: with 0.02 s left, a frame of
  // 0.05 s leaves 0.03.
  if (remainder) remainder->value = std::max(-m_secondsLeft, 0.0);
  if (m_secondsLeft > 0) return STATE_CONTINUE;

  SkillUse use = m_use;
  // The casting has already put the actor in its place; a cleared point keeps the launch from
  // setting it back there.
  use.casterPos = {};
  use.actionKey = releaseKey(actor);
  begin<State_Skill_Launch>(actor, use);
  return STATE_COMPLETE;
}

void State_Skill_Casting::Leave(fsm_IEntity& entity) {
  if (auto* const driven = dynamic_cast<Net_CoreEntity*>(&actorOf(entity))) driven->GetHeadNumObj().ShowCasting(0);
  State_Skill::Leave(entity);
}

// --- The launch ---

namespace {

double launchSeconds(const Actor_CoreEntity& actor, int stateKey) {
  constexpr int USUAL_MS = 500, LONGEST_MS = 600'000;
  const kv_ModelTimeContainer& times = actor.ModelTimeContainer();
  const kv_ModelTimeData* record = times.GetCurrentTimeData(ModelStateType::SkillLaunch, stateKey);
  if (!record) record = times.GetCurrentTimeData(ModelStateType::SkillLaunch, 0);
  return std::clamp(record ? record->duration : USUAL_MS, 1, LONGEST_MS) / 1000.0;
}

// The place on the way to guidePos where the two bodies touch: 10 units away, with radii of 1 and
// 2, the caster goes 7. It stays where it is when guidePos is zero or not finite, or when the
// bodies already touch.
kv_Vector3D edgeOf(const Actor_CoreEntity& actor, const SkillUse& use) {
  const kv_ActorEntity* const target = kv_ActorEntity::GetInRunning(use.targetId);
  const kv_Vector3D from = actor.OrgPos(), way = placeOf(use.guidePos) - from;
  const double gap = way.length() - actor.CollisionRadius() - (target ? target->CollisionRadius() : 0);
  return way.isFinite() && use.guidePos != kv_Point() && gap > 0 ? from + way.normalized() * gap : from;
}

}  // namespace

bool State_Skill_Launch::Enter(fsm_IEntity& entity, kv_IBase*) {
  Actor_CoreEntity* const actor = takeUse(entity);
  if (!actor) return false;
  const kv_SkillInfoType& skill = *kv_DataFactory::Skill().Get(m_use.skillCid);
  m_seconds = m_secondsToGo = launchSeconds(*actor, skill.m_nStateKey);
  m_isMoving = qd_SkillHelper::IsCasterPhysicalMove(skill);
  m_destination = m_isMoving ? edgeOf(*actor, m_use) : actor->OrgPos();
  m_isAnimated = m_hasMover = false;

  // A launch that follows a casting takes its castingSeconds along, so the opening is not shown
  // twice.
  if (m_use.castingSeconds == 0) {  // what opens the casting is still to be seen
    m_show.play(*actor, m_use.skillCid, VSkillVeffType::CastingBegin);
    SkillShow::playOnScreen(*actor, m_use.skillCid, SkillDisplayEffectTimeType::CastingBegin);
  }
  m_show.play(*actor, m_use.skillCid, VSkillVeffType::Launch);
  SkillShow::playOnScreen(*actor, m_use.skillCid, SkillDisplayEffectTimeType::Launch);
  // Only a loaded model can be known to have no animation; for the others Execute asks again. The
  // effects just started are ended here, as the state is refused.
  if (actor->IsModelReady() && chooseAnimation(*actor) == kv_FsmType::UNKNOWN) return m_show.end(), false;
  actor->SetCurStateType(TYPE, IDLE);
  if (actor->IsModelReady()) animate(*actor);
  return true;
}

std::uint32_t State_Skill_Launch::chooseAnimation(const Actor_CoreEntity& actor) const {
  const int stateKey = kv_DataFactory::Skill().Get(m_use.skillCid)->m_nStateKey;
  for (const std::uint32_t type : {kv_FsmType::AnimationStringToType(looksOf(m_use.skillCid).m_Launch_Animation),
                                   kv_FsmType::MakeAnimationType(TYPE, std::uint32_t(std::max(stateKey, 0))),
                                   firstAnimationOf(TYPE), firstAnimationOf(kv_FsmType::ATTACK)})
    if (type != kv_FsmType::UNKNOWN && has(actor, type)) return type;
  return kv_FsmType::UNKNOWN;
}

void State_Skill_Launch::animate(Actor_CoreEntity& actor) {
  m_isAnimated = true;
  m_animationType = chooseAnimation(actor);
  const kv_StateAniSetInfo info =
      m_isMoving ? kv_MakeAniSetInfo(actor, m_animationType, m_destination) : kv_MakeAniSetInfo(actor, m_animationType);
  playOnce(actor, &info, m_seconds);
  // Without a mover from the animation, Execute shifts the actor itself through moveOn.
  m_hasMover = m_isMoving && actor.hasUnfinishedMover();
}

void State_Skill_Launch::headFor(Actor_CoreEntity& actor, kv_Point finalPos) {
  const kv_Vector3D place = placeOf(finalPos);
  // Leave clears m_isMoving, so a notice that comes after the launch changes nothing.
  if (!m_isMoving || finalPos == kv_Point() || !place.isFinite() || place == m_destination) return;
  m_destination = place;
  if (actor.hasUnfinishedMover()) actor.ResetPhysMover(actor.CurPos(), place, false);
}

// For an animation that does not carry the actor by itself.
void State_Skill_Launch::moveOn(Actor_CoreEntity& actor, double elapsed) {
  // Takes the frame's share of the way that is left, so the speed is even and a new destination
  // from headFor is spread over the rest of the time: with 8 units and 0.4 s to go, 0.1 s moves 2,
  // and the next 0.1 s a third of 6, again 2.
  const double share = m_secondsToGo > elapsed ? elapsed / m_secondsToGo : 1;
  m_secondsToGo -= elapsed;
  actor.ResetPos(actor.OrgPos() + (m_destination - actor.OrgPos()) * share);
}

bool State_Skill_Launch::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  auto& actor = static_cast<Actor_CoreEntity&>(actorOf(entity));
  if (m_isPlayingOut) return advance(actor, elapsed, remainder);
  if (!m_isAnimated) {
    if (remainder) remainder->value = 0;
    if (!actor.IsModelReady()) return lacks(actor, IDLE) ? STATE_COMPLETE : STATE_CONTINUE;
    if (chooseAnimation(actor) == kv_FsmType::UNKNOWN) return STATE_COMPLETE;
    animate(actor);
  }
  if (m_isMoving && !m_hasMover) moveOn(actor, elapsed);
  if (advance(actor, elapsed, remainder) == STATE_CONTINUE) return STATE_CONTINUE;

  // A separate SkillShow, since playOut and Leave end m_show and would take these effects with it.
  SkillShow().play(actor, m_use.skillCid, VSkillVeffType::End);
  SkillShow::playOnScreen(actor, m_use.skillCid, SkillDisplayEffectTimeType::End);
  return playOut(actor, looksOf(m_use.skillCid).m_End_Animation) ? STATE_CONTINUE : STATE_COMPLETE;
}

// What has overtaken it goes on from where the server has put the actor.
void State_Skill_Launch::Leave(fsm_IEntity& entity) {
  if (std::exchange(m_isMoving, false) && actorOf(entity).IsAlive()) actorOf(entity).ResetPos(m_destination);
  State_Skill::Leave(entity);
}
