/*
 * Lists the shop's screens in one constant table, each with its id, layout path, layer and maker,
 * and hands it out as a span.
 */
#include "game/shop/shop_screens.h"

#include "data/enums/screen_ids.h"
#include "game/shop/billing_gacha_screen.h"
#include "game/shop/billing_store_screen.h"
#include "game/shop/coupon_box_screen.h"
#include "game/shop/history_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::BillingStore, "media/ui/bin/cash_store.ui.xml", UILayerGroup::NORMAL, makeScreen<BillingStore_UI>},
    {UIFileCID::CouponBox, "media/ui/bin/coupon_box.ui.xml", UILayerGroup::NORMAL, makeScreen<CouponBox_UI>},
    {UIFileCID::BillingGacha, "media/ui/bin/bg_gatcha.ui.xml", UILayerGroup::TOP, makeScreen<BillingGacha_UI>},
    {UIFileCID::BillingHistory, "media/UI/bin/billing_history.ui.xml", UILayerGroup::TOP,
     makeScreen<BillingHistory_UI>},
};

// The span only points into SCREENS, which lives as long as the program.
std::span<const ScreenDef> shopScreens() { return SCREENS; }
