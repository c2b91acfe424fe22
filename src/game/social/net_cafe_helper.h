#pragma once

#include <string>

// The benefits of playing in a partner's net cafe: points of the social service every few minutes, once the player is
// logged in there. The remote configuration switches it on.
namespace NetCafeHelper {

void RequestStart();     // asks whether there is a bonus; at each login of the service until it has started
void RequestAddPoint();  // one payment, by the timer
void RequestVerify();    // gets another token

bool IsNetCafe();                                    // the bonus runs
const std::string& StartTime();                      // empty until it has started
int TotalPoint();                                    // the player's points
int AddedPoint();                                    // of the last payment
inline void UpdateCheckPoint(double /*elapsed*/) {}  // nobody needs to call it: the timer counts by itself

void reset();  // as at the start of the program

}  // namespace NetCafeHelper
