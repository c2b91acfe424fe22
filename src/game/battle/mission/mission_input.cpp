/*
 * Turns key and mouse events of a mission scene into orders for the player, and keeps the target
 * cursor in line with what is selected. A mouse event goes to the base step first, then a switch
 * on the drag state settles what was picked. A pick leads through ProcessPickingEntity() to a
 * reserved attack, and what is not used up there ends in ProcessEntityMove(). m_LastPick carries
 * the pick from one event to the next, so that a drag is judged by what the press found. While
 * m_effIdReaderAtk is not 0, the party attack effect stands in for the cursor.
 */
#include "data/constants/const_vars.h"
#include "data/tables/world/mission_tables.h"
#include "effect/effect_mgr.h"
#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/net_player.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/battle/step_mission_play.h"
#include "game/chat/chat_manager.h"
#include "game/story/information_manager.h"
#include "rules/relations.h"
#include "ui/screens/back_key.h"
#include "world/entities/entity_factory.h"

// What a mission makes of keys, taps and drags, and the cursor on the player's target.

namespace {

using Result = kv_ReturnCodeType;
using Mouse = ESceneMouseState;

constexpr int PARTY_ATTACK_EFFECT = 6259;

}  // namespace

int Step_MissionPlay::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  const int result = Step_CoreOnline::OnKeyboardEventProc(keyboard, device);
  if (!keyboard.IsKeyUpOnce(kv_BackKey::KEY) || kv_InformationManager::isTalking()) return result;
  // The chat gets the back key first. The brief opens only if leaveWindow() had nothing to leave,
  // so one press does one of the two.
  if (!Chatting_Mgr::INST().leaveWindow()) MissionBrief_UI::ActiveMissionBrief(true);
  return result;
}

int Step_MissionPlay::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  Step_CoreOnline::OnMouseEventProc(mouse, touch, device);
  // The base step has seen the event by now, but focus, pick and movement stay as they were while
  // this state lasts.
  if (m_revival.GetResurrectState()) return Result::S_OK_BREAK;
  OnMouseOverFocus(mouse.IsLeaveOut());

  const int state = mouseWorker().CurState();
  const kv_Ref<kv_ActorEntity> lastPick = m_LastPick.lock();
  // A state that does not touch nextPick keeps the old pick, and a null enemy means that there is
  // nothing to attack.
  kv_Ref<kv_ActorEntity> enemy, nextPick = lastPick;
  switch (state) {
    case Mouse::FIRST_DOWN: {
      // Enemies often stand on whom they have felled, below the mark.
      enemy = nextPick = m_revival.isMarkAt(ConvertMousePos(mouse.CurPos())) ? nullptr : PickingEnemyFirst();
      // Tried only without an enemy, because a hit already sets the player on the way to the
      // fallen.
      kv_ActorEntity* const fallen = enemy ? nullptr : m_revival.tapReviveMark();
      if (enemy || fallen) kv_SecondTap::notePick();
      if (enemy) break;
      // Going on would turn the same tap into a move. As the last pick, the fallen also keeps the
      // hold states below from starting one.
      if (fallen) return m_LastPick = fallen, Result::S_OK_BREAK;
      mouseWorker().SetCanMove(true);
      break;
    }
    // Counts as an attack only if it starts on the actor that was pressed. Pressed on A and
    // dragged from B, enemy becomes null and A stays the last pick.
    case Mouse::DRAG_START:
      enemy = PickingEnemyFirst();
      if (enemy != lastPick) enemy = nullptr;
      break;
    case Mouse::WAIT_FOR_DRAG:
    case Mouse::DRAG_DOING_HOLD:
      if (lastPick) return Result::S_OK_BREAK;
      mouseWorker().SetCanMove(true);
      break;
    case Mouse::DRAG_END:
      OnMouseOverFocus(true);
      enemy = nextPick = PickingEnemyFirst();
      break;
    // Dropping the pick here is what lets ProcessPickingEntity() recognise, at the end of the
    // drag, one that came over open ground.
    case Mouse::DRAG_DOING_MOVE:
      nextPick = nullptr;
      mouseWorker().SetCanMove(true);
      break;
    default:
      break;
  }

  // ProcessPickingEntity() compares with m_LastPick itself, so the new pick may be stored only
  // after it.
  const int result = enemy ? ProcessPickingEntity(*enemy, state) : int(Result::E_FAILED_CONTINUE);
  m_LastPick = nextPick.get();
  if (Result::CONTINUE(result)) return ProcessEntityMove(ConvertMousePos(mouse.CurPos()));
  if (m_player) m_player->Reserve_Clear();
  return result;
}

int Step_MissionPlay::ProcessPickingEntity(kv_FsmEntity& target, int mouseState) {
  auto* const actor = dynamic_cast<kv_ActorEntity*>(&target);
  if (!m_player || m_player->IsGone() || !actor || !actor->IsAlive() ||
      !qd_IEntityHelper::CanTargeting(*m_player, *actor, AllyRelationType::Hostile))
    return Step_CoreOnline::ProcessPickingEntity(target, mouseState);

  const kv_Ref<kv_ActorEntity> lastPick = m_LastPick.lock();
  const bool isSingle = DoingMissionInfo() && DoingMissionInfo()->m_eMultiPlay == MissionPlayType::Single;
  // In a single mission the whole party attacks when a drag starts on the pressed enemy, or ends
  // on an enemy after the pick was dropped on the way. A plain tap arrives as FIRST_DOWN and gives
  // false, so the player attacks alone.
  const bool isPartyOrder = isSingle && ((mouseState == Mouse::DRAG_START && lastPick.get() == actor) ||
                                         (mouseState == Mouse::DRAG_END && !lastPick));
  if (actor->EType() == EntityType::MONSTER && kv_EffectMgr::INST) markAttacked(*actor, isPartyOrder);
  // Refused or not, the answer is a BREAK, so that a tap on an enemy never becomes a walk towards
  // it.
  return m_player->Reserve_Attack(actor->ID(), isPartyOrder, true) == kv_S_OK ? Result::S_OK_BREAK
                                                                              : Result::E_FAILED_BREAK;
}

void Step_MissionPlay::markAttacked(kv_ActorEntity& monster, bool byParty) {
  const auto play = [&](int key, int depth, kv_Call<> ended = nullptr) {
    return kv_EffectMgr::INST->PlayFromKey(&monster, key, depth, {.attachParts = true, .leaving = std::move(ended)});
  };
  if (byParty) {
    m_pTargetIndicator->Hide();
    // The callback keeps the monster's ID and not a reference, since the monster may be gone when
    // the effect ends. The cursor returns only if it is still running.
    const int id = play(PARTY_ATTACK_EFFECT, DepthType::front, {this, [this, target = monster.ID()] {
                                                                  m_effIdReaderAtk = 0;
                                                                  if (kv_EntityFactory::GetInRunning(target))
                                                                    m_pTargetIndicator->ShowOnTarget(target);
                                                                }});
    // A refused effect has to count as 0, or onSelectionChanged() would go on holding the cursor
    // back for it.
    m_effIdReaderAtk = id == kv_EffectMgr::REFUSED ? 0 : id;
  }
  play(kv_ConstVars::MONSTER_EFFECT_FLICK01, DepthType::back);
  play(kv_ConstVars::MONSTER_EFFECT_FLICK02, DepthType::front);
}

// --- The cursor ---

void Step_MissionPlay::onSelectionChanged(std::uint32_t targetId, bool changed) {
  if (!changed || !m_pTargetIndicator) return;
  // Hiding never waits, but showing does: during the party attack effect the cursor is left to
  // that effect's callback.
  if (targetId == 0) m_pTargetIndicator->Hide();
  else if (m_effIdReaderAtk == 0) m_pTargetIndicator->ShowOnTarget(m_player->GetLockOnTarget());
}

void Step_MissionPlay::followTargetOf(Net_Player& partner) {
  partner.addEventListener<&Step_MissionPlay::onPartnerSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                         this);
}

// Needs m_player, and the old partner still linked to it, as the listener is found through that
// link.
void Step_MissionPlay::forgetPartnerSelection() {
  if (Net_User* const partner = m_player->GetPartnerAsNetUser())
    partner->removeEventListener<&Step_MissionPlay::onPartnerSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                               this);
}

void Step_MissionPlay::onPartnerSelectionChanged(std::uint32_t targetId, bool changed) {
  if (!changed || !m_pTargetIndicator) return;
  const Net_User* const partner = m_player ? m_player->GetPartnerAsNetUser() : nullptr;
  if (targetId == 0 || !partner) m_pTargetIndicator->Hide();
  else m_pTargetIndicator->ShowOnTarget(partner->GetLockOnTarget());
}
