#include "game/items/item_screens.h"

#include "game/items/costume_screen.h"
#include "game/items/store_buy_confirm_screen.h"
#include "game/items/store_buy_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::Costume, "media/UI/bin/vuv_costume.ui.xml", UILayerGroup::NORMAL, makeScreen<Costume_UI>},
    {UIFileCID::StoreBuy, "media/UI/bin/vuv_store_buy.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreBuy_UI>},
    {UIFileCID::StoreBuy_Confirm, "media/UI/bin/vuv_store_buy_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreBuy_Confirm_UI>},
    {UIFileCID::StoreFellowPoint, "media/UI/bin/store_fellow_point.ui.xml", UILayerGroup::NORMAL,
     makeScreen<StoreFellowPoint_UI>},
};

std::span<const ScreenDef> itemScreens() { return SCREENS; }
