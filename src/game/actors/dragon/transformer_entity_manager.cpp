/*
 * Keeps at most one form for each id in a single map, filled when a dragon is disposed of and
 * emptied entry by entry as its successor takes over.
 */
#include "game/actors/dragon/transformer_entity_manager.h"

#include <map>

#include "world/entities/entity.h"

namespace kv_TransformerEntityManager {
namespace {

// Never freed, so it can still be used while other static objects are destroyed.
std::map<std::uint32_t, kv_TransformerEntityData>& forms = *new std::map<std::uint32_t, kv_TransformerEntityData>;

}  // namespace

void Regist(const kv_IEntity& entity, int dragonCid, int duration) { forms[entity.ID()] = {dragonCid, duration}; }

void Remove(std::uint32_t id) { forms.erase(id); }

void ClearAll() { forms.clear(); }

bool IsActivated(std::uint32_t id) { return forms.contains(id); }

// The pointer holds until this id is removed or all are cleared; other entries do not move it.
const kv_TransformerEntityData* GetTransformData(std::uint32_t id) {
  const auto form = forms.find(id);
  return form == forms.end() ? nullptr : &form->second;
}

int GetCid(std::uint32_t id) { return IsActivated(id) ? forms[id].cid : 0; }

int GetDuration(std::uint32_t id) { return IsActivated(id) ? forms[id].duration : 0; }

}  // namespace kv_TransformerEntityManager
