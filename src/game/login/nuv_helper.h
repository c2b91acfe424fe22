#pragma once

#include <string>

#include "engine/core_config.h"
#include "platform/notifier.h"

// The login of the platform's operator.
namespace NUVHelper {

inline bool IsNUV() { return kv_CoreConfig::INST->use_nuv_login(); }
inline void createExtension() {}  // on a phone, before the launcher
inline void SetNUVLogInInfo(const std::string& /*viewerId*/, const std::string& /*onetimeToken*/) {}
inline void InitNuv() {}
inline bool isGuesetNuvLink() { return false; }
inline void setGuesetNuvLink(bool) {}
inline void RequestNUVLoginCheck_C2QAVWEB(kv_Call<> /*completeEvt*/ = nullptr) {}

inline const kv_EventType<> EVENT_LOGIN_SUCCESS{"NUV_LOGIN_SUCCESS"}, EVENT_LOGIN_FAIL{"NUV_LOGIN_FAIL"};
inline platform::Notifier& Dispatcher() {
  static const auto& notifier = *new kv_Ref(kv_Make<platform::Notifier>());
  return *notifier;
}

}  // namespace NUVHelper
