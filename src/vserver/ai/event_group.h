#pragma once

#include <array>
#include <vector>

#include "base/time/cool_timer.h"
#include "data/tables/combat/ai_tables.h"
#include "vserver/ai/procedure.h"

// A row of the event triggers at work in one brain. It is looked at once a cycle, and rests after it has acted.
class vs_Trigger {
 public:
  explicit vs_Trigger(const kv_EventTriggerExInfoType& record);

  int Think(vs_ActorEntity& owner, vs_CoreAI& brain);  // a vs_AIReturnCode
  void ResetCycle();

 private:
  const kv_EventTriggerExInfoType& m_record;
  vs_Procedure m_procedure;
  kv_Cycle m_cycle;
  kv_CoolTimer m_coolTimer;
};

// The triggers of an AI event group, by the situation in which they are looked at. Those without a row, or with an
// unknown category, are left out.
class vs_EventGroup final : public kv_IBase {
 public:
  explicit vs_EventGroup(int groupCid);

  int CID() const { return m_cid; }
  int Think(vs_ActorEntity& owner, vs_CoreAI& brain);  // a kv_ReturnCodeType; without a row it fails and continues
  void ResetCycle();

 private:
  struct Category {
    std::vector<vs_Trigger> triggers;
    vs_Trigger* pending = nullptr;  // its procedure is under way
  };

  const int m_cid;
  const kv_AIEventGroupInfoType* const m_record;
  std::array<Category, EventCategoryType::Always + 1> m_categories;
};
