#pragma once

#include <span>

class kv_CoreControl;

// Dims the running place and all screens but the window in front and what speaks over it. There is one such darkness:
// the next replaces it.
namespace qd_UIEffectHelper {

void TurnOnDeemed(kv_CoreControl& focused, std::span<kv_CoreControl* const> others = {});  // which stay bright too
void TurnOffDeemed(const kv_CoreControl& focused);  // nothing unless the darkness is that window's

}  // namespace qd_UIEffectHelper
