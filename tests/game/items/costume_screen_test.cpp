#include "data/tables/combat/skill_tables.h"
#include "game/items/costume_screen.h"
#include "game/items/costume_slot_tile.h"
#include "game/items/worn_items.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "player/status_model.h"
#include "protocol/messages/item_messages.h"
#include "support/item_stage.h"
#include "support/robot/list_hand.h"
#include "ui/controls/simple_button.h"

namespace {

using Id = UIFileCID;
using Slot = ItemEquipSlotType;

constexpr std::uint32_t FIRST_CHARM = 201, SECOND_CHARM = 202, BROOCH = 203, DRESS = 204, HARP = 205;

struct CostumeScreen : testing::Test {
  CostumeScreen() {
    const auto add = [&](const char* key, std::uint32_t uid) {
      robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{{}, {{itemNamed(key), uid, 1, 100}}});
      robot.account().m_vecGear.push_back({itemNamed(key), uid, 1, 100});
    };
    add("pebble_charm", FIRST_CHARM), add("pebble_charm", SECOND_CHARM), add("feather_brooch", BROOCH);
    add("festival_dress", DRESS), add("sea_harp", HARP);
    reopen();
  }

  void reopen() {
    kv_UIMgr::INST->ckey_deActive(Id::Costume);
    robot.wait(300);
    kv_UIMgr::INST->ckey_active(Id::Costume);
    robot.wait(300);
  }
  bool sees(const char* id) { return robot.sees(Id::Costume, id); }
  std::string text(const char* id) { return robot.text(Id::Costume, id); }
  void press(const char* id) { robot.tap(Id::Costume, id), robot.wait(200); }
  void await(const char* group) {
    robot.until([&] { return sees(group) && !qd_LoadingBarHelper::NowSemiLoading(); });
    robot.wait(200);
  }
  std::string shownIn(const char* id) { return dump(robot.control({Id::Costume, id})); }

  ItemStage robot;
  ListHand accessories{robot, {Id::Costume, "list_accessory_slot"}}, clothes{robot, {Id::Costume, "list_costume_slot"}},
      items{robot, {Id::Costume, "list_costume_item"}};
};

TEST_F(CostumeScreen, AWeaponIsChangedAndTakenOff) {
  robot.picture("gear");
  press("btn_change_weapon");
  robot.picture("swords");
  items.tap("Brook sword");
  robot.wait(100);
  robot.picture("compared");
  press("btn_change");
  await("group_equipment");
  EXPECT_EQ(wornBy(robot.account().uid()), "1:103 13:102 ");
  robot.picture("changed");

  press("btn_change_weapon");
  press("btn_cancel");
  await("group_equipment");
  EXPECT_EQ(wornBy(robot.account().uid()), "13:102 ");
  robot.picture("unarmed");
  press("btn_add_weapon");
  items.tap("Notched sword");
  robot.wait(100);
  robot.picture("to_add");
}

TEST_F(CostumeScreen, Clothes) {
  press("btn_costume_equip");
  robot.picture("clothes");
  clothes.tap("Head", "btn_add");
  robot.wait(200);
  items.tap("Straw hat");
  robot.wait(100);
  robot.picture("hat");
  press("btn_ok");
  await("group_costume");
  robot.picture("with_hat");
}

}  // namespace
