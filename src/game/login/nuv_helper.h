#pragma once

#include <string>

// The login of the platform's operator.
namespace NUVHelper {

inline void SetNUVLogInInfo(const std::string& /*viewerId*/, const std::string& /*onetimeToken*/) {}

}  // namespace NUVHelper
