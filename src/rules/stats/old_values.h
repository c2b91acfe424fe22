#pragma once

#include <cstdint>

#include "objects/client_state.h"

// Levels and experience from before a mission's reward, from which the result screen counts up.
namespace qd_CharStatsHelper {

// The player's; -1 while nothing is remembered.
inline int &OldExp = kv_ClientState<int>(-1), &OldLevel = kv_ClientState<int>(-1);
inline int &OldClassExp = kv_ClientState<int>(-1), &OldClassLevel = kv_ClientState<int>(-1);

// A fellow's are 0 then.
void SetFellowOldExp(std::uint32_t uid, int value);
int GetFellowOldExp(std::uint32_t uid);
void ClearFellowOldExp();

void SetFellowOldLevel(std::uint32_t uid, int value);
int GetFellowOldLevel(std::uint32_t uid);
void ClearFellowOldLevel();

void SetFellowOldClassLevel(std::uint32_t uid, int value);
int GetFellowOldClassLevel(std::uint32_t uid);
void ClearFellowOldClassLevel();

// All of these at once, of the player and the formation's fellows, as they are now. To be called before the server
// tells of a reward: its notices come ahead of its answer.
void storeOldValues();

}  // namespace qd_CharStatsHelper
