#pragma once

namespace kv_NetworkUtil {

// Delivers what has arrived and sends what waits. There are no connections yet.
inline void Flush() {}

}  // namespace kv_NetworkUtil
