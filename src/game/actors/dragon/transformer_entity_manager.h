#pragma once

#include <cstdint>

class kv_IEntity;

struct kv_TransformerEntityData {
  int cid = 0;       // a DragonFormCID
  int duration = 0;  // whole seconds that were left
};

// The forms of those who were disposed of as dragons, by their ids: whoever is made anew behind a portal goes on from
// there. No time passes here.
namespace kv_TransformerEntityManager {

void Regist(const kv_IEntity& entity, int dragonCid, int duration);  // in place of what its id had
void Remove(std::uint32_t id);
void ClearAll();

bool IsActivated(std::uint32_t id);
const kv_TransformerEntityData* GetTransformData(std::uint32_t id);  // null when there is none
int GetCid(std::uint32_t id);                                        // 0 when there is none
int GetDuration(std::uint32_t id);

}  // namespace kv_TransformerEntityManager
