#pragma once

#include <string>
#include <string_view>

#include "files/local_storage.h"
#include "platform/trace.h"

namespace EtcHelper {

// Masks the forbidden words, of which none is known so far.
inline std::string ConvChat(std::string_view text) { return std::string(text); }

// A line for the ticker of system messages. So far it is only traced.
inline void PrintIndicatingMessage(std::string_view message) {
  platform::trace("ticker(" + std::string(message) + ")");
}

// The options' switch for notifications.
inline bool GetPushState() {
  return kv_LocalStorage::INST().GetBoolean(kv_StorageType::E_STORAGE_TYPE_PUSH_STATE).value_or(true);
}

}  // namespace EtcHelper
