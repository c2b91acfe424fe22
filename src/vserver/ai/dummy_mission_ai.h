#pragma once

#include <optional>
#include <vector>

#include "vserver/entities/core_entity.h"

class vs_CoreAI;
class vs_Fellow;
class vs_Sector;
struct kv_MissionFellowAIType;

// Runs the mission's own AI group for one of the fellows, beside that one's own brain. It chooses among those who live
// at its first step, and keeps to one that falls until a portal takes its corpse away. Nobody sees it.
class vs_DummyMissionAI final : public vs_CoreEntity {
 public:
  explicit vs_DummyMissionAI(const kv_MissionFellowAIType* record);
  void dispose() override;
  void Loop(double elapsed) override;

 private:
  ~vs_DummyMissionAI() override;

  vs_Fellow* pickFellow();
  std::optional<std::size_t> selectByRule() const;

  const kv_MissionFellowAIType* m_record;
  kv_Ref<vs_CoreAI> m_brain;
  std::vector<kv_Ref<vs_Fellow>> m_fellows;  // in the order of the formation
  bool m_hasListed = false;
  std::optional<std::size_t> m_selector;
  const vs_Sector* m_sector = nullptr;  // of its last step
};
