/*
 * Shows the time limit, stars and reward of the three grades of a mission's time attack. bind()
 * ties the panel to the controls of a layer and must run before clear() and show(), which use them
 * unchecked. show() starts from a cleared panel, and leaves in a grade the item that a tap on its
 * icon looks up.
 */
#include "game/worldmap/time_attack_panel.h"

#include <algorithm>

#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_reward.h"
#include "game/worldmap/clear_time.h"
#include "ui/text/text_label.h"

void TimeAttackPanel::bind(kv_CoreLayerUI& layer) {
  for (std::size_t i = 0; i < GRADES; ++i) {
    Grade& grade = m_grades[i];
    const std::string number = std::to_string(i + 1);
    layer.bind("label_timeatk_limit0" + number, grade.limit);
    layer.bind("label_timeatk_empty0" + number, grade.nothing);
    layer.bind("group_timeatk_star0" + number, grade.stars);
    layer.bind("itemicon_timeatk_rwd0" + number, grade.icon);
    // The handler refers to the grade inside the panel, so the panel must stay in place as long as
    // the layer can call it.
    layer.onClick("itemicon_timeatk_rwd0" + number, [&grade] {
      if (grade.item != 0) ItemDetailViewHelper::Show(grade.icon.get(), grade.item);
    });
  }
}

void TimeAttackPanel::clear() {
  for (Grade& grade : m_grades) {
    grade.item = 0;
    grade.stars->setVisible(false);
    grade.limit->setText("-");
    grade.icon->Set_ItemType(nullptr, 0);
    grade.nothing->setVisible(false);
  }
}

void TimeAttackPanel::show(const kv_MissionExInfoType& mission, const kv_MissionRewardExInfoType& rewards) {
  clear();
  const std::array limits = {mission.m_nTimeAtk_Duration01, mission.m_nTimeAtk_Duration02,
                             mission.m_nTimeAtk_Duration03};
  for (std::size_t i = 0; i < GRADES; ++i) {
    Grade& grade = m_grades[i];
    grade.stars->setVisible(true);
    // A negative limit becomes 0 first: cast as it is, -1 would turn into 4294967295.
    grade.limit->setText(clearTimeText(std::uint32_t(std::max(limits[i], 0))));

    const kv_RewardSlotType slot =
        i < rewards.m_vecTimeAtkReward.size() ? rewards.m_vecTimeAtkReward[i] : kv_RewardSlotType{};
    const MissionReward reward = MissionReward::find(slot.m_eReward_Category, slot.m_RewardCID);
    grade.nothing->setVisible(!reward);
    if (!reward) continue;
    grade.icon->setCategory(reward.iconCategory());
    grade.icon->setIndex(reward.iconIndex);
    grade.icon->stack = slot.m_nReward_Value;
    // The count is switched on from 2 upwards.
    grade.icon->stack_type = slot.m_nReward_Value > 1;
    // Without an item, grade.item stays 0 from clear(), and a tap does nothing.
    if (!reward.item) continue;
    grade.icon->grade = reward.grade;
    grade.item = reward.cid;
  }
}
