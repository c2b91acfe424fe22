#include "data/enums/screen_ids.h"
#include "game/items/item_receivers.h"
#include "game/menu/navi_manager.h"
#include "player/items/item_events.h"
#include "player/pastimes/gacha_model.h"
#include "protocol/network_util.h"
#include "support/player_events.h"
#include "support/sample_items.h"
#include "support/stages/hook_stage.h"

namespace {

// Stands in for all of them.
struct Store final : HearingScreen,
                     BuyReceiver,
                     SellReceiver,
                     CraftReceiver,
                     RepairReceiver,
                     UpgradeReceiver,
                     CouponReceiver,
                     PremiumStoreReceiver {
  // The send hooks all note the same word, while each answer hook notes its own, so a mix-up of
  // answers shows in the text.
  void OnSendBuy(const CPacket_BUY_GOODS_REQ&) override { note("send"); }
  void OnRecvBuy(const CPacket_BUY_GOODS_RES&) override { note("buy"); }
  void OnSendSell(const CPacket_RESELL_ITEM_REQ&) override { note("send"); }
  void OnRecvSell(const CPacket_RESELL_ITEM_RES&) override { note("sell"); }
  void OnSendExtend(const CPacket_UPGRADE_ITEM_SLOT_REQ&) override { note("send"); }
  void OnRecvExtend(const CPacket_UPGRADE_ITEM_SLOT_RES&) override { note("extend"); }
  void OnSendCraft(const CPacket_CRAFT_ITEM_REQ&) override { note("send"); }
  void OnRecvCraft(const CPacket_CRAFT_ITEM_RES&) override { note("craft"); }
  void OnSendRepair(const CPacket_RECOVER_ITEM_REQ&) override { note("send"); }
  void OnRecvRepair(const CPacket_RECOVER_ITEM_RES&) override { note("repair"); }
  void OnItemUpgrade(std::uint32_t uid) override { note(std::to_string(uid)); }
  void OnSendUseCoupon(const CPacket_EXEC_COUPON_REQ&) override { note("send"); }
  void OnRecvUseCoupon(const CPacket_EXEC_COUPON_RES&) override { note("coupon"); }
  void OnSendCashitemEventList(const CPacket_CASHITEM_EVENT_LIST_REQ&) override { note("send"); }
  void OnRecvCashitemEventList() override { note("offers"); }
  void OnSendBuyCashItem(const CPacket_BUY_CASHITEM_REQ&) override { note("send"); }
  void OnRecvBuyCashItem(const CPacket_BUY_CASHITEM_RES&) override { note("premium"); }
};

// Every id gets the same class; the id in front of each note tells the screens apart.
constexpr ScreenDef standIn(UIFileCID id) { return {id, "None", UILayerGroup::NORMAL, makeScreen<Store>}; }
constexpr ScreenDef SCREENS[] = {standIn(UIFileCID::StoreBuy),    standIn(UIFileCID::StoreFellowPoint),
                                 standIn(UIFileCID::StoreSell),   standIn(UIFileCID::StoreCraft),
                                 standIn(UIFileCID::StoreRepair), standIn(UIFileCID::ItemUpgrade),
                                 standIn(UIFileCID::CouponBox),   standIn(UIFileCID::BillingStore)};

struct StoreHooks : HookStage {
  StoreHooks() : HookStage({.width = 568, .height = 320, .screens = SCREENS}) {}

  // Runs one pair of request and answer through three situations: the screen closed, open, and
  // closed between request and answer. It ends with the screen closed, so the next check can start
  // with the same expectations.
  template <class Request, class Answer>
  void check(UIFileCID screen, const std::string& name, bool showsError) {
    SCOPED_TRACE(name);
    const std::string id = std::to_string(int(screen));
    // The refusal is queued first, and the request goes straight to the socket, so no screen logic
    // decides whether it is sent.
    const auto ask = [&] {
      robot.server.next<Request>().template refuse<Answer>(-29970);
      kv_NetworkUtil::PhysicalSocket().Send(Request{});
    };
    // The server has to settle before the text is taken, or the answer would be missing from it.
    const auto answered = [&] { return robot.server.settle(), std::exchange(heard, {}); };

    ask();
    EXPECT_EQ(answered(), "");
    EXPECT_EQ(confirmsError(), showsError);
    // An answer without an error code must stay quiet, with no screen to hear it.
    robot.push(Answer{});
    EXPECT_FALSE(confirmsError());

    open(screen);
    // The open screen hears the request and its refusal, and the error is left to it.
    ask();
    EXPECT_EQ(answered(), id + ":send " + id + ":" + name + " ");
    EXPECT_FALSE(confirmsError());

    ask();
    // Closed before the answer is processed: the screen has heard the request only, and the error
    // is shown as if it had not been open.
    kv_UIMgr::INST->ckey_deActive(screen);
    EXPECT_EQ(answered(), id + ":send ");
    EXPECT_EQ(confirmsError(), showsError);
  }
};

TEST_F(StoreHooks, AnAnswerGoesToItsScreenWhileThatIsOpenAndElseShowsItsError) {
  check<CPacket_BUY_GOODS_REQ, CPacket_BUY_GOODS_RES>(UIFileCID::StoreBuy, "buy", true);
  check<CPacket_BUY_GOODS_REQ, CPacket_BUY_GOODS_RES>(UIFileCID::StoreFellowPoint, "buy", true);
  check<CPacket_RESELL_ITEM_REQ, CPacket_RESELL_ITEM_RES>(UIFileCID::StoreSell, "sell", true);
  check<CPacket_UPGRADE_ITEM_SLOT_REQ, CPacket_UPGRADE_ITEM_SLOT_RES>(UIFileCID::StoreSell, "extend", true);
  check<CPacket_CRAFT_ITEM_REQ, CPacket_CRAFT_ITEM_RES>(UIFileCID::StoreCraft, "craft", true);
  check<CPacket_RECOVER_ITEM_REQ, CPacket_RECOVER_ITEM_RES>(UIFileCID::StoreRepair, "repair", true);
  // For coupons and the premium store a refusal stays silent when no screen is there.
  check<CPacket_EXEC_COUPON_REQ, CPacket_EXEC_COUPON_RES>(UIFileCID::CouponBox, "coupon", false);
  check<CPacket_CASHITEM_EVENT_LIST_REQ, CPacket_CASHITEM_EVENT_LIST_RES>(UIFileCID::BillingStore, "offers", false);
  check<CPacket_BUY_CASHITEM_REQ, CPacket_BUY_CASHITEM_RES>(UIFileCID::BillingStore, "premium", false);

  // Both screens take the same answer, yet it must be noted once, by 165 alone.
  open(UIFileCID::StoreFellowPoint), open(UIFileCID::StoreBuy);
  robot.push(CPacket_BUY_GOODS_RES{});
  EXPECT_EQ(std::exchange(heard, {}), "165:buy ");
}

// Three answers give a single event: the accepted sale without a screen counts, the refused one
// does not, and the third goes to the open screen instead.
TEST_F(StoreHooks, ASaleIsCountedHereOnlyWithoutItsScreen) {
  PlayerEvents events;
  events.hear(kv_EventType_Item::UPDATE_WAREHOUSE);
  robot.push(CPacket_RESELL_ITEM_RES{});
  robot.push(CPacket_RESELL_ITEM_RES{-1});
  open(UIFileCID::StoreSell);
  robot.push(CPacket_RESELL_ITEM_RES{});
  EXPECT_EQ(events.take(), "updatewarehouse ");
  EXPECT_EQ(std::exchange(heard, {}), "166:sell ");
}

TEST_F(StoreHooks, TheOffersMarkTheWaysToThePremiumStore) {
  const auto marksAfter = [&](bool isEvent) {
    const CashItemCID wheel = CashItemCID::names().value("wheel");
    robot.push(CPacket_CASHITEM_EVENT_LIST_RES{.m_CashItemVec = {{.m_CashItemCID = wheel, .m_bIsEvent = isEvent}}});
    std::string marks;
    // Collects one letter for each marked node, so "BBB" means that all three carry the bonus mark
    // and none the alarm.
    for (const int key : {2, 58, 100}) {
      const NaviNode* const node = NaviManager::INSTANCE().GetNode(key);
      marks += std::string(node->Bonus() ? "B" : "") + (node->Alarm() ? "A" : "");
    }
    return marks;
  };
  EXPECT_EQ(marksAfter(true), "BBB");
  EXPECT_EQ(marksAfter(false), "AAA");
  // While the store is open, new offers leave no mark.
  open(UIFileCID::BillingStore);
  EXPECT_EQ(marksAfter(false), "");
  heard.clear();
}

// Covers a known item, one whose uid is not held and so has no name, two errors with a text and
// one without. After OK, the screen must be told the uid from the answer exactly once, also when
// the upgrade has failed.
TEST_F(StoreHooks, EveryUpgradeEndsInAPopupWhoseButtonTellsTheScreen) {
  const struct {
    CPacket_UPGRADE_ITEM_RES answer;
    const char *label, *text;
  } cases[] = {
      {{0, NOTCHED_SWORD}, "label_reward_name", "Notched sword"},
      {{0, 999}, "label_reward_name", ""},
      {{-28790, 1}, "label_desc", "You do not have enough coins."},
      {{-29989, 2}, "label_desc", "Something that it takes is missing."},
      {{-1, 3}, "label_desc", ""},
  };
  open(UIFileCID::ItemUpgrade);
  for (const auto& [answer, label, text] : cases) {
    robot.push(answer);
    robot.wait(300);
    EXPECT_EQ(robot.text(Target::inPopup(label)), text);
    robot.tap("OK");
    // The popup has to be gone before the next answer is pushed, or its text could be read again.
    robot.until([&] { return !robot.sees("OK"); });
    EXPECT_EQ(std::exchange(heard, {}), "49:" + std::to_string(answer.m_NewItemUID) + " ");
  }
}

}  // namespace
