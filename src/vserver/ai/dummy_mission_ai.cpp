/*
 * Lends one brain to a fellow of the party, chosen by the rule of the mission's record. Each Loop
 * picks the fellow and lets the brain think for it through ThinkFrom. The list is filled at the
 * first pick, and the selector is an index into it, so it must be chosen anew whenever the list
 * shrinks.
 */
#include "vserver/ai/dummy_mission_ai.h"

#include <algorithm>

#include "data/tables/world/mission_tables.h"
#include "platform/clock.h"
#include "vserver/actors/fellow.h"
#include "vserver/ai/core_ai.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"
#include "world/entities/server_uid.h"

namespace {

using Rule = MissionFellowAIProgressType;

std::vector<kv_Ref<vs_Fellow>> livingFellows() {
  std::vector<kv_Ref<vs_Fellow>> fellows;
  for (const auto& entity : qdvs_EntityHelper::Find_ByEntityType(EntityType::FELLOW))
    if (auto* const fellow = dynamic_cast<vs_Fellow*>(entity.get())) fellows.emplace_back(fellow);
  // The stable sort keeps fellows with equal formation numbers in the order in which they were
  // found.
  std::ranges::stable_sort(fellows, {}, [](const auto& fellow) { return fellow->iFormation(); });
  return fellows;
}

}  // namespace

// The brain starts without an owner, which ThinkFrom supplies at each step, and has no parent
// group.
vs_DummyMissionAI::vs_DummyMissionAI(const kv_MissionFellowAIType* record)
    : vs_CoreEntity(vs_UIDUtil::NextEmptyUID(), 0, EntityType::None, AllianceType::None),
      m_record(record),
      m_brain(kv_Make<vs_CoreAI>(nullptr, 0, record ? int(record->m_cidAIEventGroupID) : 0)) {}

vs_DummyMissionAI::~vs_DummyMissionAI() = default;

void vs_DummyMissionAI::dispose() {
  m_brain->dispose();
  m_fellows.clear();
  m_record = nullptr;
  vs_CoreEntity::dispose();
}

void vs_DummyMissionAI::Loop(double) {
  // dispose clears the record, so a later step ends here before it touches the brain.
  if (!m_record || m_record->m_cidAIEventGroupID == 0) return;
  const vs_Sector* const sector = vs_VirtualServer::INST().MissionStage()->CurrentSector();
  if (std::exchange(m_sector, sector) != sector) m_brain->OnClearReflex();  // its orders were about the other map
  if (vs_Fellow* const fellow = pickFellow()) m_brain->ThinkFrom(*fellow);
}

vs_Fellow* vs_DummyMissionAI::pickFellow() {
  if (!std::exchange(m_hasListed, true)) {
    m_fellows = livingFellows();
    m_selector = selectByRule();
  }
  if (m_record->m_eAIProgressType == Rule::Random) m_selector = selectByRule();
  if (m_selector && m_fellows[*m_selector]->IsGone()) {
    // Erasing shifts the indices. If the last of three is gone, index 2 no longer exists, and
    // Rule::Last now gives 1.
    std::erase_if(m_fellows, [](const auto& fellow) { return fellow->IsGone(); });
    m_selector = selectByRule();
  }
  return m_selector ? m_fellows[*m_selector].get() : nullptr;
}

std::optional<std::size_t> vs_DummyMissionAI::selectByRule() const {
  if (m_fellows.empty()) return std::nullopt;
  switch (m_record->m_eAIProgressType) {
    case Rule::First:
      return 0;
    case Rule::Last:
      return m_fellows.size() - 1;
    case Rule::RandomOnce:
    case Rule::Random:
      // If random gives 0.7345 and there are 4 fellows, 734 % 4 picks index 2. The size cannot be
      // zero here.
      return std::size_t(platform::random() * 1000) % m_fellows.size();
    default:
      // Under an unknown rule nobody is picked, and the brain does not think.
      return std::nullopt;
  }
}
