#pragma once

// The numbers of a fight that no table holds.
namespace vs_Tuning {

inline constexpr int FELLOW_HIT_RATE = 10000;
inline constexpr int USUAL_MODEL_SPEED = 200;   // of a model without a record of its walk
inline constexpr int SHORTEST_ATTACK_MS = 100;  // whatever the modifiers say
inline constexpr int COMBO_GAP_MS = 3000;       // hits that are closer make a combo
inline constexpr double COMBAT_SECONDS = 5;     // after the last blow
inline constexpr double RECOVERY_SECONDS = 3;   // from one step to the next, out of combat
inline constexpr int SHORTEST_CORPSE_MS = 250;  // its brain must get a turn: a boss's death may end the mission

inline constexpr int POINTS_OF_A_HIT = 1, POINTS_OF_A_KILL = 20;  // limit points
inline constexpr int MOST_POINTS_OF_A_DROP = 10000;
inline constexpr double HEALING_ITEM_CHANCE = 0.2;  // of a kill

inline constexpr int USUAL_LAUNCH_MS = 500;  // of a model without a record of it
inline constexpr int MOVING_LAUNCH_INTERVAL_MS = 100;
inline constexpr int AURA_GRACE_MS = 500;  // a pulse comes at the first step after its period: too late without this
inline constexpr double THROW_DISTANCE = 150;  // of a push or a pull
inline constexpr double SUMMON_DISTANCE = 80;
inline constexpr double TOTEM_SECONDS = 10, FRIEND_FAREWELL_SECONDS = 0.5;

}  // namespace vs_Tuning
