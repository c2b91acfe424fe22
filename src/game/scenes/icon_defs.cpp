/*
 * Turns elements, tiers, immunities and fellow types into icon numbers by arithmetic on a
 * first-tier number or by plain comparison. The three element conversions share ofElement and
 * differ in their base numbers and in how far apart the tiers lie. Nothing here keeps state.
 */
#include "game/scenes/icon_defs.h"

#include <algorithm>
#include <array>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/skill_words.h"

namespace {

using V = kv_ConstVars;

constexpr int ICONS_A_TIER = 8, PORTRAITS_A_TIER = 7;

// Each list must follow the order of ElementalType from Fire to Zero, because the element less one
// is the index. Element 3 at tier 2 with a step of 8 gives the third entry plus 8. Tiers below 1
// count as 1. The sum is made in double, so a very high tier cannot overflow an int before
// kv_ToInt.
int ofElement(const std::array<int, ElementalType::Zero>& firstTier, int element, int tier, int step) {
  if (element < ElementalType::Fire || element > ElementalType::Zero) return V::ELEMENTAL_ICON_NONE;
  return kv_ToInt(firstTier[std::size_t(element - 1)] + double(step) * (std::max(tier, 1) - 1));
}

}  // namespace

int kv_ElementalIconDef::ConvToIcon(int element) { return ConvToTierIcon(element, 1); }

int kv_ElementalIconDef::ConvToTierIcon(int element, int tier) {
  return ofElement({V::ELEMENTAL_ICON_FIRE, V::ELEMENTAL_ICON_WATER, V::ELEMENTAL_ICON_WIND, V::ELEMENTAL_ICON_EARTH,
                    V::ELEMENTAL_ICON_DARK, V::ELEMENTAL_ICON_LIGHT, V::ELEMENTAL_ICON_ZERO},
                   element, tier, ICONS_A_TIER);
}

int kv_ElementalIconDef::ConvToDragonPortraitIcon(int element, int tier) {
  return ofElement({V::ELEMENTAL_DRAGONPORTRAIT_1TIERFIRE, V::ELEMENTAL_DRAGONPORTRAIT_1TIERWATER,
                    V::ELEMENTAL_DRAGONPORTRAIT_1TIERWIND, V::ELEMENTAL_DRAGONPORTRAIT_1TIEREARTH,
                    V::ELEMENTAL_DRAGONPORTRAIT_1TIERDARK, V::ELEMENTAL_DRAGONPORTRAIT_1TIERLIGHT,
                    V::ELEMENTAL_DRAGONPORTRAIT_1TIERZERO},
                   element, tier, PORTRAITS_A_TIER);
}

int kv_ElementalIconDef::ConvToDragonPortraitSilhouetteIcon(int element, int tier) {
  return ofElement({V::ELEMENTAL_DRAGONPORTRAIT_FIRE_SILHOUETTE, V::ELEMENTAL_DRAGONPORTRAIT_WATER_SILHOUETTE,
                    V::ELEMENTAL_DRAGONPORTRAIT_WIND_SILHOUETTE, V::ELEMENTAL_DRAGONPORTRAIT_EARTH_SILHOUETTE,
                    V::ELEMENTAL_DRAGONPORTRAIT_DARK_SILHOUETTE, V::ELEMENTAL_DRAGONPORTRAIT_LIGHT_SILHOUETTE,
                    V::ELEMENTAL_DRAGONPORTRAIT_ZERO_SILHOUETTE},
                   element, tier, PORTRAITS_A_TIER);
}

int kv_ElementalIconDef::dragonIcon(int element, int tier) {
  // Element 3 at tier 2 gives 3 + 7 × 1 = 10. A negative element counts as 0 and a tier below 1 as
  // 1.
  return std::max(element, 0) + PORTRAITS_A_TIER * (std::max(tier, 1) - 1);
}

int kv_RestrictionIconDef::ConvToIconCompare(int restriction, int kind) {
  using R = ImmuneRestrictionType;
  // Action covers every kind and Attack all but Move; any other restriction covers only itself.
  // Thus Attack compared with Skill gives the skill mark, but with Move gives none.
  const bool isCovered =
      restriction == kind || restriction == R::Action || (restriction == R::Attack && kind != R::Move);
  if (isCovered && kind == R::Move) return V::RESTRICTION_ICON_MOVE;
  if (isCovered && kind == R::Skill) return V::RESTRICTION_ICON_SKILL;
  if (isCovered && kind == R::NormalAttack) return V::RESTRICTION_ICON_NORMALATK;
  return V::RESTRICTION_ICON_NONE;
}

int teachingIcon(int specificType) {
  constexpr int TEACHES_FELLOW = 204, TEACHES_DRAGON = 205;
  if (specificType == FellowSpecificType::BaseExpFellow) return TEACHES_FELLOW;
  return specificType == FellowSpecificType::DragonExpFellow ? TEACHES_DRAGON : -1;
}
