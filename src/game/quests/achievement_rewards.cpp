/*
 * Turns the reward entries of an achievement into things that can be shown, and lays them out in
 * numbered places. The window and the claim popup share this, each giving its own id beginnings
 * and its own write function for icon and amount.
 */
#include "game/quests/achievement_rewards.h"

#include <fmt/format.h>

#include "data/tables/world/quest_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/scenes/panel.h"

namespace {

MissionReward find(const kv_AchievementRewardType& reward) {
  MissionReward found = MissionReward::ofPresent(reward.m_eReward_Type, reward.m_Reward_Target);
  // The test for a known reward looks at iconType alone, so a fellow is given its type here.
  if (found.fellow) found.iconType = IconType::FELLOW;
  return found;
}

}  // namespace

AchievementReward::AchievementReward(const kv_AchievementRewardType& reward)
    : thing(find(reward)), number(reward.m_nReward_Number) {}

void AchievementRewardPlaces::show(kv_CoreLayerUI& layout, const kv_AchievementInfoType& achievement) const {
  for (int place = 0; place < COUNT; ++place) {
    const auto id = [=](std::string_view base) { return fmt::format("{}{}", base, place); };
    // Indices 0 to 3 are read without a check, so an achievement must have an entry for each
    // place, even an unused one.
    const AchievementReward reward(achievement.m_vecReward[std::size_t(place)]);
    qd_UIDataSettingHelper::SetEnableUI(&layout.FindCustomId_Safety(id(group)), bool(reward));
    if (!reward) continue;

    const kv_Ref<kv_ItemIcon> slot = &layout.FindCustomId_Safety<kv_ItemIcon>(id(icon));
    slot->Set_ItemType(reward.thing.item, 1);
    write(place, reward);
    // The slot's own number is hidden because write puts the amount into a form.
    slot->SetVisibleStackNum(false);
    layout.Set_UIControlVisible(id("ugd_psb_"), reward.thing.canUpgrade());
    // The tap comes after this loop has ended, so the function keeps its own copy of the thing.
    layout.onClick(id(icon), [slot = slot.get(), thing = reward.thing] { thing.showDetail(slot); });
  }
}
