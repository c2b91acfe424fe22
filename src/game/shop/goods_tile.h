#pragma once

#include <optional>

#include "game/fillers/mission_reward.h"
#include "protocol/records/shop_records.h"
#include "ui/lists/item_renderer.h"

struct kv_GachaGoodsDetailType;

// A prize of a lottery, as a row: one that has been drawn, or one that can be.
struct GachaGoodsData {
  std::optional<CCashItemData> inst;
  const kv_GachaGoodsDetailType* data = nullptr;
  int percent = 0;  // its chance, in hundredths of a percent
};

// Tells what it is and how likely. A tap opens its details.
class kv_TileGachaGoods final : public kv_TileControl {
 public:
  // The same in any layout that has the controls.
  static void UpdateGoodsData(kv_CoreLayerUI* owner, const kv_GachaGoodsDetailType& prize, int percent);

  void setData(kv_ListItem item) override;
  void onSelect() override;
  void onRemoveSelect() override;

 private:
  void InitializedCall() override;
  void openDetails();
};

// The stars of a rarity: ten pictures, five of each kind, of which so many show. The group is moved to where they stand
// round the middle.
struct RarityStars {
  int width, step, middle;
  int kind(int rarity) const { return rarity / 6; }
  int count(int rarity) const { return (rarity - 5 * kind(rarity)) % 6; }
  void show(kv_CoreControl& group, int rarity) const;
};

MissionReward thingOfPrize(int goodsType, int cid);
void tellNoDetails();  // of what has not reached the player's things yet
