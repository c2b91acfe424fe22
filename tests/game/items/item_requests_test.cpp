/*
 * Drives a client against a scripted server to see when it asks for warehouse room and how a
 * refused change of clothes ends. The first test pushes crystals and slot levels, opens the
 * question, taps a button and looks for the request in the server's log. The second watches the
 * loading state come and go around each refusal. An answer has to be queued before the action that
 * sends its request.
 */
#include "data/constants/const_tids.h"
#include "game/items/equip_request.h"
#include "game/items/warehouse_extension.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/item_messages.h"
#include "rules/storage_room.h"
#include "support/journeys/online_robot.h"
#include "support/sample_items.h"

namespace {

struct ItemRequests : testing::Test {
  void tell(UpdateStatusType type, int value, int level = 0) {
    robot.push(CPacket_UPDATE_STATUS{.m_UserUID = kv_UserDB::UserStatusModel().UID(),
                                     .m_usType = std::uint32_t(type),
                                     .m_nParam1 = value,
                                     .m_nParam2 = level});
  }
  void offer() {
    offerWarehouseExtension({kv_ConstTIDs::BTN_OK_02, kv_ConstTIDs::CONFIRM_OK, kv_ConstTIDs::CONFIRM_CANCEL});
    robot.wait(300);
  }
  // Settles the server last, so that a request sent by the tap is in the log when this returns.
  void answer(const char* button) { robot.tap(button), robot.wait(400), robot.server.settle(); }
  // Since the last time.
  bool hasAsked() { return robot.server.log().find("UPGRADE_ITEM_SLOT_REQ") != std::string::npos; }

  OnlineRobot robot;
};

TEST_F(ItemRequests, MoreRoomIsAskedForOnlyWithEnoughCrystals) {
  const int price = nextWarehouseRoom(0)->price;
  constexpr int LAST_LEVEL = 10;
  // One crystal short: OK leads to an offer of crystals and sends no request.
  tell(UpdateStatusType::Cash, price - 1);
  offer();
  robot.picture("question");
  answer("OK");
  EXPECT_TRUE(robot.sees("Cancel")) << "it offers crystals";
  answer("Cancel");
  EXPECT_FALSE(hasAsked());

  tell(UpdateStatusType::Cash, price);
  offer();
  answer("Cancel");
  EXPECT_FALSE(hasAsked());
  offer();
  robot.server.next<CPacket_UPGRADE_ITEM_SLOT_REQ>().refuse<CPacket_UPGRADE_ITEM_SLOT_RES>(-1);
  answer("OK");
  EXPECT_TRUE(hasAsked());

  tell(UpdateStatusType::Cash, 10 * price);
  offer();
  // Changes the level while the question for level 0 is open. The first OK then sends nothing and
  // the second one asks. Ten times the price rules out a low balance as the reason.
  tell(UpdateStatusType::MaxItemSlot, 50, 1);  // as after an earlier request
  answer("OK");
  EXPECT_FALSE(hasAsked()) << "the price has changed";
  // Without an answer this request stays pending, which blocks the next one.
  robot.server.next<CPacket_UPGRADE_ITEM_SLOT_REQ>().ignore();
  answer("OK");
  EXPECT_TRUE(hasAsked());
  offer();
  answer("OK");
  EXPECT_FALSE(hasAsked()) << "the last one is unanswered";

  tell(UpdateStatusType::MaxItemSlot, 40, LAST_LEVEL);
  EXPECT_FALSE(canExtendWarehouse());
  offer();
  robot.picture("limit");
  answer("OK");
  EXPECT_FALSE(hasAsked());
}

TEST_F(ItemRequests, ARefusalFreesTheScreenThatWaitsForClothes) {
  using qd_LoadingBarHelper::NowSemiLoading;
  constexpr int WITHOUT_TEXT = -1;
  const auto check = [&](auto ask, auto refuse) {
    refuse();
    ask(EquipWait::COVERED);
    EXPECT_TRUE(NowSemiLoading());
    robot.server.settle();
    EXPECT_FALSE(NowSemiLoading());
  };
  check([](EquipWait wait) { requestEquip(STRAW_HAT, wait); },
        [&] { robot.server.next<CPacket_EQUIP_ITEM_REQ>().refuse<CPacket_EQUIP_ITEM_RES>(WITHOUT_TEXT); });
  check([](EquipWait wait) { requestSwap(BROOK_SWORD, NOTCHED_SWORD, wait); },
        [&] { robot.server.next<CPacket_SWAP_ITEM_REQ>().refuse<CPacket_SWAP_ITEM_RES>(WITHOUT_TEXT); });
  check([](EquipWait wait) { requestTakeOff(COPPER_RING, wait); },
        [&] { robot.server.next<CPacket_UNEQUIP_ITEM_REQ>().refuse<CPacket_UNEQUIP_ITEM_RES>(WITHOUT_TEXT); });

  // No wait is passed here, so the loading state stays off, and with no refusal queued the swap
  // goes through.
  requestSwap(BROOK_SWORD, NOTCHED_SWORD);
  EXPECT_FALSE(NowSemiLoading());
  robot.server.settle();
  EXPECT_TRUE(wornBy(kv_UserDB::UserStatusModel().UID()).starts_with("1:103 "));
}

}  // namespace
