#pragma once

#include <cstdint>
#include <string>

#include "engine/style_sheet.h"
#include "objects/client_state.h"

// Global tunables.
namespace kv_Vars {

// The design screen in points, and what it becomes once it is fitted to the device's aspect ratio: wider or higher,
// never smaller.
inline constexpr int NO_SCALE_SCREEN_WIDTH = 1136, NO_SCALE_SCREEN_HEIGHT = 640;
inline int DefaultFitScreenWidth = NO_SCALE_SCREEN_WIDTH, DefaultFitScreenHeight = NO_SCALE_SCREEN_HEIGHT;
inline double DefaultAspectRatio = double(NO_SCALE_SCREEN_WIDTH) / NO_SCALE_SCREEN_HEIGHT;

inline double BattleSpeedRate = 1;  // of the game clock during missions
inline const double BattleSpeedInv = 1 / BattleSpeedRate;
// Automatic fighting. 0: never. 1: picks enemies in the viewport, and stops while the controller is paused. 2: picks
// among the virtual server's entities, goes on during a pause, and heads for the next portal when none is left.
inline int AutoBattleMode = 1;
inline bool SkillMultiGather = true;  // leaving a skill state finishes its worker

inline bool& ViewUI = kv_ClientState(true);  // a cut-in that the client's end cuts short has hidden it
inline bool Disabled_Information = false;   // no information guides
inline bool Skip_Language = false;          // the launcher goes on without a tap
inline bool Skip_Login = false;             // the login starts by itself
inline bool BUILD_Dec_01 = false;           // a seasonal event
inline bool BgChange = false;               // places fill the screen with BGCOLOR first
inline std::uint32_t BGCOLOR = 0xFF000000;  // ARGB
inline bool MonsterOff = false;             // the client draws no monsters
inline bool ViewCollisionRadius = false, ViewAttackRadius = false;
inline double BACKBLACKALPHA = 0.3;           // of the backdrop behind popups
inline std::string MultiplicationSign = "×";  // before counts
inline bool bActivateApp = true;
inline kv_StyleSheet styleSheet;

}  // namespace kv_Vars
