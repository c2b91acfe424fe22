#include "rules/fellow_growth.h"

#include <algorithm>

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"

namespace {

using Step = kv_FellowNPCUpgradeClassType;

const kv_FellowClassUpgradeInfoType* lineOf(const CFellowData* fellow) {
  return fellow ? kv_DataFactory::FellowClassUpgrade().Get(fellow->m_FellowOriginCID) : nullptr;
}

}  // namespace

int GetFellowCurPromotion(const CFellowData* fellow) {
  const auto* line = lineOf(fellow);
  if (!line) return -1;
  if (fellow->m_FellowCID == line->m_cidKey) return 0;
  const auto& steps = line->m_vecUpgrade_Class_Info;
  const auto last = std::ranges::find_if(steps, [&](const Step& step) {
    return step.m_ClassUpgrade_Possibility && step.m_cidChange_Fellow_CID == fellow->m_FellowCID;
  });
  return last == steps.end() ? -1 : int(last - steps.begin()) + 1;
}

int GetFellowMaxPromotion(const CFellowData* fellow) {
  const auto* line = lineOf(fellow);
  if (!line) return -1;
  const auto& steps = line->m_vecUpgrade_Class_Info;
  return int(std::ranges::find(steps, false, &Step::m_ClassUpgrade_Possibility) - steps.begin());
}

CFellowData GetFellowNewAfter(const CFellowData& fellow, int steps) {
  CFellowData made;
  made.m_FellowCID = made.m_FellowOriginCID = fellow.m_FellowOriginCID;
  const auto* line = lineOf(&fellow);
  if (line && steps > 0 && steps <= std::ssize(line->m_vecUpgrade_Class_Info))
    made.m_FellowCID = line->m_vecUpgrade_Class_Info[std::size_t(steps - 1)].m_cidChange_Fellow_CID;
  if (const auto* row = kv_DataFactory::Fellow().Get(made.m_FellowCID)) made.m_ClassCID = row->m_cidFellow_Basic_Class;
  made.m_sLevel = made.m_sClassLevel = 1;
  return made;
}
