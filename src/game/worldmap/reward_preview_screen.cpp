/*
 * Shows what a mission can give: a list of normal rewards, the time attack panel and one special
 * reward. SetMissionReward empties the page and then follows ids through the tables, from the
 * mission to its rewards and on to the normal ones. The three parts are filled only if that whole
 * chain resolves. Taps on a reward lead to MissionReward::showDetail.
 */
#include "game/worldmap/reward_preview_screen.h"

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_reward.h"
#include "game/worldmap/reward_tiles.h"
#include "ui/lists/list_control.h"

MissionReward_PreviewUI::MissionReward_PreviewUI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void MissionReward_PreviewUI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("list_normal_reward", m_list_normal_reward);
  // The renderer is chosen here so that it is in place before SetMissionReward hands the list its
  // rows.
  m_list_normal_reward->setItemRendererClass<kv_TileRewardPreview>();
  m_timeAttack.bind(*this);
  bind("itemicon_special_rwd", m_itemicon_special_rwd);
  bind("label_special_empty", m_noSpecial);
  onClick("itemicon_special_rwd",
          [this] { MissionReward::showDetail(m_itemicon_special_rwd.get(), m_specialCategory, m_specialCid); });
  onClick("btn_confirm", [this] { close(); });
}

void MissionReward_PreviewUI::clear() {
  m_list_normal_reward->DataProvider().removeAll();
  m_timeAttack.clear();
  m_itemicon_special_rwd->Set_ItemType(nullptr, 0);
  // The label for a missing special reward is hidden too: until showSpecial has looked, the page
  // makes no claim either way.
  m_noSpecial->setVisible(false);
  m_specialCategory = m_specialCid = 0;
}

void MissionReward_PreviewUI::SetMissionReward(int missionCid) {
  clear();
  const auto* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  const auto* const rewards =
      mission ? kv_DataFactory::MissionRewardExInfo().Get(mission->m_cidMissionRewardCID) : nullptr;
  const auto* const normal = rewards ? kv_DataFactory::NormalRewardInfo().Get(rewards->m_cidNormalRewardCID) : nullptr;
  // A normal row proves that the mission and its rewards were found, so both can be dereferenced
  // below. Without it the time attack and the special reward are left out as well.
  if (!normal) return;
  showNormal(*normal);
  m_timeAttack.show(*mission, *rewards);
  showSpecial(rewards->m_SpecialReward);
}

void MissionReward_PreviewUI::showNormal(const kv_NormalRewardInfoType& rewards) {
  std::vector<kv_Ref<db_MissionNormalReward>> rows;
  for (const kv_NormalRewardType& slot : rewards.m_vecNormalReward) {
    const MissionReward reward = MissionReward::find(slot.m_eCategory, slot.m_RewardCID);
    // A reward that cannot be resolved gets no row, so the list may be shorter than the table's.
    if (!reward) continue;
    db_MissionNormalReward& row = *rows.emplace_back(kv_Make<db_MissionNormalReward>());
    // Points into the table's own vector, so that data must stay in place as long as the list
    // holds the row.
    row.m_normalRwdType = &slot;
    row.m_eCategoryType = slot.m_eCategory;
    row.m_nRewardValue = slot.m_nRewardValue;
    row.m_IconType = reward.iconCategory();
    row.m_nIconIndex = reward.iconIndex;
    // For anything but an item this is the icon's index, and it is also the number that a tap
    // hands to the callback.
    row.m_itemCID = reward.item ? reward.cid : reward.iconIndex;
    row.m_eItem_Grade = reward.grade;
    if (reward.item)
      row.m_eStack_Type = reward.item->m_eStack_Type, row.m_eRequire_Elemental = reward.item->m_eRequire_Elemental;
    // Mind the order: the callback gets the id first, while showDetail takes the category before
    // the id.
    row.m_Function = {this, [this](int cid, int category) { MissionReward::showDetail(this, category, cid); }};
  }
  m_list_normal_reward->DataProvider().Set(rows);
}

void MissionReward_PreviewUI::showSpecial(const kv_RewardSlotType& slot) {
  const MissionReward reward = MissionReward::find(slot.m_eReward_Category, slot.m_RewardCID);
  // The label and the reward exclude each other. When nothing is found, the method leaves the icon
  // and the tap's ids as clear set them.
  m_noSpecial->setVisible(!reward);
  if (!reward) return;
  kv_ItemIcon& icon = *m_itemicon_special_rwd;
  if (reward.item) icon.Set_ItemType(reward.item, slot.m_nReward_Value);
  else if (reward.fellow) icon.Set_FellowInfo(reward.fellow);
  else icon.setCategory(reward.iconCategory()), icon.setIndex(reward.iconIndex);
  // Taken from the resolved reward and stored last. The tap handler reads both when it runs, so
  // they must belong to the icon now shown.
  m_specialCategory = reward.category, m_specialCid = reward.cid;
}
