/*
 * Remembers the experience and levels of the player and the fellows as they stood at the last
 * storeOldValues, for later comparison with the new ones. The player's are plain variables of the
 * header; the fellows' sit in three maps by uid within one client state. Each map can be set and
 * cleared without touching the others.
 */
#include "rules/stats/old_values.h"

#include <map>

#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

namespace qd_CharStatsHelper {
namespace {

using ByUid = std::map<std::uint32_t, int>;

struct State {
  ByUid exp, level, classLevel;
};
State& state = kv_ClientState<State>();

// Uses find rather than operator[], so asking for an unknown uid adds no entry.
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

void storeOldValues() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  OldExp = player.Exp(), OldLevel = player.Level();
  OldClassExp = player.ClassExp(), OldClassLevel = player.ClassLevel();

  // Emptied before the formation is tested, so fellows from an earlier call read 0 again even when
  // there is no formation now.
  state = {};
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  const kv_FellowModel::Formation* const formation = fellows.CurrentFormationInfo();
  if (!formation) return;
  for (const CFormationData& place : *formation) {
    const CFellowData* const fellow = fellows.GetFellowData(place.m_FellowUID);
    // A place whose uid has no fellow data is passed over, and its getters answer 0.
    if (!fellow) continue;
    SetFellowOldExp(place.m_FellowUID, int(fellow->m_unExp));
    SetFellowOldLevel(place.m_FellowUID, fellow->m_sLevel);
    SetFellowOldClassLevel(place.m_FellowUID, fellow->m_sClassLevel);
  }
}

}  // namespace qd_CharStatsHelper
