#include "game/shop/shop_screens.h"

#include "game/shop/coupon_box_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::CouponBox, "media/ui/bin/coupon_box.ui.xml", UILayerGroup::NORMAL, makeScreen<CouponBox_UI>},
};

std::span<const ScreenDef> shopScreens() { return SCREENS; }
