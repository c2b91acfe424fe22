#pragma once

#include <cstdint>

#include "game/scenes/panel.h"

// Write an item's details into a panel, and nothing for an item without the rows that they need. With a uid of 0, or
// one that the player does not hold, they show what the tables say.
namespace qd_UIDataSettingHelper {

// Icon, required level, name, description and grade.
void SetItemDetailDefaultInfo(const Panel& panel, int itemCid, std::uint32_t itemUid = 0);
// Toughness, at most so many stat rows, slot, and the class or gender that it asks for.
void SetItemDetailEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid = 0, int effectMax = 0);
// The same, and the weapon's element.
void SetItemDetailWeaponEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid = 0, int effectMax = 0);
void SetitemDetailWeaponSkillInfo(const Panel& panel, int itemCid);

// One stat row, for an ItemEquipFunctionType; nothing for a value of 0 or less.
void SET_ITEM_EFFECT_INFO(const Panel& panel, int effectType, double value, int row);
// Grey while the player wears the item without being able to use it; else in its own colours.
void SetItemCanEquipEffect(kv_CoreControl& control, std::uint32_t itemUid);

}  // namespace qd_UIDataSettingHelper
