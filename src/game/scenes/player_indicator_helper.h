#pragma once

// The arrows towards party members who are out of view. So far there is none.
namespace PlayerIndicatorHelper {
inline void Telport_PopAllUserEntity() {}
}  // namespace PlayerIndicatorHelper
