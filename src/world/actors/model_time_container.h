#pragma once

#include <map>
#include <tuple>

#include "model/action_records.h"

class kv_ICoreActor;

struct kv_EModelTimeCategory {
  enum : int { E_NORMAL, E_DRAGON };  // the actor's own model, and that of its dragon form
};

// How long an actor's actions take, by category, ModelStateType and state key. It keeps copies, which stay where they
// are; a later one replaces an earlier. Null where there is none.
class kv_ModelTimeContainer {
 public:
  explicit kv_ModelTimeContainer(const kv_ICoreActor& owner) : m_owner(owner) {}

  void AddTimeData(int category, int stateType, int stateKey, const kv_ModelTimeData& data) {
    m_records[{category, stateType, stateKey}] = data;
  }
  const kv_ModelTimeData* GetTimeData(int category, int stateType, int stateKey) const;
  const kv_ModelTimeData* GetCurrentTimeData(int stateType, int stateKey) const;  // in the owner's present category

 private:
  const kv_ICoreActor& m_owner;
  std::map<std::tuple<int, int, int>, kv_ModelTimeData> m_records;
};
