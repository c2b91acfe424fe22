/*
 * Turns the dragon's progress, and what added experience or another tier would make of it, into
 * labels, bars, icons and stat numbers. The two experience fillers share one forecast, which pairs
 * the progress now with the progress after feeding and is computed anew on each call.
 * SetPromoteExpectInfo has to run after SetDragonExpInfo, because it shows the level mark that the
 * other hides. Two remembered x positions outlive the layouts, so that moving a control again
 * starts from the same place.
 */
#include "game/fillers/characters/dragon_tier_fillers.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/experience_tables.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/scenes/icon_defs.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/dragon_growth.h"
#include "rules/stats/experience.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"

namespace qd_UIDataSettingHelper {
namespace {

constexpr std::uint32_t COOL_TIME_TID = 7120176;

// Where the first layout has them: their places in all layouts.
int m_nTierUpCenterLabelPositionX = 0, m_originalLocal_PosX = 0;

// Callers move the control after this, so a later read would give the shifted place; the first x
// is kept instead. 0 stands for nothing remembered yet.
int remembered(int& place, const kv_CoreControl& control) {
  if (place == 0) place = control.local_x();
  return place;
}

struct TierImage {
  int element;
  std::string_view id;
};
constexpr TierImage TIER_IMAGES[] = {{ElementalType::Fire, "fire_dragon"},
                                     {ElementalType::Water, "water_dragon"},
                                     {ElementalType::Wind, "wind_dragon"},
                                     {ElementalType::Earth, "earth_dragon"},
                                     {ElementalType::Zero, "zero_dragon"}};

// Now, and with that experience added; none without a form or without its level's row.
struct Feeding {
  ExpProgress now, then;
  bool rises() const { return then.level > now.level; }
  bool fillsNewLevel() const { return rises() && then.need > 0; }  // one past the table's end has only a name
};
// Only the present level must have a row. The level that feeding leads to may lie past the table,
// which is why fillsNewLevel tests its need as well.
std::optional<Feeding> feeding(int addExp) {
  const Feeding fed{dragonProgress(), dragonProgressAfter(addExp)};
  const bool isKnown = GetDragonFormInfo() && kv_DataFactory::DragonFormExpInfo().has(fed.now.level);
  return isKnown ? std::optional(fed) : std::nullopt;
}

// Where the stats can't be worked out, the labels keep the text they had.
void showStats(const Panel& panel, const kv_DragonFormInfoType& form, int level) {
  if (const auto stats = dragonStats(form, level)) SetDragonStatInfo(panel, *stats);
}

void setIndex(const Panel& panel, std::string_view id, int index) {
  if (auto* icon = panel.find<kv_Icon>(id)) icon->index = index;
}

}  // namespace

void SetDragonExpInfo(const Panel& panel, int addExp) {
  const auto fed = feeding(addExp);
  if (!fed) return;
  const auto& [now, then] = *fed;
  // This goes first, since it fills the same two halves that a rise empties below. The percent it
  // writes stays that of the present level.
  showExpBar(panel, now);
  if (fed->fillsNewLevel()) panel.halves("img_exp_left", "img_exp_right", 0);  // the expected bar takes its place
  panel.text("label_exp_base_level", dragonLevelText(now.level));
  // The empty text clears the level that an earlier, larger feeding may have left here.
  panel.text("label_result_level", fed->rises() ? dragonLevelText(then.level) : "");
  panel.show<kv_ImageMaterial>("img_levelup_mark", false);
  // A rise is tested before the limit, so a new level shows its own numbers, say 30 of 200. At the
  // limit both numbers are the total of the level below it: with a limit of 20, that of level 19
  // stands over itself.
  if (fed->fillsNewLevel()) panel.text("label_exp", outOf(then.gained, then.need));
  else if (now.isAtLimit())
    panel.text("label_exp", outOf(dragonLevelTotal(now.limit - 1), dragonLevelTotal(now.limit - 1)));
  else panel.text("label_exp", outOf(now.gained, now.need));
}

void SetPromoteExpectInfo(const Panel& panel, int addExp) {
  const auto fed = feeding(addExp);
  if (!fed) return;
  const auto& [now, then] = *fed;
  // With 80 of 100 now and 15 added, the share is 95 of 100, or 0.95. If the dragon rises and then
  // has 30 of 200, it is 0.15. A rise past the table's end has no need of its own and is measured
  // against the present one.
  const double share = fed->fillsNewLevel() ? qd_CharStatsHelper::filledShare(then.gained, then.need)
                                            : qd_CharStatsHelper::filledShare(now.gained + addExp, now.need);
  panel.halves("img_exp_expect_left", "img_exp_expect_right", share);
  panel.text("label_exp_expect_add", ConvertBaseValueToString(addExp));
  panel.text("label_result_level", fed->rises() ? dragonLevelText(then.level) : "");
  panel.show<kv_ImageMaterial>("img_levelup_mark", fed->fillsNewLevel());
}

void SetPromoteComparisonInfo(const Panel& panel, int beforeLevel, int afterLevel) {
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  if (!form) return;
  // A comparison never goes downwards: from 12 to 10 becomes 12 to 12, whose differences are zero
  // and hide the arrows.
  afterLevel = std::max(beforeLevel, afterLevel);
  const auto before = dragonStats(*form, beforeLevel), after = dragonStats(*form, afterLevel);
  if (!before || !after) return;
  panel.text("label_promote_before_base_level", levelText(beforeLevel));
  panel.text("label_promote_after_base_level", levelText(afterLevel));
  // The raw test gives an arrow to a rise too small to change the shown number: 10.2 to 10.6
  // points up beside a 0.
  showStatDifferences(panel, *before, *after, SignTest::RAW, &ShownStat::dragonTotal);
}

void SetDragonTierUpGroupInfo(kv_CoreLayerUI* layout, int eTierUpState) {
  const Panel panel = layout;
  const kv_DragonFormInfoType* form = GetDragonFormInfo();
  for (const auto& [element, id] : TIER_IMAGES) {
    auto* image = panel.find<kv_ImageLoadable>(id);
    if (!image) continue;
    // Without a form this is false for each image, so the loop also clears the dragon of an
    // earlier call.
    const bool isShown = form && form->m_eDP_Elemental_Type == element;
    image->setVisible(isShown);
    if (!isShown) continue;
    // One x serves all five images, taken from whichever is shown first; they have to share that
    // place in the layout.
    const int place = remembered(m_originalLocal_PosX, *image);
    // For a tier up the image moves left by half its width: from 300 with a width of 101 to 249.5,
    // cut to 249.
    image->setLocal_x(eTierUpState == DRAGON_TIER_UP ? int(place - image->width() * 0.5) : place);
  }
  if (!form) return;
  const ExpProgress now = dragonProgress();
  // The row below the limit holds the total that completes the climb, so a limit of 20 reads row
  // 19.
  if (kv_DataFactory::DragonFormExpInfo().has(now.limit - 1))
    panel.text("label_grouptier_exp", "MAX/" + std::to_string(dragonLevelTotal(now.limit - 1)));
  panel.text("label_grouptier_level", dragonLevelText(now.level));
}

void SetDragonTierUpStatGroupVisible(kv_CoreLayerUI* layout) {
  const Panel panel = layout;
  // The groups are switched before the form is looked up, so they change even when there are no
  // stats to write.
  panel.enable("group_origindragonstat", false);
  panel.enable("group_tierupstat", true);
  if (const auto* form = GetDragonFormInfo()) showStats({layout, "dragontierup_"}, *form, dragonProgress().level);
}

void SetDragonTierUpCenterLabelPostion(kv_CoreLayerUI* layout, bool center) {
  constexpr int ASIDE = 80;
  auto* label = Panel(layout).find<kv_TextLabel>("label_tierup_guide_centermessage");
  // The shift counts from the remembered x, so repeated calls don't drift: 400 becomes 320 aside
  // and 400 again when centred.
  if (label) label->setLocal_x(remembered(m_nTierUpCenterLabelPositionX, *label) - (center ? 0 : ASIDE));
}

// Without a next form the present one stands on both sides.
void SetDragonTierUpDetailInfo(kv_CoreLayerUI* layout) {
  using namespace kv_ElementalIconDef;
  const Panel panel = layout;
  const int tier = kv_UserDB::UserStatusModel().DragonTier();
  const auto *form = GetDragonFormInfo(), *next = GetDragonFormTierInfo(tier + 1);
  if (!next) next = form;
  if (form) {
    setIndex(panel, "icon_prev_dragon_portrait", ConvToDragonPortraitIcon(form->m_eDP_Elemental_Type, tier));
    setIndex(panel, "icon_prev_dragon_element", ConvToTierIcon(form->m_eDP_Elemental_Type, tier));
    panel.text("prev_dragon_name", localText(form->m_nName_TID));
    panel.text("label_cooltime", localText(COOL_TIME_TID));
    showStats(panel.withPostfix("_before"), *form, dragonProgress().level);
  }
  if (next) {
    // Read from the row, not taken as one above the present tier, because the next form may be the
    // present one standing in.
    const int nextTier = next->m_nDP_Tier_Level;
    setIndex(panel, "icon_after_dragon_portrait", ConvToDragonPortraitSilhouetteIcon(next->m_eDP_Elemental_Type, tier));
    setIndex(panel, "icon_after_dragon_element", ConvToTierIcon(next->m_eDP_Elemental_Type, nextTier));
    panel.text("after_dragon_name", localText(next->m_nName_TID));
    panel.text("label_after_left_cooltime", localText(COOL_TIME_TID));
    panel.text("label_after_right_cooltime", localText(COOL_TIME_TID));
    showStats(panel.withPostfix("_after_left"), *next, dragonProgress().level);  // another tier keeps the level
    // The right side shows the highest level of that tier: if a tier had 20 levels, tier 3 would
    // give level 60.
    showStats(panel.withPostfix("_after_right"), *next, nextTier * kv_ConstVars::DRAGONFARM_PROMOTE_MAX_LEVEL_PER_TIER);
  }
}

}  // namespace qd_UIDataSettingHelper
