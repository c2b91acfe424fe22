/*
 * Plays a shopper through the screens of town and city against the robot's own server, then checks
 * what she holds. The first test is one chain: the steps share an account and build on each other,
 * so the sword is upgraded before it can be put on as a brook sword, and the goods bought early
 * are there to be sold late. The text from belongings() ties it together: deal() waits for it to
 * change, and the test compares it before and after a new login. The second test adds a neighbour
 * who speaks the protocol without a screen, to see what others are told.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/actors/bubbles/store_bubble_screen.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/items/crafting/step_craft_success_effect.h"
#include "game/town/metropolis/step_metropolis.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/city_robot.h"
#include "support/journeys/home_view.h"
#include "support/journeys/picker_rows.h"
#include "support/peer.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace HomeView;

namespace {

using Id = UIFileCID;

// The bar stands for the line break in the bubble, because keeperSays() turns each '\n' into '|'
// before the two are compared.
constexpr const char* GREETING = "Look around as |long as you like.";

// Juniper buys, makes, mends and sells, in both towns.
struct ItemsJourney : testing::Test {
  // Both tests sign in under this name, so the account is added before either begins.
  ItemsJourney() { robot.server.add("shopper", "shopper"); }

  // For taps whose outcome the caller awaits or checks itself. The fixed pause gives a popup time
  // to appear, but nothing here notices if it doesn't; where her belongings change, deal() is the
  // one to use.
  void press(const Target& target) {
    robot.tap(target);
    robot.wait(400);
  }
  // The extra pause comes after the screen counts as open, so that the next tap or picture doesn't
  // meet it at its very first moment.
  void await(Id screen) {
    robot.until([&] { return robot.isOpen(screen); });
    robot.wait(400);
  }
  void deal(const Target& target);  // the tap changes what she has
  void buy(const std::string& goods, int times = 1, Id store = Id::StoreBuy);

  static int money() { return kv_UserDB::UserStatusModel().Brem(); }
  static std::string belongings();  // with what is worn

  void buyFromIlse();
  void makeACharm();
  void mendTheSword();
  void upgradeTheSword();
  void putTheSwordOn();
  void trainAFellow();
  void sellInTheStore();
  void sellFromTheBag();

  CityRobot robot;
};

// Finds the first active screen that is a store bubble, by its type and not by an id. Without a
// bubble the result is empty, which differs from GREETING as well.
std::string keeperSays() {
  for (const auto& layer : kv_UIMgr::INST->ActivatedUIs()) {
    const auto* const bubble = dynamic_cast<const SpeechBubble_StroeUI*>(layer.get());
    if (!bubble) continue;
    std::string text = bubble->FindCustomId_Safety<kv_TextLabel>("normallabel").text();
    std::ranges::replace(text, '\n', '|');
    return text;
  }
  return "";
}

// The text is taken before the tap, since a quick answer could otherwise already be part of it.
// The target has to change purse, slots, bag or what is worn; after a tap that changes none of
// these the awaited condition never comes true.
void ItemsJourney::deal(const Target& target) {
  const std::string before = belongings();
  robot.tap(target);
  robot.until([&] { return belongings() != before; });
  robot.wait(500);
}

// Buys one lot at a time through the confirm popup, which is the same for both kinds of store.
// deal() ends each round, so the next purchase starts from settled belongings: three whetstones
// are three full rounds, with a picture of the first alone.
void ItemsJourney::buy(const std::string& goods, int times, Id store) {
  ListHand list(robot, {store, "list_item"});
  for (int i = 0; i < times; ++i) {
    list.tapInSelected(goods, "btn_buy");
    await(Id::StoreBuy_Confirm);
    if (i == 0) robot.picture("buys " + goods);
    deal({Id::StoreBuy_Confirm, "btn_confirm"});
  }
}

void ItemsJourney::buyFromIlse() {
  robot.visit(*building("general_store_1"), Id::StoreBuy);
  robot.picture("Ilse greets");
  EXPECT_EQ(keeperSays(), GREETING);
  buy("Rope");
  buy("Whetstone", 3);
  buy("Iron scrap");
  robot.picture("Ilse's store");
  // One rope, three whetstones from three rounds, and five pieces of scrap from a single purchase
  // make nine.
  EXPECT_EQ(held("rope") + held("whetstone") + held("iron_scrap"), 1 + 3 + 5);
  robot.open(Id::StoreSell);
  robot.wait(500);
  EXPECT_NE(keeperSays(), GREETING) << "she has done that already";
}

// Crafting asks twice, first with what it takes and then once more, before the work begins. The
// result screen leads on to the question whether to wear the charm.
void ItemsJourney::makeACharm() {
  robot.visit(*building("alchemy_1"), Id::StoreCraft);
  robot.picture("Wren's kitchen");
  ListHand(robot, {Id::StoreCraft, "list_item"}).tapInSelected("Pebble charm", "btn_craft");
  await(Id::StoreCraft_Confirm);
  robot.picture("what it takes");
  press({Id::StoreCraft_Confirm, "btn_confirm"});
  robot.picture("sure");
  press({Id::StoreCraft_Confirm_Last, "btn_confirm"});
  // Waits for the effect object to exist in the engine and then a little longer, so that the
  // picture shows the cooking under way and not the screen before or after it.
  robot.until([] { return kv_EngineINST->FindFromClass<Step_CraftSucessEffect>() != nullptr; });
  robot.wait(1500);
  robot.picture("Wren cooks");
  await(Id::StoreCraft_Result);
  robot.picture("a charm");
  press({Id::StoreCraft_Result, "btn_close"});
  robot.picture("wear it");
  // Wearing the charm moves it from the bag to the body. belongings() lists both places, so deal()
  // notices the move although nothing is gained or lost.
  deal("OK");
  robot.picture("it is worn");
  // held() doesn't count what is worn, so zero here means that the charm has left the bag.
  EXPECT_EQ(held("pebble_charm"), 0);
}

// The forge opens with its crafting screen, and the repair screen is opened from there. The weapon
// has to be chosen by its icon before the confirm button is pressed.
void ItemsJourney::mendTheSword() {
  robot.visit(*building("forge_1"), Id::StoreCraft);
  robot.picture("Tobias' forge");
  robot.open(Id::StoreRepair);
  robot.wait(500);
  robot.picture("a blunt sword");
  press({Id::StoreRepair, "icon_weapon"});
  robot.picture("chosen");
  press({Id::StoreRepair, "btn_confirm"});
  robot.picture("sharpen it");
  press({Id::StoreRepair_Confirm, "btn_confirm"});
  await(Id::StoreRepair_Result);
  robot.wait(500);
  robot.picture("sharp");
  press({Id::StoreRepair_Result, "btn_close"});
  // Read from the client's model of what is worn, so the sword must still be in her hand after the
  // repair.
  EXPECT_GE(kv_UserDB::EquipModel().GetEquipItem(NOTCHED_SWORD)->Sharpness(), 100);
}

void ItemsJourney::upgradeTheSword() {
  robot.visit(*building("itemupgrade_1"), Id::ItemUpgrade);
  ListHand(robot, {Id::ItemUpgrade, "item_list"}).tap("Notched sword", "item_button");
  robot.wait(300);
  robot.picture("the whetstone yard");
  press({Id::ItemUpgrade, "btn_ok"});
  robot.picture("upgrade it");
  press("OK");
  robot.picture("the whetstone turns");
  // The outcome is told by text on the screen, so the text is awaited and not a screen id. The OK
  // that follows belongs to this message, no longer to the question before it.
  robot.until([&] { return robot.sees("The upgrade has worked!"); });
  robot.wait(500);
  robot.picture("a brook sword");
  press("OK");
  EXPECT_EQ(held("brook_sword"), 0) << "it stays in the hand";
}

// Takes the sword off and puts it on again. It is looked up as "Brook sword", a name it has only
// after upgradeTheSword().
void ItemsJourney::putTheSwordOn() {
  robot.open(Id::Costume);
  robot.wait(300);
  press({Id::Costume, "btn_change_weapon"});
  // The button takes effect in spite of its name: deal() goes on once her belongings differ, and
  // they differ because the sword has gone from hand to bag.
  deal({Id::Costume, "btn_cancel"});
  robot.picture("unarmed");
  press({Id::Costume, "btn_add_weapon"});
  ListHand(robot, {Id::Costume, "list_costume_item"}).tap("Brook sword");
  robot.wait(300);
  robot.picture("the gain");
  deal({Id::Costume, "btn_ok"});
  robot.picture("armed");
  EXPECT_EQ(held("brook_sword"), 0);
}

void ItemsJourney::trainAFellow() {
  // Chooses a fellow by number, by finding his row in the picker's list, so the order of the rows
  // doesn't matter. It returns after the picker has closed, because the next tap is meant for the
  // screen beneath.
  const auto pick = [&](Id picker, int fellow) {
    await(picker);
    ListHand list(robot, {picker, "list_fellow"});
    list.tap(pickerRowOf(list.control(), std::uint32_t(fellow)));
    robot.wait(300);
    robot.tap(picker, "btn_confirm");
    robot.until([&] { return !robot.isOpen(picker); });
    robot.wait(300);
  };
  robot.open(Id::Reinforce);
  press({Id::Reinforce, "btn_target_input"});
  pick(Id::Reinforce_Target, 1);
  ListHand(robot, {Id::Reinforce, "list_consume_fellow"}).tap(0, "btn_input");
  pick(Id::Reinforce_Consume, 4);
  robot.picture("training");
  press({Id::Reinforce, "btn_confirm"});
  press("OK");
  await(Id::Reinforce_Result);
  robot.picture("trained");
  press({Id::Reinforce_Result, "btn_close"});
  // Fellow 4 is used up to train fellow 1, and four are left after that.
  EXPECT_EQ(kv_UserDB::FellowModel().FellowInfos().size(), 4u);
}

// Takes the first two rows whatever they are, so at least two things that can be sold must be left
// from the steps before. The money is read before the store opens and must have grown after the
// sale.
void ItemsJourney::sellInTheStore() {
  const int before = money();
  robot.open(Id::StoreSell);
  robot.wait(500);
  ListHand items(robot, {Id::StoreSell, "list_item"});
  items.tap(0);
  items.tap(1);
  robot.wait(300);
  robot.picture("two to sell");
  press({Id::StoreSell, "btn_sell_confirm"});
  robot.picture("sell them");
  deal({Id::StoreSell_Confirm, "btn_confirm"});
  robot.picture("sold");
  EXPECT_GT(money(), before);
}

void ItemsJourney::sellFromTheBag() {
  robot.open(Id::InventoryNew);
  robot.wait(500);
  robot.picture("the bag");
  const int before = money();
  press({Id::InventoryNew, "btn_mode_sell"});
  ListHand(robot, {Id::InventoryNew, "list_item"}).tap(0);
  robot.wait(300);
  press({Id::InventoryNew, "btn_mode_sell_confirm"});
  robot.picture("sell it");
  deal({Id::StoreSell_Confirm, "btn_confirm"});
  // Compared before more room is bought, so that the price of the room can't spoil the check on
  // the sale.
  EXPECT_GT(money(), before);
  press("More room");
  robot.picture("more room");
  // The number of slots is part of the purse line, so deal() sees the larger bag even though the
  // items stay the same.
  deal("OK");
  robot.picture("a larger bag");
}

// Writes purse, bag and what is worn as one text, so that a single comparison covers them and a
// failure shows both sides in full.
std::string ItemsJourney::belongings() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  const std::string purse = fmt::format("{} brem, {} crystals, {} points, {} slots\n", player.Brem(), player.Cash(),
                                        player.FellowPoint(), items.GetWarehouseMaxSlotSize());
  kv_ItemList all;
  items.GetItemByFilter(
      kv_EItemStorage::E_WAREHOUSE, [](const kv_ItemBase&) { return true; }, all);
  // Sorted by the items' own ids, so that a bag that comes back in another order after a login
  // still gives the same text.
  std::ranges::sort(all, {}, &kv_ItemBase::itemUID);
  return purse + shown(all) + "\n" + wornBy(player.UID());
}

TEST_F(ItemsJourney, AllIsThereAfterANewLogin) {
  robot.signIn("shopper");
  robot.wait(500);
  robot.picture("Brookhollow");
  buyFromIlse();
  makeACharm();
  mendTheSword();
  upgradeTheSword();
  putTheSwordOn();
  trainAFellow();
  sellInTheStore();
  sellFromTheBag();

  // Taken before the client ends. After the second login the models are read anew, so a change
  // that the server didn't keep shows up as a difference.
  const std::string before = belongings();
  robot.end();
  robot.signIn("shopper");
  EXPECT_EQ(belongings(), before);
  robot.open(Id::Costume);
  robot.wait(500);
  robot.picture("the next day");
}

// --- In the city ---

TEST_F(ItemsJourney, AHatForTokensIsSeenByEverybodyInTheCity) {
  robot.signIn("shopper");
  robot.goToCity();
  // Joins after the robot is in the city, and awaitUser() then makes sure that the robot's client
  // knows the neighbour before anything depends on it.
  Peer neighbour(robot.server, "neighbour");
  neighbour.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  robot.awaitUser("neighbour");

  robot.visit(CityRobot::person("coralie"), Id::StoreBuy);
  EXPECT_FALSE(robot.isOpen(Id::MapTitle)) << "it would lie over the store";
  robot.picture("Pearl and button");
  buy("Straw hat");
  EXPECT_EQ(held("harbour_token"), 16);
  robot.picture("a hat");
  robot.visit(CityRobot::person("piet"), Id::StoreFellowPoint);
  robot.picture("the city store");
  // The fellow costs points and not brem. The purse line has the points too, so the same buy()
  // works with the other store's list.
  buy("Tamsin", 1, Id::StoreFellowPoint);
  EXPECT_EQ(kv_UserDB::UserStatusModel().FellowPoint(), 100);

  robot.open(Id::Costume);
  press({Id::Costume, "btn_costume_equip"});
  ListHand(robot, {Id::Costume, "list_costume_slot"}).tap("Head", "btn_add");
  robot.wait(300);
  ListHand(robot, {Id::Costume, "list_costume_item"}).tap("Straw hat");
  robot.wait(300);
  robot.picture("it suits her");
  deal({Id::Costume, "btn_ok"});
  robot.picture("dressed");
  // What reaches the neighbour's connection proves that the server passes the change on: it must
  // name her as the wearer and the hat as the item.
  const auto told = neighbour.await<CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY>();
  EXPECT_EQ(told.m_UserUID, kv_UserDB::UserStatusModel().UID());
  EXPECT_EQ(told.m_ItemDataVec.at(0).m_cid, itemNamed("straw_hat"));

  // The neighbour does the same.
  robot.goToRoot();
  robot.tapAt({560, 420});
  robot.wait(2500);
  // Read after the walk has had time to end, so the neighbour is sent to a spot 120 to the left of
  // where she stands and both fit into one picture.
  const kv_Vector3D place = Step_MetroPolis::running()->Player()->CurPos();
  neighbour.send(CPacket_MOVE_REQ{.m_vDestPos = {place.x - 120, place.y}});
  neighbour.ask<CPacket_EQUIP_ITEM_RES>(CPacket_EQUIP_ITEM_REQ{.m_ItemUID = STRAW_HAT});
  // Looks at the neighbour as the robot's client knows him, not at the answer he got himself, so
  // it turns true only when the news has arrived here.
  const auto wearsHat = [] {
    return CityRobot::userCalled("neighbour")->EquipItemStatus()->GetEquipItem(STRAW_HAT) != nullptr;
  };
  robot.until(wearsHat);
  robot.wait(2000);
  robot.picture("two hats");
  neighbour.ask<CPacket_UNEQUIP_ITEM_RES>(CPacket_UNEQUIP_ITEM_REQ{.m_ItemUID = STRAW_HAT});
  robot.until([&] { return !wearsHat(); });
  robot.wait(500);
  robot.picture("one hat");
}

}  // namespace
