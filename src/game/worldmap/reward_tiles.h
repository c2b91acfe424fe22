#pragma once

#include <array>
#include <string>

#include "ui/lists/item_renderer.h"

class kv_ItemIcon;
struct kv_NormalRewardType;

// One reward of a mission, as the preview and the result page list it. An item or a fellow is shown by its row; a
// coupon, and whatever has no row, by the icon's fields here.
class db_MissionNormalReward final : public kv_IListCollectionData {
 public:
  int m_itemCID = 0;
  int m_eCategoryType = 0;  // a MissionRewardCategoryType
  int m_nRewardValue = 0;

  std::string m_IconType;
  int m_nIconIndex = 0, m_eRequire_Elemental = 0, m_eItem_Grade = 0, m_eStack_Type = 0;
  bool m_bUpgradeString = false;

  const kv_NormalRewardType* m_normalRwdType = nullptr;  // the preview's, with its highlight
  kv_Call<int, int> m_Function;                          // hears a tap there: content id and category
  int m_nRareHighlight = 0;                              // the result page's
};

// What both tiles show: the reward's icon, and the effects of a rare one, which end with the next reward.
class RewardIcon {
 public:
  void show(kv_ItemIcon* icon, const db_MissionNormalReward& reward, int highlight);
  void stopEffects();

 private:
  std::array<int, 2> m_effects{};
};

class kv_TileRewardPreview final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void dispose() override;

 private:
  void OnClick() override;

  RewardIcon m_icon;
};

// It takes no tap: the page hears its lists' selections.
class kv_TileMissionNormalReward final : public kv_ItemRenderer {
 public:
  void setData(kv_ListItem item) override;
  void dispose() override;

 private:
  RewardIcon m_icon;
};
