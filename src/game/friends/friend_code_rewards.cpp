#include "game/friends/friend_code_rewards.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/quest_tables.h"
#include "game/fillers/mission_reward.h"
#include "game/scenes/panel.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;

namespace {

constexpr int MOST_FRIENDS = 30;
constexpr int STEPS = 5;

std::vector<const kv_AchievementInfoType*> steps() {
  std::vector<const kv_AchievementInfoType*> found;
  for (const kv_AchievementInfoType& row : kv_DataFactory::AchievementInfo())
    if (row.m_Purpose.m_vecPurpose_Action[0].m_eAction_Type == AchievementActionType::FriendCode) found.push_back(&row);
  std::ranges::stable_sort(found, {}, [](const auto* row) { return row->m_Purpose.m_nPurpose_Number; });
  return found;
}

// An unknown reward leaves the icon as it is.
void showReward(kv_CoreLayerUI& screen, const std::string& icon, int type, std::string_view key) {
  const MissionReward reward =
      type == PresentType::Coupon
          ? MissionReward{.iconType = IconType::ETC_64, .iconIndex = kv_ConstVars::COMMON_ICON_COUPON}
          : MissionReward::ofPresent(type, key);
  if (reward.iconType == 0) return;
  screen.Set_UIIcon_Category_Index(icon, reward.iconCategory(), reward.iconIndex);
  if (reward.item) screen.Set_UIControlVisible("ugd_psb", reward.canUpgrade());
}

void showRegistration(kv_CoreLayerUI& screen) {
  screen.Set_UIControlVisible("ugd_psb", false);
  const auto* const row = kv_DataFactory::FriendCodeRewardInfo().Get(1);
  if (!row) return;
  for (const kv_RewardItemType& reward : row->m_vecRewardItem) {
    if (reward.m_eReward_Type <= PresentType::None) continue;
    showReward(screen, "default_icon_reward_item", reward.m_eReward_Type, reward.m_Reward_CID);
    screen.Set_UILabelText("default_icon_reward_num", std::to_string(reward.m_nReward_Count));
  }
}

void showStep(kv_CoreLayerUI& screen, const std::string& place, const kv_AchievementInfoType& step, bool isReached) {
  const kv_AchievementRewardType& reward = step.m_vecReward[0];
  showReward(screen, "icon_item_0" + place, reward.m_eReward_Type, reward.m_Reward_Target);
  screen.Set_UIControlVisible("icon_item_0" + place, true);
  screen.Set_UILabelText("item_num_0" + place, std::to_string(reward.m_nReward_Number));
  screen.Set_UIControlVisible("item_num_0" + place, true);
  screen.Set_UIControlVisible("slice_disable_cover_0" + place, isReached);
  screen.Set_UIControlVisible("image_check_0" + place, isReached);
}

}  // namespace

void FriendCodeRewards::show(kv_CoreLayerUI& screen, int friendCount) {
  constexpr std::size_t PLACE_OF_COUNT = 3;  // "{0}"
  showRegistration(screen);
  screen.Set_UILabelText("label_progress_percent", std::to_string(friendCount) + "/" + std::to_string(MOST_FRIENDS));
  Panel(&screen).halves("img_progress_left", "img_progress_right", double(friendCount) / MOST_FRIENDS);

  const std::string_view people = qd_StringHelper::unitSubstr(localText(kv_ConstTIDs::PEOPLECOUNT), PLACE_OF_COUNT);
  const auto all = steps();
  for (int place = 1; place <= STEPS; ++place) {
    const std::string name = std::to_string(place);
    screen.Set_UIControlVisible("invite_num_0" + name, true);
    if (std::size_t(place) > all.size()) continue;
    const kv_AchievementInfoType& step = *all[std::size_t(place - 1)];
    const int needed = step.m_Purpose.m_nPurpose_Number;
    screen.Set_UILabelText("invite_num_0" + name, std::to_string(needed) + std::string(people));
    if (place <= kv_ConstVars::FRIEND_REWARD_KIND_ITEM) showStep(screen, name, step, needed <= friendCount);
  }
}
