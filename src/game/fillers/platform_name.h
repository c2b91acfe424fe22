#pragma once

#include <string>

#include "base/capabilities_helper.h"

// The shop whose money can only be spent on that platform, a kv_PlatformType; empty for one without a shop.
std::string platformName(int platform = qd_CapabilitiesHelper::platformType());
