#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "data/enums/world_types.h"

struct kv_MissionClearControlType;
struct kv_ZoneSectorExType;

// What a notify must say to reach a condition: its type, its sector (0: the whole mission) and its first parameter.
struct vs_MISSION_NOTIFY_KEY {
  static std::string GetKey(int type, std::uint32_t sector, int sub);
  vs_MISSION_NOTIFY_KEY(int type, std::uint32_t sector, int sub) : Key(GetKey(type, sector, sub)) {}

  std::string Key;
};

// One thing that a mission or a sector waits for, and how far it has come. notify_handling.h says when it is met.
class vs_MissionCondition {
 public:
  // Each gives nothing for a type without a rule.
  using Rule = std::optional<vs_MissionCondition>;
  static Rule GetClearCondition(const kv_MissionClearControlType& control, std::uint32_t sector);
  static Rule GetFailCondition(const kv_MissionClearControlType& control, std::uint32_t sector);
  static Rule GetSectorClearCondition(const kv_ZoneSectorExType& row, std::uint32_t sector);

  explicit vs_MissionCondition(int notifyType, std::uint32_t sector = 0, int param1 = 0, std::int64_t param2 = 0,
                               bool isFailRule = false);

  int GetNotifyType() const { return m_type; }
  const vs_MISSION_NOTIFY_KEY& GetNotifyKey() const { return m_key; }
  std::uint32_t GetSectorUID() const { return m_sector; }
  bool isFailRule() const { return m_isFailRule; }

  int GetParam1() const { return m_param1; }
  int GetTargerCID() const { return m_param1; }
  std::int64_t GetParam2() const { return m_param2; }
  std::int64_t GetTargetValue() const { return m_param2; }
  std::int64_t GetSectorValue() const { return m_param2; }
  std::int64_t GetStageObject() const { return m_param2; }
  std::int64_t GetLimitTimeTick() const { return m_param2; }

  // There is one counter.
  int IncreaseKillCount() { return ++m_count; }
  int IncreaseFailureCount() { return ++m_count; }
  int GetKillCount() const { return m_count; }
  int GetFailureCount() const { return m_count; }

  void SetFinishState(bool hasFailed = false);  // a success where it ends as its rule foresees
  bool IsFinish() const { return m_state >= MissionStateType::Success; }
  bool IsSuccess() const { return m_state == MissionStateType::Success; }

  std::string toString() const;

 private:
  int m_type;
  std::uint32_t m_sector;
  int m_param1;
  std::int64_t m_param2;
  bool m_isFailRule;
  vs_MISSION_NOTIFY_KEY m_key;
  int m_state = MissionStateType::Create;
  int m_count = 0;
};

std::int64_t vs_TimeLimitMs(const kv_MissionClearControlType& control);
