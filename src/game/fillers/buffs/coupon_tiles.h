#pragma once

#include "ui/lists/item_renderer.h"

// A coupon that the player owns, with buttons that tell what it does and use it. Its item is a db_Integer: the coupon.
class kv_TileHasCoupon final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void openDetail();
  void askToUse();
};

// A coupon that is in force, with the time that it has left. Its item is a db_Integer: the place in kv_CouponBuffModel.
// A tap shows its terms.
class kv_TileCouponHistory final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void Update(double elapsed) override;

 private:
  void OnClick() override;
};
