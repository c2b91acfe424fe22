/*
 * Gives things on a map two looping states, IDLE as the default and ABNORMAL. IDLE can carry a
 * show, the kv_TestAnimationArgs of its request. When that is over, Execute() answers
 * STATE_COMPLETE and the machine, if nothing else waits, enters the default, which is IDLE again
 * but without data, and so the plain loop. Several paths can end a show, and each goes through
 * finish(), which gives its call away only once.
 */
#include "world/states/map_fsm_mgr.h"

#include "base/events/event_helper.h"
#include "model/model.h"
#include "resource/resource_helper.h"
#include "world/entities/fsm_entity.h"

namespace {

// The cast is not checked, so these states belong only in the machine of a kv_FsmEntity.
kv_FsmEntity& figureOf(fsm_IEntity& entity) { return static_cast<kv_FsmEntity&>(entity); }

// A model that still loads may have it.
bool lacks(const kv_FsmEntity& figure, std::uint32_t animationType) {
  if (!qd_ResourceHelper::IsValid(figure.Model())) return true;
  return figure.IsModelReady() && !figure.Model()->Has(animationType, figure.DIR());
}

bool isOver(const kv_AniTimeController* clock) {
  // At 40 of 100 ticks it still plays, at 100 of 100 it is over. A missing clock counts as over,
  // so that a show cannot hang on it.
  return !clock || (!clock->IsRepeat() && clock->AccTick() == clock->TotalTick());
}

// Nothing on a map would tell such a block to go on.
void releaseEndlessBlock(kv_AniTimeController& clock) {
  const kv_AniTimeBlockData* block = clock.GetTimeBlockData(clock.GetAniBlockIndex());
  if (block && (block->m_bPostStop || block->m_nTotalRepeat < 0)) clock.PlayNext(false);
}

class State_MapIdle final : public State_Loop {
 public:
  State_MapIdle() : State_Loop(kv_FsmType::IDLE) {}
  void dispose() override {
    // The machine's dispose() does not call Leave(), so a running show is ended here.
    finishShow();
    State_Loop::dispose();
  }

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override {
    // Null data and data of another class both give null here, which means the plain loop. The
    // reference keeps the show alive after the call that brought it.
    m_show = dynamic_cast<kv_TestAnimationArgs*>(data);
    kv_FsmEntity& figure = figureOf(entity);
    // A show that cannot play ends here and the loop is entered in its place. Enter() still
    // answers true, so the machine reports no failure.
    if (m_show && lacks(figure, m_show->animationType)) finishShow();
    if (!m_show) return State_Loop::Enter(entity, data);
    figure.SetCurStateType(m_stateType, m_show->animationType);
    figure.Reset_Animation(m_show->animationType, 1, m_show->repeat);
    return true;
  }

  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override {
    if (!m_show) return State_Loop::Execute(entity, elapsed, remainder);
    kv_FsmEntity& figure = figureOf(entity);
    // Asked again on each run, because a model that was still loading in Enter() passed the test
    // there.
    if (lacks(figure, m_show->animationType)) return STATE_COMPLETE;
    kv_AniTimeController* clock = figure.CharTimeLine().TimeController();
    if (!clock) return STATE_CONTINUE;
    clock->setIsRepeat(m_show->repeat);
    // Only a show that plays once has to come to an end. A repeating one keeps its endless blocks.
    if (!m_show->repeat) releaseEndlessBlock(*clock);
    const double used = figure.Update_Animation(elapsed);
    // With 0.5 seconds elapsed and 0.3 used, 0.2 remain for the state that the machine enters
    // next.
    if (remainder) remainder->value = elapsed - used;
    return isOver(figure.CharTimeLine().TimeController()) ? STATE_COMPLETE : STATE_CONTINUE;
  }

  void Leave(fsm_IEntity&) override { finishShow(); }
  void PendingLeave(fsm_IEntity&, int, kv_IBase* data) override {
    // This concerns a request that was still waiting, so its own data is finished and the running
    // m_show is left alone.
    if (auto* show = dynamic_cast<kv_TestAnimationArgs*>(data)) show->finish();
  }

 private:
  void finishShow() {
    if (const auto show = std::exchange(m_show, nullptr)) show->finish();
  }

  kv_Ref<kv_TestAnimationArgs> m_show;
};

class State_MapAbnormal final : public State_Loop {
 public:
  State_MapAbnormal() : State_Loop(kv_FsmType::ABNORMAL) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override {
    // False sends the machine back to its default state, IDLE.
    return !lacks(figureOf(entity), m_animationType) && State_Loop::Enter(entity, data);
  }
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override {
    return lacks(figureOf(entity), m_animationType) ? STATE_COMPLETE : State_Loop::Execute(entity, elapsed, remainder);
  }
};

}  // namespace

// The call is moved out first, so a later finish(), if only the one from the destructor, has
// nothing left to pass on.
void kv_TestAnimationArgs::finish() { qd_EventHelper::DispatchEvent(0, std::exchange(m_ended, nullptr)); }

State_Loop::State_Loop(int stateType)
    : fsm_Core_State(stateType, kv_FsmType::MakeAnimationType(std::uint32_t(stateType), 0)) {}

bool State_Loop::Enter(fsm_IEntity& entity, kv_IBase* data) {
  fsm_Core_State::Enter(entity, data);
  figureOf(entity).Reset_Animation(m_animationType, 1, true);
  return true;
}

bool State_Loop::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  figureOf(entity).loopAnimation(elapsed);
  return fsm_Core_State::Execute(entity, elapsed, remainder);
}

kv_MapFsmMgr::kv_MapFsmMgr(kv_FsmEntity& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_MapIdle>()) {}

bool kv_MapFsmMgr::Init() { return _RegisterState(kv_Make<State_MapAbnormal>()); }
