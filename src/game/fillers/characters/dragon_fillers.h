#pragma once

#include <optional>

#include "game/fillers/characters/experience_fillers.h"
#include "rules/stats/stat_dictionary.h"

struct DragonGrowth;
struct kv_DragonFormInfoType;

// Write the player's dragon into a panel. Its form follows from the weapon and the tier; without one nothing is
// written.
namespace qd_UIDataSettingHelper {

const kv_DragonFormInfoType* GetDragonFormInfo();               // null before the dragon has come
const kv_DragonFormInfoType* GetDragonFormTierInfo(int nTier);  // as the same weapon gives it at another tier

void SetDragonInfo(const Panel& panel);          // name, portrait, element, model, level, experience and stats
void SetDragonInfoEx(const Panel& panel);        // "icon_dragon_element_weapon" and "icon_dragon_element_portrait"
void SetDragonFullStatInfo(const Panel& panel);  // the totals with what items and buffs add
void SetDragonSkillInfo(const Panel& panel);     // "list_skill"
void SetDragonStatInfo(const Panel& panel, const kv_StatDictionary& stats);  // "label_hp" and so on, of the dragon

void showDragonModel(const Panel& panel, std::string_view id, const kv_DragonFormInfoType& form);
DragonGrowth playerDragon();
ExpProgress dragonProgress();
ExpProgress dragonProgressAfter(int addExp);  // at the level that feeding leads to
std::string dragonLevelText(int level);       // Dragon Lv.20 MAX, of the present tier
// The player's dragon in any form and at any level; none where a row is missing.
std::optional<kv_StatDictionary> dragonStats(const kv_DragonFormInfoType& form, int level);

}  // namespace qd_UIDataSettingHelper
