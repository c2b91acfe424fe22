#pragma once

#include <cstdint>
#include <string_view>

// The words of a skill's time line: a signal in the low half, its option or sub index in the high one.
namespace qd_SkillHelper {

constexpr int MAKE_SIGNAL(int option, int signal) { return option << 16 | (signal & 0xFFFF); }
constexpr int PICK_SIGNAL_OPT(int word) { return word >> 16 & 0xFFFF; }
constexpr int PICK_SIGNAL_SIG(int word) { return word & 0xFFFF; }

constexpr int MAKE_TIMELINE(int subIndex, int signal) { return MAKE_SIGNAL(subIndex, signal); }
constexpr int PICK_TIMELINE_SUB(int word) { return PICK_SIGNAL_OPT(word); }
constexpr int PICK_TIMELINE_SIG(int word) { return PICK_SIGNAL_SIG(word); }

// For developers: traces the milliseconds since the last call with these two ids.
void CheckTimeElapsed(std::string_view message, std::uint32_t hostId, int subId, bool restart);

}  // namespace qd_SkillHelper
