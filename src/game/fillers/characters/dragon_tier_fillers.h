#pragma once

#include "game/scenes/panel.h"

// Write what feeding and another tier will make of the player's dragon into a panel. Without a form nothing is written.
namespace qd_UIDataSettingHelper {

// Of an experience that is added: the level now in "img_exp_left" and "img_exp_right", "label_exp" and
// "label_exp_percent", and the one that it leads to in "label_result_level".
void SetDragonExpInfo(const Panel& panel, int addExp = 0);
// Over it, the expected bar: "img_exp_expect_left" and "_right", "label_exp_expect_add", "img_levelup_mark".
void SetPromoteExpectInfo(const Panel& panel, int addExp);
// How the stats differ between two levels; "label_promote_before_base_level" and "label_promote_after_base_level".
void SetPromoteComparisonInfo(const Panel& panel, int beforeLevel, int afterLevel);

// These know their controls by bare ids.
enum DragonTierUpState : int { DRAGON_LEVEL_UP = 1, DRAGON_TIER_UP, DRAGON_TIER_MAX };
void SetDragonTierUpGroupInfo(kv_CoreLayerUI* layout, int eTierUpState);  // "fire_dragon" and its like, and the level
void SetDragonTierUpStatGroupVisible(kv_CoreLayerUI* layout);             // "group_tierupstat"
void SetDragonTierUpCenterLabelPostion(kv_CoreLayerUI* layout, bool center);  // "label_tierup_guide_centermessage"
void SetDragonTierUpDetailInfo(kv_CoreLayerUI* layout);                       // the present form and the next

}  // namespace qd_UIDataSettingHelper
