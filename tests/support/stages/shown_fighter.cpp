/*
 * Keeps two figures for a fighter's hit points: the one announced, and the one shown while blows
 * land. takeDamage lowers the first at once and queues a change under the action's key; battle
 * events then advance that change through showShare and play the hit through flinch. shownHp adds
 * the queued changes to the settled total, and RenderGUI draws a monster's bar from it. Actions
 * start in act, which sets the target before it asks the state machine for ATTACK.
 */
#include "support/stages/shown_fighter.h"

#include <algorithm>

#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "render/render_stacks.h"
#include "support/stages/shown_action.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actions/action_setup.h"
#include "world/effect_helper.h"
#include "world/entities/uid_range.h"
#include "world/states/map_fsm_mgr.h"

namespace {

class Machine final : public fsm_CoreFsmMgr {
 public:
  explicit Machine(ShownFighter& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override {
    return _RegisterState(kv_Make<State_MoveDijk>()) && _RegisterState(kv_Make<State_ShownAction>());
  }
};

}  // namespace

ShownFighter::ShownFighter(int entityType)
    : kv_ActorEntity(kv_UID_RANGE::NewNextEmptyUID(entityType), 0, entityType, AllianceType::None, "") {
  SetDefType(DefenceType::Leather);  // without a material a hit is silent
}

kv_Ref<fsm_CoreFsmMgr> ShownFighter::CreateFsmManager() { return fsm_MakeMachine<Machine>(*this); }

void ShownFighter::RegistCaching() {
  qd_ResourceHelper::RegistCaching_Signals(*this, Model());
  kv_EffectMgr::INST->RegistFromKey(kv_VcommonEffectTable::HIT_EFFECT);
}

void ShownFighter::act(std::uint32_t animationType, std::uint32_t targetId, int actionKey) {
  SetLockOnTarget(targetId);
  FSM()->TryChangeState(kv_FsmType::ATTACK, kv_Make<State_ShownAction::Order>(animationType, actionKey));
}

// --- Hit points ---

void ShownFighter::takeDamage(std::uint32_t attackerId, int actionKey, int amount) {
  // The announced figure stops at 0: from 120, a blow of 50 queues 120 to 70, and a further 100
  // queues 70 to 0.
  const int before = std::exchange(m_announcedHp, std::max(m_announcedHp - amount, 0));
  m_pending.emplace_back(before, m_announcedHp, actionKey, 0, 0);
  kv_BattleEventHelper::AddEvent(nullptr, attackerId, actionKey, ID(), kv_ActionPriority::RESULT, false,
                                 {this, [=, this](const kv_ActionEvent& event) {
                                    showShare(actionKey, event.fProgressrate);
                                    flinch(attackerId);
                                  }});
}

void ShownFighter::showShare(int actionKey, double progress) {
  const auto change = std::ranges::find(m_pending, actionKey, &kv_UpdateHPData::actionKey);
  if (change == m_pending.end()) return;
  change->Update(progress);
  if (!change->isComplete()) return;
  // A complete change moves into the settled total before it is erased, so shownHp gives the same
  // sum before and after.
  m_settledHp += change->calcultedHP();
  m_pending.erase(change);
}

double ShownFighter::shownHp() const {
  double hp = m_settledHp;
  for (const kv_UpdateHPData& change : m_pending) hp += change.calcultedHP();
  return hp;
}

void ShownFighter::refill() {
  // Events still to come for these changes find no entry in showShare and leave the hit points
  // alone.
  m_pending.clear();
  m_settledHp = m_announcedHp = FULL_HP;
}

// --- What is seen of them ---

void ShownFighter::flinch(std::uint32_t attackerId) {
  const kv_Matrix3D middle = kv_Matrix3D::translation(0, PickAABB()->y / 2);
  kv_EffectMgr::INST->PlayFromKey(this, kv_VcommonEffectTable::HIT_EFFECT, DepthType::front, {.matrix = &middle});
  qd_EffectHelper::PlayDamageEffectOne(this, attackerId, true, false, false);
  PlayHitSoundByMaterial(true, false);
}

void ShownFighter::RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (EType() != EntityType::MONSTER || !IsModelReady()) return;
  constexpr int WIDTH = 60, HEIGHT = 6, EDGE = 2;
  const kv_PushedOrigin origin(ScreenPosition().x - WIDTH / 2.0, ScreenPosition().y + PickAABB()->y - 16);
  renderer.FillRect(-EDGE, -EDGE, WIDTH + 2 * EDGE, HEIGHT + 2 * EDGE, 0xFF4B3A4E, true);
  // The fill is in proportion to the shown points: 90 of 120 gives 45 of the 60 pixels.
  renderer.FillRect(0, 0, kv_ToInt(WIDTH * shownHp() / FULL_HP), HEIGHT, 0xFFF2607A, true);
}
