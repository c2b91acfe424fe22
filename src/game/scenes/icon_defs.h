#pragma once

#include <string_view>

// Icon numbers of an ElementalType. What is no single element gives ELEMENTAL_ICON_NONE; tiers count from 1.
namespace kv_ElementalIconDef {

inline constexpr std::string_view ICON_TYPE = "ELEMENTAL";

int ConvToIcon(int element);
int ConvToTierIcon(int element, int tier);
int ConvToDragonPortraitIcon(int element, int tier);
int ConvToDragonPortraitSilhouetteIcon(int element, int tier);

// The same portrait as a number of the icons ELEMENTAL_DRAGON, which begin where the portraits do.
int dragonIcon(int element, int tier);

}  // namespace kv_ElementalIconDef

// The marks of what a target is immune to.
namespace kv_RestrictionIconDef {

inline constexpr std::string_view ICON_TYPE = "STATEEFFECT";

// That of one kind (Move, Skill or NormalAttack) if the ImmuneRestrictionType covers it, else RESTRICTION_ICON_NONE.
int ConvToIconCompare(int restriction, int kind);

}  // namespace kv_RestrictionIconDef

// The icon of ETC_64 on a fellow who is only there to be fed to others or to the dragon; -1 for any other
// FellowSpecificType.
int teachingIcon(int specificType);
