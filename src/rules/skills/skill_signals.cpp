/*
 * Traces the time between calls, using a map of last times that is kept until the program ends.
 */
#include "rules/skills/skill_signals.h"

#include <fmt/format.h>

#include <map>

#include "platform/clock.h"
#include "platform/trace.h"

void qd_SkillHelper::CheckTimeElapsed(std::string_view message, std::uint32_t hostId, int subId, bool restart) {
  static auto& lastCalls = *new std::map<std::pair<std::uint32_t, int>, std::int64_t>;
  // A new pair starts at 0, which reads as a restart. Calls at 1000 and 1250 trace 250.
  std::int64_t& last = lastCalls[{hostId, subId}];
  const std::int64_t now = platform::nowMs();
  const std::string elapsed = restart || last == 0 ? "###0" : fmt::format(" ###{}", now - last);
  platform::trace("{} [{}|{}]{}", message, hostId, subId, elapsed);
  last = now;
}
