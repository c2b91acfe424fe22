#include "rules/stats/old_values.h"

#include <map>

namespace qd_CharStatsHelper {
namespace {

using ByUid = std::map<std::uint32_t, int>;

struct State {
  ByUid exp, level, classLevel;
};
State& state = *new State;

int valueOf(const ByUid& values, std::uint32_t uid) {
  const auto found = values.find(uid);
  return found == values.end() ? 0 : found->second;
}

}  // namespace

void SetFellowOldExp(std::uint32_t uid, int value) { state.exp[uid] = value; }
int GetFellowOldExp(std::uint32_t uid) { return valueOf(state.exp, uid); }
void ClearFellowOldExp() { state.exp.clear(); }

void SetFellowOldLevel(std::uint32_t uid, int value) { state.level[uid] = value; }
int GetFellowOldLevel(std::uint32_t uid) { return valueOf(state.level, uid); }
void ClearFellowOldLevel() { state.level.clear(); }

void SetFellowOldClassLevel(std::uint32_t uid, int value) { state.classLevel[uid] = value; }
int GetFellowOldClassLevel(std::uint32_t uid) { return valueOf(state.classLevel, uid); }
void ClearFellowOldClassLevel() { state.classLevel.clear(); }

void reset() {
  OldExp = OldLevel = OldClassExp = OldClassLevel = -1;
  state = {};
}

}  // namespace qd_CharStatsHelper
