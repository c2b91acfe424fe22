#pragma once

#include <string>

#include "engine/core_config.h"

// The login of the platform's operator.
namespace NUVHelper {

inline bool IsNUV() { return kv_CoreConfig::INST->use_nuv_login(); }
inline void createExtension() {}  // on a phone, before the launcher
inline void SetNUVLogInInfo(const std::string& /*viewerId*/, const std::string& /*onetimeToken*/) {}

}  // namespace NUVHelper
