#pragma once

// The glue to the services of phones.
namespace ANEHelper {

inline void Initialize() {}
inline bool InitIAP() { return false; }
inline void InItPushMessage() {}
inline void InItAchievements() {}
inline void InItLocalPush() {}
inline void SignInAchievement() {}
inline void ShowAchievement() {}
inline bool hasGameService() { return false; }

inline void reset() {}

}  // namespace ANEHelper
