// Items and what they cost.
#include "app/screen_tour/screen_tour.h"
#include "game/items/crafting/store_craft_result_screen.h"
#include "game/items/stores/store_repair_popups.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"

// Tours the player's belongings and the shops: equipment, bag, upgrade, buying and selling,
// crafting, repair, prizes and coupons. Lists are worked with a ListHand, which taps a row or a
// button in it, and the popups this opens are visited in turn. Confirmations are mostly closed and
// not accepted. Results of crafting and repair are woken directly, so these do not depend on a
// finished order.
void ScreenTour::tourStores() {
  navigation().OnUI_Equip(), visit(Id::Costume);
  navigation().OnUI_Inventory(), visit(Id::InventoryNew);
  navigation().OnUI_Inventory();  // whose place the old one takes
  // The new bag is closed before the old one is woken in its place.
  kv_UIMgr::INST->ckey_deActive(Id::InventoryNew);
  wake(Id::Inventory), visit(Id::Inventory);
  navigation().OnUI_ItemUpgrade(), visit(Id::ItemUpgrade);

  navigation().OnUI_ItemStore();
  see(Id::StoreBuy);
  ListHand(*this, {Id::StoreBuy, "list_item"}).tapInSelected(0, "btn_buy");
  visit(Id::StoreBuy_Confirm, "btn_close");
  navigation().OnUI_StoreSell();
  see(Id::StoreSell);
  ListHand(*this, {Id::StoreSell, "list_item"}).tap(0);
  tap(Id::StoreSell, "btn_sell_confirm");
  visit(Id::StoreSell_Confirm, "btn_close");
  leave(Id::StoreSell);

  navigation().OnUI_Alchemy();
  see(Id::StoreCraft);
  ListHand(*this, {Id::StoreCraft, "list_item"}).tapInSelected(0, "btn_craft");
  see(Id::StoreCraft_Confirm);
  // The first confirmation is accepted, because it leads to the second, which is then closed.
  tap(Id::StoreCraft_Confirm, "btn_confirm");
  visit(Id::StoreCraft_Confirm_Last, "btn_close");
  wake<StoreCraft_Result_UI>(Id::StoreCraft_Result,
                             [](auto& popup) { popup.SetRewardItem(STRAW_HAT, itemNamed("straw_hat"), 1); });
  visit(Id::StoreCraft_Result, "btn_close");
  tap("Cancel");  // it is not put on
  // Closing the result asks whether to wear the hat. The question must be gone before leave()
  // presses the back key, which is meant for the crafting screen.
  until([&] { return !sees("Cancel"); });
  leave(Id::StoreCraft);

  navigation().OnUI_Repair();
  see(Id::StoreRepair);
  wake<StoreRepair_Confirm_UI>(Id::StoreRepair_Confirm, [](auto& popup) { popup.setCostInfo(40); });
  visit(Id::StoreRepair_Confirm, "btn_close");
  wake(Id::StoreRepair_Result), visit(Id::StoreRepair_Result, "btn_close");
  leave(Id::StoreRepair);

  navigation().OnUI_GachaStore();
  see(Id::BillingStore);
  ListHand(*this, {Id::BillingStore, "list_store_gacha"}).tap(0, "gacha_btn_middle");
  tap("OK");
  see(Id::BillingGacha);
  tap(Id::BillingGacha, "btn_skip");
  // The drawing is skipped, and the prize is known by its text "Details". It has no id to look at,
  // so look() gets none.
  until([&] { return sees("Details"); });
  wait(500);
  look("a prize", {});
  leave(Id::BillingGacha);
  // The prize has to disappear and input be free again before the back key can reach the store.
  until([&] { return !sees("Details"); });
  awaitFreeInput();
  wait(500);
  leave(Id::BillingStore);
  navigation().OnUI_CouponBox(), visit(Id::CouponBox);
  wake(Id::BillingHistory), visit(Id::BillingHistory);
}
