#pragma once

// Reports the achievements of the outside services.
namespace qd_AchievementHelper {

inline void CompleteGoogleAchievement() {}

}  // namespace qd_AchievementHelper
