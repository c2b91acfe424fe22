/*
 * Finds the time record that matches category, state type and state key exactly.
 */
#include "world/actors/model_time_container.h"

#include "world/actors/core_actor.h"

const kv_ModelTimeData* kv_ModelTimeContainer::GetTimeData(int category, int stateType, int stateKey) const {
  const auto found = m_records.find({category, stateType, stateKey});
  return found == m_records.end() ? nullptr : &found->second;
}

const kv_ModelTimeData* kv_ModelTimeContainer::GetCurrentTimeData(int stateType, int stateKey) const {
  // The category is asked for on each call, so the answer follows the owner's change of form.
  return GetTimeData(m_owner.GetModelTimeCategory(), stateType, stateKey);
}
