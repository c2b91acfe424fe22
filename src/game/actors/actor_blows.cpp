// An actor's attacks and its death, which both show when the blow lands.

#include "engine/core_engine.h"
#include "game/actors/blow_shares.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/skills/vskill_helper.h"
#include "game/actors/states/attack_state.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/status_reason.h"
#include "world/action_events/action_key_gen.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actors/act_helper.h"

// --- Who ends an action ---

bool Actor_CoreEntity::playsAction(int actionKey) const {
  // Keys are compared by their main part alone, so two that differ elsewhere belong to the same
  // action. A main part of 0 matches nothing, or actors without an action would seem to play it.
  if (!FSM() || !FSM()->Current() || kv_ActionKey::PICK_MAIN(actionKey) == 0) return false;
  const auto isIt = [=](int key) { return kv_ActionKey::PICK_MAIN(key) == kv_ActionKey::PICK_MAIN(actionKey); };
  if (isIt(FSM()->Current()->GetActionKey())) return true;
  // A state that was requested but not yet entered counts as well: its action is still to be
  // played, and must not be ended before it begins.
  const auto* waiting = dynamic_cast<const State_Action*>(FSM()->Pending());
  return waiting && isIt(waiting->requestedKey());
}

void Actor_CoreEntity::endUnlessPlayed(std::uint32_t causerId, int actionKey) {
  // The reference holds the causer during the call. It is empty when the causer is no longer in
  // the running scene; the casts then give null and the action is ended here.
  const kv_Ref<kv_ActorEntity> causer = kv_ActorEntity::GetInRunning(causerId);
  const auto* fighter = dynamic_cast<const Actor_CoreEntity*>(causer.get());
  if (!fighter || !fighter->playsAction(actionKey)) kv_BattleEventHelper::EndAction(causer.get(), actionKey);
}

// --- Attacking ---

void Actor_CoreEntity::OnAttack(std::uint32_t targetId, const CPacket_ATTACK_BEGIN_NOTIFY& notice) {
  // Keeps the actor alive to the end, should one of the calls below drop the last other reference.
  const kv_Ref held(this);
  showAttackOn(targetId, notice);
  // An actor that hits itself is left out, since its blow is already shown by the line above.
  if (notice.m_bIsHit && targetId != ID()) showAttackOn(ID(), notice);  // what is reflected or drained

  auto* attack = State_Actor::of<State_Attack>(*this);
  // Without an attack state nobody would play the action, so it is ended at once. Otherwise the
  // notice goes to the state only if it accepts the request.
  if (!attack) kv_BattleEventHelper::EndAction(this, notice.m_nActionKey);
  else if (attack->request(*this, notice.m_nActionKey)) attack->InitData(notice);
}

// The amount comes with the receiver's own notice, which may be later than the first blow.
void Actor_CoreEntity::showAttackOn(std::uint32_t receiverId, const CPacket_ATTACK_BEGIN_NOTIFY& notice) {
  const int key = notice.m_nActionKey;
  // Mutable, because shares and show change from blow to blow. Each receiver has its own copy, so
  // the shares of the target and of the attacker do not mix.
  auto land = [this, receiverId, key, shares = BlowShares(),
               show = DamageShow{.isHit = notice.m_bIsHit, .isCritical = notice.m_bIsCritical, .isNormalAttack = true}](
                  const kv_ActionEvent& event) mutable {
    // A miss has no amount to wait for and is shown at once. For a hit, no share is drawn until
    // the amount is on the board, so an early blow takes nothing from the later ones.
    if (show.isHit) {
      const kv_ActionBlackboard* board = kv_BattleEventHelper::GetBlackboard(this, ID(), key, receiverId);
      if (!board || !board->HasData(kv_EActionData::DMG_ATTACK)) return kv_ActionEventReturn::STAYED;
      show.amount = shares.next(board->ReadData(kv_EActionData::DMG_ATTACK), event.fProgressrate);
    }
    // Looked up by id at each blow, as the receiver may have left since. Then nothing is shown,
    // but the event still counts as progressed.
    if (Net_CoreEntity* receiver = Net_CoreEntity::GetInRunning(receiverId))
      qd_VSkillHelper::ActivateDamageEffect(receiver, dynamic_cast<Net_CoreEntity*>(this), show);
    return kv_ActionEventReturn::PROGRESSED;
  };
  kv_BattleEventHelper::AddEvent(this, ID(), key, receiverId, kv_ActionPriority::DISPLAY, !notice.m_bIsHit,
                                 {this, std::move(land)});
}

void Actor_CoreEntity::OnCancelAttack() { tellStates(StateMessage::ATTACK_CANCELLED); }

// --- Dying ---

void Actor_CoreEntity::OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) {
  // A death of its own making has no foreign blow to wait for.
  if (byOwnSkill || attackerId == ID()) return ProcessDie(byOwnSkill);
  m_isDeathPending = true;
  const auto fall = [this] {
    // The flag is taken and cleared in one step, so a death that ProcessDie has meanwhile carried
    // out is not repeated. The lookup refuses an actor that has left or whose id now belongs to
    // another.
    if (std::exchange(m_isDeathPending, false) && GetInRunning(ID()) == this) ProcessDie(false);
    return kv_ActionEventReturn::PROGRESSED;
  };
  kv_BattleEventHelper::AddEvent(nullptr, attackerId, actionKey, ID(), kv_ActionPriority::RESULT, true, {this, fall});
  // Comes after AddEvent, so that the death is already waiting when an action that the attacker
  // does not play is ended.
  endUnlessPlayed(attackerId, actionKey);
}

void Actor_CoreEntity::ProcessDie(bool byOwnSkill) {
  const kv_Ref held(this);
  // Disarms a fall that is still queued from OnDie.
  m_isDeathPending = false;
  // Sent before the checks, so the display of health is updated even for an actor that is already
  // dying.
  dispatchEventWith(kv_EventType_NetEntity::UPDATE_DAMAGE_HP, StatusReason::DEATH);
  if (VitalTag() > kv_VitalType::DEAD) return;  // it is leaving, or gone
  SetDeadTag();
  // An actor already on its way to DIE gets its tag, but its effects, events and last words are
  // not gone through again.
  if (State_Actor::nextStateType(*this) == kv_FsmType::DIE) return;

  m_SkillManager->RemoveStateEffectAll();
  // After its own skill the actor is dead by tag and events, but its state is not changed here.
  if (!byOwnSkill && FSM()) FSM()->TryChangeState(kv_FsmType::DIE);
  if (kv_UserDB::exists())
    kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DIE_ACTOR, ID(), CID());
  dispatchEventWith(kv_EventType_NetEntity::DIE_ENTITY, ID());
  PlayCharacterAct_OnDie(CharActCid());
}

void Actor_CoreEntity::PlayCharacterAct_OnDie(int actCid) {
  kv_IRunningScene* scene = kv_RunningScene();
  if (!scene) return;
  // Only the speech bubbles among the entries are played, and all of them; other kinds are passed
  // over.
  for (const auto& said : qd_ActHelper::GetActAllTypeResList(actCid, qd_ActHelper::StrToCidSituation("Fatal_voice")))
    if (const auto* bubble = std::get_if<const kv_ActBubbleResInfoType*>(&said))
      qd_SpeechBubbleHelper::PlayTextTID_SpeechBubbleUI(*scene, this, (*bubble)->m_nTextID, (*bubble)->m_eUIType);
}
