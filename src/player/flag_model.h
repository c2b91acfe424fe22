#pragma once

#include <map>
#include <optional>
#include <string>

#include "player/model_base.h"

struct kv_EventType_UserFlag {
  // Also the key of a flag: while it has any value, the lists of missions treat every one as open.
  static inline const kv_EventType<> MISSION_UNLOCKALL{"unlockall"};
};

// Switches that only this client knows, each named by an event.
class kv_UserFlagModel final : public kv_ReadyModel {
 public:
  using kv_ReadyModel::kv_ReadyModel;
  void dispose() override {
    m_flags.clear();
    kv_ReadyModel::dispose();
  }

  void SetFlagValue(const kv_EventId& key, int value) {
    m_flags[key.text] = value;
    DispatchEventWith(kv_EventType_UserFlag::MISSION_UNLOCKALL);  // whatever the key
  }
  std::optional<int> GetFlagValue(const kv_EventId& key) const {
    const auto flag = m_flags.find(key.text);
    return flag == m_flags.end() ? std::nullopt : std::optional(flag->second);
  }

 private:
  std::map<std::string, int> m_flags;
};
