/*
 * Keeps a mission's entities in two containers that must change together: a list that owns them
 * and sets the order of visits, and a map by uid for lookups. Removal during the server's step
 * goes through m_doomed, which sweep() empties with destroy(), while vs_FindActor looks up actors
 * in the running mission's registry.
 */
#include "vserver/entities/entity_factory.h"

#include "objects/result.h"
#include "vserver/entities/fsm_entity.h"
#include "vserver/virtual_server.h"

void vs_EntityFactory::dispose() {
  Clear();
  kv_IBase::dispose();
}

bool vs_EntityFactory::Register(kv_Ref<vs_CoreEntity> entity, bool notify) {
  if (!entity || entity->IsGone() || IsGone() || !m_byId.emplace(entity->ID(), entity.get()).second) return false;
  m_entities.push_back(entity);
  if (notify) entity->OnNofity_EnterIn();
  return true;
}

void vs_EntityFactory::Remove(std::uint32_t uid, bool notify) {
  const kv_Ref<vs_CoreEntity> leaving = entity(uid);
  if (!leaving) return;
  if (notify && !leaving->IsGone()) leaving->OnNofity_LeaveOut();
  m_byId.erase(uid);
  std::erase(m_entities, leaving);
}

void vs_EntityFactory::destroy(std::uint32_t uid) {
  // Held here because Remove may drop the last other reference before the disposal.
  const kv_Ref<vs_CoreEntity> leaving = entity(uid);
  Remove(uid, true);
  kv_SafeDispose(leaving.get());
}

void vs_EntityFactory::destroyLater(std::uint32_t uid) { m_doomed.push_back(uid); }

void vs_EntityFactory::sweep() {
  // By index, since a notice or disposal may doom further entities, which are then destroyed in
  // the same sweep.
  for (std::size_t i = 0; i < m_doomed.size(); ++i) destroy(m_doomed[i]);
  m_doomed.clear();
}

void vs_EntityFactory::Clear() {
  m_byId.clear();
  m_doomed.clear();
  // The list is moved out first, so disposals find an empty registry; the last registered goes
  // first.
  for (vs_EntityList all = std::exchange(m_entities, {}); !all.empty(); all.pop_back()) all.back()->dispose();
}

vs_CoreEntity* vs_EntityFactory::entity(std::uint32_t uid) const {
  const auto found = m_byId.find(uid);
  return found == m_byId.end() ? nullptr : found->second;
}

vs_ActorEntity* vs_EntityFactory::actor(std::uint32_t uid) const {
  vs_CoreEntity* const found = entity(uid);
  return found && !found->IsGone() ? found->asServerActor() : nullptr;
}

fsm_IEntity* vs_EntityFactory::GetMsgReceiver(std::uint32_t uid) const {
  return dynamic_cast<vs_FsmEntity*>(entity(uid));
}

vs_ActorEntity* vs_FindActor(std::uint32_t uid) {
  const vs_EntityFactory* const entities = vs_VirtualServer::INST().EntityFactory();
  return entities ? entities->actor(uid) : nullptr;
}
