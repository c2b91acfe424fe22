#pragma once

#include <cstdint>
#include <optional>

#include "rules/stats/stat_dictionary.h"

class kv_EquipItemBase;
struct CClassData;
struct CFellowData;
struct kv_ItemEquipmentEffectInfoType;

// What several fillers and screens ask of the player's data.
namespace qd_UIDataSettingHelper {

const kv_EquipItemBase* GetPlayerWeapon();  // null also for one that the player cannot use now
int playerWeaponCid();                      // 0 without that
bool IsEquipedItem(std::uint32_t uid);      // usable or not
bool IsCanEquipItem(std::uint32_t uid);     // false for one that is not the player's

// That of the dragon whose form such a weapon gives: what it names for it, else its own, else Zero.
int dragonElementOf(const kv_ItemEquipmentEffectInfoType* weapon);

const CClassData* GetPlayerClassData(int classCid);  // of the history; null also for a class without a row
CClassData playerStandingIn(int classCid);           // the present one, else the history's, else level 1

std::optional<kv_StatDictionary> playerStats();                           // as the player is now
std::optional<kv_StatDictionary> fellowStats(const CFellowData* fellow);  // with its reinforcement

}  // namespace qd_UIDataSettingHelper
