/*
 * Runs the think of an actor: waiting reflexes first, then the staying logic, then the triggers of
 * the parent group and of its own group, until one of them breaks. OnReflex takes in a new order
 * and queues it when it has to wait, and workReflexes takes it up again in later thinks. The sight
 * is gathered on the first request and dropped when the next think begins.
 */
#include "vserver/ai/core_ai.h"

#include "rules/relations.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/ai/ai_return_code.h"
#include "vserver/ai/event_group.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/map_helper.h"
#include "vserver/virtual_server.h"

using namespace vs_AIReturnCode;

namespace {

using Word = kv_ReturnCodeType;

constexpr int USUAL_SIGHT = qdvs_Helper::MONSTER_POPULATION_LIMIT + 16;  // so that a gathering crowd allocates nothing

kv_Ref<vs_EventGroup> groupOf(int groupCid) { return groupCid == 0 ? nullptr : kv_Make<vs_EventGroup>(groupCid); }

}  // namespace

vs_CoreAI::vs_CoreAI(vs_ActorEntity* owner, int parentGroup, int selfGroup)
    : m_owner(owner), m_groups{groupOf(parentGroup), groupOf(selfGroup)} {
  m_visible.reserve(USUAL_SIGHT);
}

vs_CoreAI::~vs_CoreAI() = default;

void vs_CoreAI::dispose() {
  m_owner = nullptr;
  m_nextSelfGroup = nullptr;
  m_groups = {};
  m_aggro.dispose();
  m_reflexes.Clear(true);
  Clear_VisibleBuffer();
  kv_IBase::dispose();
}

vs_ActorEntity* vs_CoreAI::Owner() const { return m_owner && !m_owner->IsGone() ? m_owner : nullptr; }

int vs_CoreAI::groupCid(std::size_t slot) const { return m_groups[slot] ? m_groups[slot]->CID() : 0; }

int vs_CoreAI::Think() {
  vs_ActorEntity* const owner = Owner();
  if (!owner) return Word::S_OK_CONTINUE;
  Clear_VisibleBuffer();
  int word = workReflexes(*owner);
  // While a reflex holds the actor up, neither the staying logic nor the triggers run, and a
  // planned change of group waits too.
  if (Word::BREAK(word)) return word;

  m_staying.Process(*owner);
  for (const auto& group : m_groups)
    if (group && !Word::BREAK(word)) word = group->Think(*owner, *this);
  // A trigger of the old group may have asked for the change, so the group is replaced only after
  // the loop has left it. This happens even when a group broke the think.
  if (m_nextSelfGroup) m_groups[SELF_AI] = std::exchange(m_nextSelfGroup, nullptr);
  return word;
}

int vs_CoreAI::ThinkFrom(vs_ActorEntity& owner) {
  m_owner = &owner;
  return Think();
}

void vs_CoreAI::ChangeSelfAI(int groupCid) { m_nextSelfGroup = kv_Make<vs_EventGroup>(groupCid); }

void vs_CoreAI::ResetCycle() {
  for (const auto& group : m_groups)
    if (group) group->ResetCycle();
}

// --- Reflexes ---

// The oldest holds up all others for as long as it waits.
int vs_CoreAI::workReflexes(vs_ActorEntity& owner) {
  // The count is taken once, so reflexes queued by the work itself cannot keep this loop running
  // without end.
  for (int passes = m_reflexes.Count(); passes > 0 && !m_reflexes.IsEmpty(); --passes) {
    // The local reference keeps the reflex alive if its own work empties the queue.
    const kv_Ref<vs_IReflex> reflex = m_reflexes.First();
    if (reflex->IsExpired()) {
      reflex->DoExpired(owner, *this);
    } else if (const int result = reflex->DoReflex(owner, *this); !isFinished(result)) {
      if (!NEXTSTEP(result)) return Word::S_OK_BREAK;
      continue;
    }
    if (m_reflexes.First() == reflex) m_reflexes.Dequeue();  // what it did may have emptied the memory
    reflex->dispose();
  }
  return Word::S_OK_CONTINUE;
}

int vs_CoreAI::OnReflex(kv_Ref<vs_IReflex> reflex, bool immediately) {
  vs_ActorEntity* const owner = Owner();
  const bool isKept = reflex->ConditionType() == vs_IReflex::KEPT;
  if (!owner || (!isKept && reflex->ConditionType() != vs_IReflex::ONCE)) return NOT_DONE;

  // One of type ONCE is tried whatever the caller says, since it is never queued and gets no later
  // chance.
  const int result = immediately || !isKept ? reflex->DoReflex(*owner, *this) : NOT_DONE;
  if (isKept && NEXTSTEP(result) && !reflex->IsExpired()) remember(*owner, std::move(reflex));
  else reflex->dispose();
  return result;
}

void vs_CoreAI::remember(vs_ActorEntity& owner, kv_Ref<vs_IReflex> reflex) {
  // The older ones are only marked here. They leave the queue, with their DoExpired, when
  // workReflexes reaches them.
  m_reflexes.ForEach([&](const kv_Ref<vs_IReflex>& older) {
    if (older->ReflexType() == reflex->ReflexType()) older->ForceExpired();
    return true;
  });
  if (m_reflexes.IsFull()) {
    // The oldest is pushed out before its turn, but still gets the DoExpired that workReflexes
    // would have given it.
    const kv_Ref<vs_IReflex> oldest = m_reflexes.Dequeue();
    oldest->ForceExpired();
    oldest->DoExpired(owner, *this);
    oldest->dispose();
  }
  m_reflexes.Enqueue(std::move(reflex));
}

// --- Sight ---

const vs_VisibleBuffer& vs_CoreAI::Get_VisibleBuffer() {
  // The flag is set before the search, so a look that finds nobody is not repeated in the same
  // think.
  if (vs_ActorEntity* const owner = Owner(); owner && !std::exchange(m_hasLooked, true)) lookAround(*owner, m_visible);
  return m_visible;
}

void vs_CoreAI::Clear_VisibleBuffer() {
  m_visible.clear();
  m_hasLooked = false;
}

// Friends pass this filter as well; whoever reads the buffer has to test the relation.
bool vs_CoreAI::IsAliveEnemy(const vs_ActorEntity&, const vs_ActorEntity& candidate) const {
  return candidate.IsAlive();
}

void vs_CoreAI::lookAround(vs_ActorEntity& owner, vs_VisibleBuffer& visible) {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  if (!entities) return;
  const double radius = owner.GetVisibleRadius();
  entities->forEachActor([&](vs_ActorEntity& actor) {
    if (qd_IEntityHelper::Is_InRadius(&owner, &actor, radius) && IsAliveEnemy(owner, actor))
      visible.emplace_back(&actor);
  });
}
