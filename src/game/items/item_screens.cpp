/*
 * Lists the item screens for whoever opens them by their id. Each row joins an id to its layout
 * document, its layer group and the function that makes the screen object. Nothing is created
 * here: makeScreen is only named, not called, and itemScreens hands out the whole table.
 */
#include "game/items/item_screens.h"

#include "data/enums/screen_ids.h"
#include "game/items/costumes/costume_screen.h"
#include "game/items/crafting/store_craft_confirm_screen.h"
#include "game/items/crafting/store_craft_result_screen.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/items/crafting/upgrade_screen.h"
#include "game/items/inventory_screen.h"
#include "game/items/old_inventory_screen.h"
#include "game/items/stores/store_buy_confirm_screen.h"
#include "game/items/stores/store_buy_screen.h"
#include "game/items/stores/store_repair_popups.h"
#include "game/items/stores/store_repair_screen.h"
#include "game/items/stores/store_sell_confirm_screen.h"
#include "game/items/stores/store_sell_screen.h"

// The full screens stand in the NORMAL group, and the popups that confirm something or show a
// result in TOP. A new screen needs its row here and a header above that declares its class,
// because makeScreen is instantiated with it. The table has internal linkage, so other source
// files may use the name SCREENS for their own.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::Costume, "media/UI/bin/vuv_costume.ui.xml", UILayerGroup::NORMAL, makeScreen<Costume_UI>},
    {UIFileCID::Inventory, "media/UI/bin/home_inventory.ui.xml", UILayerGroup::NORMAL, makeScreen<HomeInventory_UI>},
    {UIFileCID::InventoryNew, "media/UI/bin/home_inventory_new.ui.xml", UILayerGroup::NORMAL,
     makeScreen<HomeInventoryNew_UI>},
    {UIFileCID::ItemUpgrade, "media/UI/bin/item_upgrade.ui.xml", UILayerGroup::NORMAL, makeScreen<ItemUpgrade_UI>},
    {UIFileCID::StoreBuy, "media/UI/bin/vuv_store_buy.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreBuy_UI>},
    {UIFileCID::StoreBuy_Confirm, "media/UI/bin/vuv_store_buy_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreBuy_Confirm_UI>},
    {UIFileCID::StoreCraft, "media/UI/bin/vuv_store_craft.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreCraft_UI>},
    {UIFileCID::StoreCraft_Confirm, "media/UI/bin/vuv_store_craft_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreCraft_Confirm_UI>},
    {UIFileCID::StoreCraft_Confirm_Last, "media/UI/bin/vuv_store_craft_confirm_last.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreCraft_Confirm_Last_UI>},
    {UIFileCID::StoreCraft_Result, "media/UI/bin/vuv_store_craft_result.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreCraft_Result_UI>},
    {UIFileCID::StoreRepair, "media/UI/bin/vuv_store_repair.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreRepair_UI>},
    {UIFileCID::StoreRepair_Confirm, "media/UI/bin/vuv_store_repair_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreRepair_Confirm_UI>},
    {UIFileCID::StoreRepair_Result, "media/UI/bin/vuv_store_repair_result.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreRepair_Result_UI>},
    {UIFileCID::StoreSell, "media/UI/bin/vuv_store_sell.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreSell_UI>},
    {UIFileCID::StoreFellowPoint, "media/UI/bin/store_fellow_point.ui.xml", UILayerGroup::NORMAL,
     makeScreen<StoreFellowPoint_UI>},
    {UIFileCID::StoreSell_Confirm, "media/UI/bin/vuv_store_sell_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<StoreSell_Confirm_UI>},
};

// The span takes its length from the array, so a new row needs no count to be changed. It views
// static storage and stays valid for as long as the program runs.
std::span<const ScreenDef> itemScreens() { return SCREENS; }
