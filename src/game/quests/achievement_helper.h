#pragma once

// Reports the achievements of the outside services to the game server. One that it refuses shows no error: a pass may
// report an achievement again before the answer comes.
namespace qd_AchievementHelper {

void CompletePyxAchievement();     // those of the PC portal, once the player has a session there
void CompleteGoogleAchievement();  // each of the phone's game service as soon as that has unlocked it

}  // namespace qd_AchievementHelper
