/*
 * Draws a lottery's prize as a row with its kind, grade, name, count and chance, and opens its
 * details on a tap. Both paths turn the prize's type and id into a MissionReward through
 * thingOfPrize, so that the row and its details speak of the same thing. UpdateGoodsData is static
 * and needs no tile, so other layouts can be filled by it too.
 */
#include "game/shop/goods_tile.h"

#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "data/enums/world_types.h"
#include "data/tables/items/premium_store_tables.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/scenes/panel.h"
#include "rules/lottery.h"
#include "ui/popups/dialog_closer.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

namespace {

constexpr RarityStars STARS{.width = 26, .step = 15, .middle = 43};

std::uint32_t kindText(int type) {
  constexpr std::uint32_t NONE = 0;
  const std::uint32_t texts[] = {NONE,
                                 TID::TILEGACHA_GOODSTYPE_COUPON,
                                 TID::TILEGACHA_GOODSTYPE_FELLOW,
                                 TID::TILEGACHA_GOODSTYPE_EQUIPMENT,
                                 TID::TILEGACHA_GOODSTYPE_ITEM_STRUCTURE,
                                 TID::TILEGACHA_GOODSTYPE_COSTUME,
                                 TID::TILEGACHA_GOODSTYPE_ITEM_MATERIAL};
  // The type is the index into the table, whose order therefore matters. Zero, negative and too
  // large types give NONE instead of reading outside it.
  return type > 0 && type < int(std::size(texts)) ? texts[type] : NONE;
}

std::string gradeText(const MissionReward& thing) {
  if (thing.coupon) return localText(TID::TILEGACHA_COUPON_GRADE);
  // Asked after the coupon, which has a text of its own whatever its grade; a hyphen stands for no
  // grade.
  if (thing.grade == 0) return localText(TID::TILEGACHAGOODS_HYPHEN);
  return localText(TID::TILEGACHA_ITEM_GRADE) + std::to_string(thing.grade);
}

}  // namespace

void RarityStars::show(kv_CoreControl& group, int rarity) const {
  // Rarity 3 is kind 0 with 3 stars, from place 0. Rarity 7 is kind 1 with 2 stars, from place 5,
  // so places 5 and 6 show. The formulas fit rarities 0 to 10: 5 is the last of the first kind, 6
  // the first of the second.
  const int first = 5 * kind(rarity), shown = count(rarity);
  for (int place = 0; const auto& star : group.Children()) {
    star->setVisible(place >= first && place < first + shown);
    ++place;
  }
  // Neighbouring stars overlap when the step is less than the width, so n of them span (n - 1) *
  // step + width. With STARS, 3 stars span 56, and (56 + 1) / 2 rounds to 28, which puts the group
  // at 43 - 28 = 15.
  group.setLocal_x(middle - ((shown - 1) * step + width + 1) / 2);
  group.setLocal_y(0);
}

MissionReward thingOfPrize(int goodsType, int cid) {
  using Category = MissionRewardCategoryType;
  if (goodsType == GachaGoodsType::Coupon) return MissionReward::find(Category::Coupon, cid);
  if (goodsType == GachaGoodsType::Fellow) return MissionReward::find(Category::Fellow, cid);
  // A type that is none of these gives an empty MissionReward, not an error.
  return isItemPrize(goodsType) ? MissionReward::find(Category::Item, cid) : MissionReward();
}

void tellNoDetails() {
  kv_DialogCloser::tell("", localText(TID::BILLINGGACHA_CANTDETAILINFO), localText(TID::CONFIRM_OK));
}

// --- The row ---

void kv_TileGachaGoods::UpdateGoodsData(kv_CoreLayerUI* owner, const kv_GachaGoodsDetailType& prize, int percent) {
  const Panel panel = owner;
  const MissionReward thing = thingOfPrize(prize.m_eGoodsType, prizeCid(prize));
  panel.text("label_gacha_goods_category", localText(kindText(prize.m_eGoodsType)));
  panel.text("label_gacha_goods_grade", gradeText(thing), !thing.fellow);
  panel.show("group_gacha_goods_grade", thing.fellow);
  // A layout may lack the group, so it is looked up before the stars are set.
  if (auto* const group = panel.find("group_gacha_goods_grade"); group && thing.fellow) STARS.show(*group, thing.grade);
  panel.text("label_gacha_goods_name", localText(thing.nameTid()));
  panel.text("label_gacha_goods_count",
             localText(TID::UIDATASETTINGHELPER_MULTIPLY) + std::to_string(prize.m_nGoodsCount));
  // The chance is split in whole numbers, which avoids rounding: 1234 gives 12.34% and 5 gives
  // 0.05%, where the padding to two digits keeps it from reading 0.5%.
  panel.text("label_gacha_goods_percent", fmt::format("{}.{:02}%", percent / 100, percent % 100));
  panel.text("label_gacha_goods_desc", localText(prize.m_nGoodsDescTID));
}

void kv_TileGachaGoods::InitializedCall() {
  onClick("ID_invisible_click_area", [this] { openDetails(); });
}

void kv_TileGachaGoods::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<GachaGoodsData>();
  // An item can be a row without a table entry; it is disabled and its texts are left untouched.
  const bool isShown = row && row->data;
  SetEnableUI(this, isShown);
  if (isShown) UpdateGoodsData(this, *row->data, row->percent);
}

void kv_TileGachaGoods::onSelect() { Set_UIControlVisible("ID_select_bar", true); }
void kv_TileGachaGoods::onRemoveSelect() { Set_UIControlVisible("ID_select_bar", false); }

void kv_TileGachaGoods::openDetails() {
  const auto* const row = dataAs<GachaGoodsData>();
  if (!row || !row->data) return;
  const MissionReward thing = thingOfPrize(row->data->m_eGoodsType, prizeCid(*row->data));
  if (!thing.coupon) return thing.showDetail(this);
  // Only a drawn coupon whose uid is 0 gets the message. A prize that can merely be won has no
  // `inst` and opens the coupon's popup.
  if (row->inst && row->inst->m_uid == 0) tellNoDetails();
  else CouponInfoPopupHelper::OpenPopup(thing.cid);
}
