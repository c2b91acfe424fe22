/*
 * Defines the cut-in's methods with empty bodies: a call returns at once, changes nothing and
 * calls none of the callbacks it is given.
 */
#include "game/battle/step_battle_effect.h"

void Step_BattleEffect::RegistCaching(kv_CoreEntity*) {}

void Step_BattleEffect::PlayDarkness(kv_CoreEntity*, const Entities&, int, double, kv_Call<>, bool, kv_Call<>) {}

void Step_BattleEffect::PlayFading(kv_CoreEntity*, const Entities&, double, double, kv_Call<>, bool, int) {}

void Step_BattleEffect::PlayEffect(int, bool, std::string_view, int, bool) {}

void Step_BattleEffect::PlayEffect_impl(int, kv_Call<>) {}

void Step_BattleEffect::PlayFriendSkillVoice() {}

void Step_BattleEffect::ForceLeave() {}
